import type { SocialAccount, SocialPlatform } from '@cloud/sundayPosts';
import type { SundayPost } from '../records/sundayPost';
import { POST_CARD_TEXTS } from './postLooks';

/** It may be on the page already, so nobody should send it again unseen. */
export const hasNotSureReason = ({ status, publish }: SundayPost): boolean =>
  status === 'failed' && publish?.reason === 'not_sure_posted';

export interface PostedLink {
  accountId: string;
  platform: SocialPlatform;
  url: string;
  label: string;
  dataTour: string;
}

/** Where a post can be seen by now. */
export function postedLinks(
  { publish }: SundayPost,
  accounts: readonly SocialAccount[] | null,
): PostedLink[] {
  const targets = publish?.targets.filter(({ status, permalink }) => status === 'posted' && permalink) ?? [];

  return targets.map(({ accountId, platform, permalink }) => {
    const label = platform === 'facebook' ? POST_CARD_TEXTS.viewOnFacebook : POST_CARD_TEXTS.viewOnInstagram;
    const name = accounts?.find((account) => account.accountId === accountId)?.name;
    const isOneOfSeveral = targets.filter((other) => other.platform === platform).length > 1;
    return {
      accountId,
      platform,
      url: permalink ?? '',
      label: isOneOfSeveral && name ? `${label}: ${name}` : label,
      dataTour: `sundayposts.view-${platform}`,
    };
  });
}

export type ApproveWord = 'approve' | 'schedule' | 'postNow';

/** What approving does to a post: it goes out by itself at its time, or at once when that is past. */
export function approveWordOf(dueAt: string, nowMs: number, goesOutByItself: boolean): ApproveWord {
  if (!goesOutByItself) return 'approve';
  return Date.parse(dueAt) > nowMs ? 'schedule' : 'postNow';
}
