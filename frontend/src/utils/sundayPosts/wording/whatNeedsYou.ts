/*
 * Reduces the state of posts, accounts and notices to the one situation a person should see. The
 * checks run from most to least pressing and the first that applies returns, so their order is the
 * ranking. Failed, late, held and missing-account checks share one list of recent posts, newest
 * first, while the pause and notice checks look at all posts. The time comes in as `now`, and
 * nothing passed in is changed.
 */
import type { SocialAccount } from '@cloud/sundayPosts';
import type { SundayPost } from '../records/sundayPost';
import type { NoPostsNotice } from './noPostsNotice';

/**
 * Limits the past only: a post due at any time in the future counts as recent too.
 */
const RECENT_MS = 7 * 86_400_000;
const LATE_MS = 30 * 60_000;

interface PostsSituation {
  posts: readonly Pick<SundayPost, 'id' | 'status' | 'dueAt' | 'serviceId' | 'held'>[];
  /** Null while they are not known. */
  accounts: readonly Pick<SocialAccount, 'name' | 'status'>[] | null;
  removed: { at: string } | null;
  notices: readonly NoPostsNotice[];
  paused: boolean;
  now: number;
}

interface OnePost {
  postId: string;
  dueAt: string;
}

export type NeedsYou =
  | { kind: 'paused'; sendingNow: boolean }
  | { kind: 'removed'; removedAt: string }
  | { kind: 'reconnect'; accountName: string }
  | ({ kind: 'failed' | 'held'; count: number } & OnePost)
  | ({ kind: 'late' } & OnePost)
  | { kind: 'noAccount' }
  | ({ kind: 'noPosts' } & Pick<NoPostsNotice, 'serviceId' | 'dayKey' | 'sentence' | 'canMakeNow'>);

/** Something went wrong, rather than waits. */
export const isNeedsYouProblem = ({ kind }: NeedsYou) =>
  kind === 'removed' || kind === 'reconnect' || kind === 'failed' || kind === 'late';

/** The one thing about the posts that a person has to see to, or null. */
export function whatNeedsYou({
  posts,
  accounts,
  removed,
  notices,
  paused,
  now,
}: PostsSituation): NeedsYou | null {
  if (paused) return { kind: 'paused', sendingNow: posts.some(({ status }) => status === 'publishing') };
  if (removed) return { kind: 'removed', removedAt: removed.at };

  // While the accounts are null this finds nothing, so no relinking is asked for before they are
  // known.
  const unlinked = accounts?.find(({ status }) => status === 'needs_reconnect');
  if (unlinked) return { kind: 'reconnect', accountName: unlinked.name };

  // `filter` makes a new array, so the sort leaves the caller's posts in their order. A `dueAt`
  // that cannot be read gives NaN, fails the comparison and drops out.
  const recent = posts
    .filter(({ dueAt }) => Date.parse(dueAt) >= now - RECENT_MS)
    .sort((a, b) => Date.parse(b.dueAt) - Date.parse(a.dueAt));
  // Relies on `found` being newest first: its first entry is the post due last, and the count
  // covers them all.
  const lastOf = (kind: 'failed' | 'held', found: typeof recent): NeedsYou | null => {
    const [last] = found;
    return last ? { kind, count: found.length, postId: last.id, dueAt: last.dueAt } : null;
  };

  const failed = lastOf(
    'failed',
    recent.filter(({ status }) => status === 'failed'),
  );
  if (failed) return failed;

  const isOnItsWay = ({ status }: { status: string }) => status === 'scheduled' || status === 'publishing';
  // Exactly 30 minutes past due is late already; 29 is not.
  const late = recent.filter((post) => isOnItsWay(post) && now - Date.parse(post.dueAt) >= LATE_MS);
  // The last entry of `late` has the earliest due time. Searching for that time from the front
  // means that, of several posts due together, the one that came first in `posts` is shown.
  const firstLate = late.find(({ dueAt }) => Date.parse(dueAt) === Date.parse(late.at(-1)?.dueAt ?? ''));
  if (firstLate) return { kind: 'late', postId: firstLate.id, dueAt: firstLate.dueAt };

  const isWaiting = ({ status }: { status: string }) => status === 'draft' || status === 'needs_check';
  const held = lastOf(
    'held',
    recent.filter((post) => isWaiting(post) && post.held),
  );
  if (held) return held;

  // Unknown accounts count as present, so the lack of one is reported only when the list is there
  // and none in it is connected.
  const hasAccount = !accounts || accounts.some(({ status }) => status === 'connected');
  if (!hasAccount && recent.some(({ status }) => status === 'scheduled')) return { kind: 'noAccount' };

  // Any post of the service, whatever its status or age, silences the notice; that is why this
  // looks at `posts` and not at `recent`.
  const notice = notices.find(
    ({ serviceId, expiresAt }) => expiresAt > now && !posts.some((post) => post.serviceId === serviceId),
  );
  if (!notice) return null;
  const { serviceId, dayKey, sentence, canMakeNow } = notice;
  return { kind: 'noPosts', serviceId, dayKey, sentence, canMakeNow };
}
