import type { CalendarDay } from './calendarDay';
import { dayOfServiceId } from './postIds';
import { checkKindOf } from './postLooks';
import type { SundayPost } from './sundayPost';

/** Nobody has decided on it yet. */
export const isWaitingPost = ({ status }: Pick<SundayPost, 'status'>) =>
  status === 'draft' || status === 'needs_check';

/** A week can be skipped as long as its posts have not begun to go out. */
export const isOpenPost = (post: Pick<SundayPost, 'status'>) =>
  isWaitingPost(post) || post.status === 'scheduled' || post.status === 'failed';

export const needsLook = (post: SundayPost) =>
  checkKindOf(post) !== null || post.status === 'needs_check' || !post.pictureUrl;

const dayOf = ({ serviceId }: SundayPost) => serviceId && dayOfServiceId(serviceId);

export function waitingPostsOf(posts: readonly SundayPost[], day: CalendarDay): SundayPost[] {
  return posts
    .filter((post) => dayOf(post) === day && isWaitingPost(post))
    .toSorted((a, b) => Date.parse(a.dueAt) - Date.parse(b.dueAt));
}

/** The day of the latest service with posts that wait and can still go out in their time. */
export function currentWaitingWeek(posts: readonly SundayPost[], nowMs: number): CalendarDay | null {
  const days = posts
    .filter((post) => isWaitingPost(post) && Date.parse(post.dueAt) > nowMs)
    .flatMap((post) => dayOf(post) ?? []);
  return days.toSorted().at(-1) ?? null;
}

const countOf = (count: number) => `${count} ${count === 1 ? 'post' : 'posts'}`;

export interface WeekRun {
  approved: number;
  skipped: number;
  needLook: number;
  stoppedBy: 'changed-elsewhere' | 'failed' | null;
  /** What the saves did about times that had passed. */
  times: string;
}

/** What to tell the operator of a week that was approved, as far as it was. */
export function weekRunSummary({ approved, skipped, needLook, stoppedBy, times }: WeekRun): {
  text: string;
  tone: 'success' | 'info' | 'warning' | 'error';
} {
  const look = needLook > 0 && `${countOf(needLook)} ${needLook === 1 ? 'needs' : 'need'} a look first.`;
  const join = (...parts: (string | false)[]) => parts.filter(Boolean).join(' ');
  const skips = skipped > 0 && `${skipped} skipped.`;
  const done = join(approved > 0 && `${countOf(approved)} approved.`, skips, times);

  if (stoppedBy === 'changed-elsewhere')
    return {
      text: join(done, `${approved > 0 ? 'The rest changed' : 'Your posts changed'} elsewhere. Try again.`),
      tone: 'warning',
    };
  if (stoppedBy === 'failed')
    return {
      text: join(done, "Couldn't finish.", 'Check your internet connection and try again.'),
      tone: 'error',
    };
  if (approved === 0) {
    const isNothing = skipped === 0 && needLook === 0;
    return { text: isNothing ? 'Nothing to approve.' : join('Nothing approved.', skips, look), tone: 'info' };
  }
  return { text: join(done, look), tone: 'success' };
}
