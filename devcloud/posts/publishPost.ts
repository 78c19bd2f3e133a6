/*
 * Works out how a post stands after sending, as a new object, without calling any platform. A
 * reason that stops the whole post is looked for first; otherwise the accounts are gone through
 * one by one. One account that fails makes the whole post failed, with the reason of the first
 * that did.
 */
import type { PostFailReason, SocialAccount, SocialPlatform } from '@cloud/sundayPosts';
import type { StoredPost } from './PostBook';

export interface PublishTarget {
  accountId: string;
  platform: SocialPlatform;
  status: 'posted' | 'failed';
  permalink: string | null;
}

/** What decides whether a post can go out. */
export interface Outlet {
  isOn: boolean;
  isPaused: boolean;
  accounts: readonly SocialAccount[];
  /** What a platform says to every post. */
  refusals: ReadonlyMap<SocialPlatform, PostFailReason>;
}

/** The post as it is after it was sent to every account that does not have it yet. */
export function publishPost(post: StoredPost, outlet: Outlet): StoredPost {
  const reason = reasonNotToSend(post, outlet);
  if (reason) return { ...post, status: 'failed', publish: { targets: post.publish?.targets ?? [], reason } };

  // Only what was posted is kept, so failed targets are tried again. With Facebook posted and
  // Instagram failed, the next sending goes to Instagram alone and ends with two targets.
  const earlier = post.publish?.targets.filter(({ status }) => status === 'posted') ?? [];
  const problems: PostFailReason[] = [];
  const sent = outlet.accounts
    .filter(({ accountId }) => !earlier.some((target) => target.accountId === accountId))
    .map(({ accountId, platform, status }): PublishTarget => {
      // A lost connection counts before anything the platform would say.
      const problem =
        status === 'needs_reconnect' ? 'needs_reconnect' : (outlet.refusals.get(platform) ?? null);
      if (problem) problems.push(problem);
      return {
        accountId,
        platform,
        status: problem ? 'failed' : 'posted',
        permalink: problem ? null : `https://${platform}.example/${post.id}`,
      };
    });

  const [problem = null] = problems;
  return {
    ...post,
    status: problem ? 'failed' : 'posted',
    publish: { targets: [...earlier, ...sent], reason: problem },
  };
}

function reasonNotToSend({ picture }: StoredPost, { isOn, accounts }: Outlet): PostFailReason | null {
  if (!isOn) return 'switched_off';
  if (!picture) return 'no_picture';
  return accounts.length === 0 ? 'no_accounts' : null;
}
