/*
 * Decides whether a caller may read or write a document path. `isAllowed` tries the path against
 * the matchers built from `ACCESS_RULES`, and one rule that grants the action is enough.
 * Membership comes from the caller's own user document in the store, so it is looked up anew with
 * each check.
 */
import { matchPath } from '../../frame/endpoints';
import type { DocumentStore } from '../../state/DocumentStore';

type Audience = 'nobody' | 'member' | 'self';

interface AccessRule {
  path: string;
  read: Audience;
  write: Audience;
}

/** Who may do what, path by path, as `cloud/firestore.rules` has it. Whatever is not listed is refused. */
export const ACCESS_RULES: readonly AccessRule[] = [
  { path: 'users/{uid}', read: 'self', write: 'nobody' },
  { path: 'users/{uid}/settings/preferences', read: 'self', write: 'self' },
  { path: 'teams/{teamId}', read: 'member', write: 'nobody' },
  { path: 'teams/{teamId}/syncMeta/libraryPointer', read: 'member', write: 'nobody' },
  { path: 'teams/{teamId}/seats/{seatId}', read: 'member', write: 'nobody' },
  { path: 'teams/{teamId}/seats/{seatId}/timeline/{itemId}', read: 'member', write: 'nobody' },
  { path: 'teams/{teamId}/seats/{seatId}/captures/{captureId}', read: 'member', write: 'nobody' },
  { path: 'teams/{teamId}/seats/{seatId}/liveTimeline/{docId}', read: 'member', write: 'member' },
  { path: 'teams/{teamId}/seats/{seatId}/library/catalog', read: 'member', write: 'member' },
  { path: 'chat_sessions/{uid}', read: 'self', write: 'nobody' },
  { path: 'chat_sessions/{uid}/messages/{messageId}', read: 'self', write: 'nobody' },
];

const MATCHERS = ACCESS_RULES.map((rule) => ({ rule, match: matchPath(rule.path) }));

/** `uid` is null for someone who has not signed in. */
export function isAllowed(
  documents: DocumentStore,
  uid: string | null,
  action: 'read' | 'write',
  path: string,
): boolean {
  if (uid === null) return false;

  return MATCHERS.some(({ rule, match }) => {
    const found = match(path);
    if (!found) return false;

    // For `users/ruth` the match gives `uid` as `ruth`, so a rule for `self` refuses `sam`. A rule
    // for `member` needs `{teamId}` in its path, and one for `self` needs `{uid}`, since these are
    // what the caller is compared with.
    const audience = rule[action];
    if (audience === 'self') return found.uid === uid;
    return audience === 'member' && documents.read(`users/${uid}`).teamId === found.teamId;
  });
}
