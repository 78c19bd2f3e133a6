import type { CalendarDay } from './calendarDay';
import { dayOfServiceId } from './postIds';
import type { SundayPost } from './sundayPost';
import { isWaitingPost } from './weekApproval';

/** A service that is over, with what is saved of it. */
interface EarlierService {
  key: string;
  day: CalendarDay;
  has: { sermon: boolean; songsAndVerses: boolean };
}

/** One service and its posts, in the order in which they go out. */
export interface PostWeek<Service = EarlierService> {
  /** Null for posts that name no service. */
  day: CalendarDay | null;
  posts: readonly SundayPost[];
  /** What the posts can be made of, for the first time or again. */
  source: Service | null;
}

const FAILED_MATTERS_MS = 7 * 86_400_000;

const dueMs = ({ dueAt }: SundayPost) => Date.parse(dueAt);

/** Posts without a service come first, and then the weeks, the latest first. */
export function postWeeksOf<Service extends EarlierService>(
  posts: readonly SundayPost[],
  services: readonly Service[] = [],
  makingIds: readonly string[] = [],
): PostWeek<Service>[] {
  const byDay = Map.groupBy(posts, ({ serviceId }) => (serviceId ? dayOfServiceId(serviceId) : null));
  const days = new Set([
    ...byDay.keys(),
    ...services.map(({ day }) => day),
    ...makingIds.flatMap((id) => dayOfServiceId(id) ?? []),
  ]);
  return [...days]
    .toSorted((a, b) => (b ?? '9').localeCompare(a ?? '9'))
    .map((day) => ({
      day,
      posts: (byDay.get(day) ?? []).toSorted((a, b) => dueMs(a) - dueMs(b)),
      source: services.find((service) => service.day === day) ?? null,
    }));
}

/** Nothing is left to do about a week, or to wait for. */
export function isFinishedWeek({ posts }: PostWeek<unknown>, nowMs: number): boolean {
  return (
    posts.length > 0 &&
    posts.every((post) => {
      if (isWaitingPost(post)) return !post.held && dueMs(post) < nowMs;
      if (post.status === 'failed') return dueMs(post) < nowMs - FAILED_MATTERS_MS;
      return post.status !== 'scheduled' && post.status !== 'publishing';
    })
  );
}

const countOf = (count: number, kind = 'post') => `${count} ${kind}${count === 1 ? '' : 's'}`;

/** What there is of a week, in a few words. */
export function weekSentence({ posts, source }: PostWeek): string {
  if (posts.length === 0) {
    const { sermon, songsAndVerses } = source?.has ?? {};
    const saved = [sermon && 'sermon', songsAndVerses && 'songs and verses'].filter(Boolean).join(', ');
    const ready =
      saved && ` ${saved.charAt(0).toUpperCase()}${saved.slice(1)} ${songsAndVerses ? 'are' : 'is'} ready.`;
    return `No posts made yet.${ready}`;
  }
  const toReview = posts.filter(isWaitingPost).length;
  if (toReview > 0) return `${countOf(toReview, 'new post')} to review`;

  const posted = posts.filter(({ status }) => status === 'posted').length;
  return posted > 0 ? `${countOf(posts.length)}, ${posted} posted` : countOf(posts.length);
}

/** What a person agrees to who has the posts of a week made again. */
export function remakeQuestion(
  title: string,
  { keep, replace }: { keep: readonly SundayPost[]; replace: readonly SundayPost[] },
): string {
  const approved = replace.filter(({ status }) => status === 'scheduled').length;
  const stay = keep.length > 0 && 'Posts already posted stay.';
  const sentences = () => {
    if (replace.length === 0)
      return [`New posts from ${title} will be made. They will wait for you to look at them.`];
    if (replace.length === 1)
      return [
        `The post from ${title} that hasn't gone out yet will be replaced with a new one.`,
        approved > 0 && 'It was ready to go out. The new post will wait for you to look at it.',
      ];
    return [
      `The ${replace.length} posts from ${title} that haven't gone out yet will be replaced with new ones.`,
      approved > 0 &&
        `${approved} of them ${approved === 1 ? 'was' : 'were'} ready to go out. The new posts will wait for you to look at them.`,
    ];
  };
  return [...sentences(), stay].filter(Boolean).join(' ');
}
