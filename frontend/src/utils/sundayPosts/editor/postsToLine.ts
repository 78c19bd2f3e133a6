/*
 * Chooses the one line that tells the operator where a post will go. Accounts that already have
 * the post are taken off first, and the connected ones among the rest decide between Facebook,
 * Instagram and both, with separate texts for stories. If accounts remain but neither platform can
 * be reached, the line is about reconnecting.
 */
import type { SocialAccount } from '@cloud/sundayPosts';
import { isStoryPost } from '../records/postIds';
import type { SundayPost } from '../records/sundayPost';
import { EDIT_POST_TEXTS as TEXTS } from './postEditTexts';

const STILL_TO_GO_OUT: readonly SundayPost['status'][] = ['draft', 'needs_check', 'scheduled', 'failed'];

/** Where a post will go, or why it goes nowhere. Null when there is nothing to say. */
export function postsToLine(post: SundayPost, accounts: readonly SocialAccount[] | null): string | null {
  // Null accounts give no line at all, whereas an empty list gets a text of its own.
  if (!accounts || !STILL_TO_GO_OUT.includes(post.status)) return null;
  if (accounts.length === 0) return TEXTS.postsToNothing;

  // If a post has reached Facebook but not Instagram, only the Instagram account is left to be
  // named. A post without publish data counts as posted nowhere.
  const posted = post.publish?.targets.filter(({ status }) => status === 'posted') ?? [];
  const left = accounts.filter(({ accountId }) => !posted.some((target) => target.accountId === accountId));
  if (left.length === 0) return null;

  const reaches = (platform: SocialAccount['platform']) =>
    left.some((account) => account.platform === platform && account.status === 'connected');
  const isStory = isStoryPost(post);
  if (reaches('facebook') && reaches('instagram'))
    return isStory ? TEXTS.postsToBothStories : TEXTS.postsToBoth;
  if (reaches('facebook')) return isStory ? TEXTS.postsToFacebookStory : TEXTS.postsToFacebook;
  if (reaches('instagram')) return isStory ? TEXTS.postsToInstagramStory : TEXTS.postsToInstagram;
  return TEXTS.postsToReconnect;
}
