import { countOf } from '@shared/utils/countOf';
import { dayOfServiceId } from '../records/postIds';
import type { SundayPost } from '../records/sundayPost';
import type { CalendarDay } from '../times/calendarDay';
import { CONNECTION_HINT, checkKindOf } from '../wording/postLooks';

/** Nobody has decided on it yet. */
export const isWaitingPost = ({ status }: Pick<SundayPost, 'status'>) =>
  status === 'draft' || status === 'needs_check';

/** A week can be skipped as long as its posts have not begun to go out. */
export const isOpenPost = (post: Pick<SundayPost, 'status'>) =>
  isWaitingPost(post) || post.status === 'scheduled' || post.status === 'failed';

export const needsLook = (post: SundayPost) =>
  checkKindOf(post) !== null || post.status === 'needs_check' || !post.pictureUrl;

const RECENT_MS = 7 * 86_400_000;

/** It can still be seen to after its time, for a week. */
export const isRecentPost = ({ dueAt }: Pick<SundayPost, 'dueAt'>, nowMs: number) =>
  Date.parse(dueAt) >= nowMs - RECENT_MS;

/** A post that was skipped, as long as it is worth posting. */
export const canBringBack = (post: SundayPost, nowMs: number) =>
  post.status === 'skipped' && isRecentPost(post, nowMs);

const dayOf = ({ serviceId }: SundayPost) => serviceId && dayOfServiceId(serviceId);

export const postsOfDay = (posts: readonly SundayPost[], day: CalendarDay) =>
  posts.filter((post) => dayOf(post) === day).toSorted((a, b) => Date.parse(a.dueAt) - Date.parse(b.dueAt));

export const waitingPostsOf = (posts: readonly SundayPost[], day: CalendarDay) =>
  postsOfDay(posts, day).filter(isWaitingPost);

/** The day of the latest service with posts that wait and can still go out in their time. */
export function currentWaitingWeek(posts: readonly SundayPost[], nowMs: number): CalendarDay | null {
  const days = posts
    .filter((post) => isWaitingPost(post) && Date.parse(post.dueAt) > nowMs)
    .flatMap((post) => dayOf(post) ?? []);
  return days.toSorted().at(-1) ?? null;
}

type StopReason = 'changed-elsewhere' | 'failed';
type Tone = 'success' | 'info' | 'warning' | 'error';

/** Why not all posts of a week were changed. */
export function stopNotice(reason: StopReason, isBegun: boolean): { text: string; tone: Tone } {
  return reason === 'failed'
    ? { text: `Couldn't finish. ${CONNECTION_HINT}`, tone: 'error' }
    : {
        text: `${isBegun ? 'The rest changed' : 'Your posts changed'} elsewhere. Try again.`,
        tone: 'warning',
      };
}

export interface WeekRun {
  approved: number;
  skipped: number;
  needLook: number;
  stoppedBy: StopReason | null;
  /** What the saves did about times that had passed. */
  times: string;
}

/** What to tell the operator of a week that was approved, as far as it was. */
export function weekRunSummary({ approved, skipped, needLook, stoppedBy, times }: WeekRun): {
  text: string;
  tone: Tone;
} {
  const look =
    needLook > 0 && `${countOf(needLook, 'post')} ${needLook === 1 ? 'needs' : 'need'} a look first.`;
  const join = (...parts: (string | false)[]) => parts.filter(Boolean).join(' ');
  const skips = skipped > 0 && `${skipped} skipped.`;
  const done = join(approved > 0 && `${countOf(approved, 'post')} approved.`, skips, times);

  if (stoppedBy) {
    const { text, tone } = stopNotice(stoppedBy, approved > 0);
    return { text: join(done, text), tone };
  }
  if (approved === 0) {
    const isNothing = skipped === 0 && needLook === 0;
    return { text: isNothing ? 'Nothing to approve.' : join('Nothing approved.', skips, look), tone: 'info' };
  }
  return { text: join(done, look), tone: 'success' };
}
