import type { SundayPostChange } from '@cloud/sundayPosts';
import { countOf } from '@shared/utils/countOf';
import { notify, notifySuccess } from '@/stores/notifications/notify';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import type { CalendarDay } from '@/utils/sundayPosts/times/calendarDay';
import { canBringBack, isOpenPost, postsOfDay, stopNotice } from '@/utils/sundayPosts/weeks/weekApproval';
import { saveInBatch } from './saveInBatch';

const postsOf = (day: CalendarDay) => postsOfDay(useSundayPostsStore.getState().posts, day);

/** Makes the same change to several posts, one after the other. Answers how many took it, or null when it had to stop. */
async function changeAll(
  posts: readonly SundayPost[],
  change: SundayPostChange,
  batch: Parameters<typeof saveInBatch>[2],
): Promise<number | null> {
  let changed = 0;
  for (const post of posts) {
    const step = await saveInBatch(post, change, batch);
    if (step.outcome === 'stopped') {
      const { text, tone } = stopNotice(step.reason, changed > 0);
      notify[tone](text, { critical: true });
      return null;
    }
    if (step.outcome === 'saved') changed += 1;
  }
  return changed;
}

/** Nothing of that service will go out. False when it had to stop. */
export async function skipWeek(day: CalendarDay): Promise<boolean> {
  const skipped = await changeAll(
    postsOf(day).filter(isOpenPost),
    { status: 'skipped', flags: { weekSkipped: true } },
    { action: 'skip' },
  );
  if (skipped) notifySuccess(`${countOf(skipped, 'post')} skipped.`);
  return skipped !== null;
}

/** The posts of a week that was skipped wait for approval again. */
export async function bringBackWeek(day: CalendarDay): Promise<void> {
  const isOpen = (post: SundayPost) => canBringBack(post, Date.now());
  const posts = postsOf(day).filter(isOpen);
  const back = await changeAll(posts, { status: 'draft' }, { action: 'bring-back', isOpen });
  if (back) notifySuccess(`${countOf(back, 'post')} ${back === 1 ? 'is' : 'are'} back to review.`);
}

/** Whoever writes about the sermon must know that a guest gave it. */
export async function setGuestSpeaker(posts: readonly SundayPost[], guestSpeaker: boolean): Promise<void> {
  const others = posts.filter(({ flags }) => flags.guestSpeaker !== guestSpeaker);
  await changeAll(others, { flags: { guestSpeaker } }, { action: 'guest-speaker' });
}
