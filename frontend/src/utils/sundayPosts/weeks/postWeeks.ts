import { dayOfServiceId } from '../records/postIds';
import type { SundayPost } from '../records/sundayPost';
import { type CalendarDay, dayAt } from '../times/calendarDay';
import { cardLookOf } from '../wording/cardLook';
import { isRecentPost, isWaitingPost } from './weekApproval';

const HISTORY_MS = 182 * 86_400_000;

/** Services from before it are neither shown nor offered. */
export function oldestHistoryDay(nowMs: number, timeZone: string | null): CalendarDay {
  return dayAt(nowMs - HISTORY_MS, timeZone);
}

/** A service that is over, with what is saved of it. */
interface EarlierService {
  key: string;
  day: CalendarDay;
  postsMade: boolean;
  has: { sermon: boolean; songsAndVerses: boolean };
}

export type PostsShelf = 'current' | 'past';

/** One service and its posts, in the order in which they go out. */
export interface PostWeek<Service = EarlierService> {
  /** Null for posts that name no service. */
  day: CalendarDay | null;
  posts: readonly SundayPost[];
  /** What its first posts can be made of. */
  ready: Service | null;
  /** What they can be made of again. */
  remake: Service | null;
  toReview: number;
  /** The latest week, and whatever waits for somebody, are shown open. */
  isBright: boolean;
  shelf: PostsShelf;
}

interface WeeksSituation<Service> {
  posts: readonly SundayPost[];
  services: readonly Service[];
  /** Whether the church meets at the time of that service. */
  isOnTime(service: Service): boolean;
  beingMade: ReadonlySet<CalendarDay>;
  remakeOwed: readonly CalendarDay[];
  arePaused: boolean;
  nowMs: number;
  oldestDay: CalendarDay;
}

type BareWeek<Service> = Pick<PostWeek<Service>, 'day' | 'posts' | 'ready' | 'remake'>;

const NEXT_STEPS: readonly (string | null)[] = ['approve', 'checkIt', 'tryAgain'];
const dueMs = ({ dueAt }: SundayPost) => Date.parse(dueAt);
const byDueTime = (posts: readonly SundayPost[]) => posts.toSorted((a, b) => dueMs(a) - dueMs(b));
const dayOf = ({ serviceId }: SundayPost) => serviceId && dayOfServiceId(serviceId);

/** The weeks that there are posts of, or could be, the latest first. */
export function postWeeksOf<Service extends EarlierService>(
  situation: WeeksSituation<Service>,
): PostWeek<Service>[] {
  return bareWeeksOf(situation).map((week, index) => {
    const toReview = week.posts.filter(
      (post) => isWaitingPost(post) && isRecentPost(post, situation.nowMs),
    ).length;
    const needsAttention = toReview > 0 || week.ready !== null || hasNextStep(week.posts, situation);
    return {
      ...week,
      toReview,
      isBright: index === 0 || needsAttention,
      shelf: needsAttention ? 'current' : shelfOf(week, index === 0, situation),
    };
  });
}

function bareWeeksOf<Service extends EarlierService>({
  posts,
  services,
  isOnTime,
  beingMade,
  oldestDay,
}: WeeksSituation<Service>): BareWeek<Service>[] {
  const { undated = [], ...dated } = Object.groupBy(posts, (post) => dayOf(post) ?? 'undated');
  const ready = services.filter(({ postsMade, day }) => !postsMade && !dated[day]).filter(isOnTime);
  const days = new Set([...Object.keys(dated), ...ready.map(({ day }) => day), ...beingMade]);

  const weeks = [...days]
    .filter((day) => day >= oldestDay)
    .toSorted((a, b) => b.localeCompare(a))
    .map((day): BareWeek<Service> => {
      const ofDay = services.filter((service) => service.day === day);
      const remake = ofDay.find(isOnTime) ?? ofDay[0] ?? null;
      return {
        day,
        posts: byDueTime(dated[day] ?? []),
        ready: ready.find((service) => service.day === day) ?? null,
        remake: dated[day] ? remake : null,
      };
    });
  if (undated.length === 0) return weeks;

  const first = weeks.find((week) => week.posts.length > 0);
  if (!first) return [{ day: null, posts: byDueTime(undated), ready: null, remake: null }, ...weeks];
  return weeks.map((week) =>
    week === first ? { ...week, posts: byDueTime([...week.posts, ...undated]) } : week,
  );
}

function hasNextStep(
  posts: readonly SundayPost[],
  { arePaused, nowMs }: Pick<WeeksSituation<unknown>, 'arePaused' | 'nowMs'>,
): boolean {
  return posts.some(
    (post) =>
      (post.status === 'failed' && isRecentPost(post, nowMs)) ||
      (!post.held && NEXT_STEPS.includes(cardLookOf(post, arePaused).button)),
  );
}

/** Of a week that waits for nobody. The latest one stays in sight, unless it was skipped as a whole. */
function shelfOf(
  { day, posts }: BareWeek<unknown>,
  isLatest: boolean,
  { beingMade, remakeOwed }: Pick<WeeksSituation<unknown>, 'beingMade' | 'remakeOwed'>,
): PostsShelf {
  const isOnItsWay = posts.some(({ status }) => status === 'scheduled' || status === 'publishing');
  if (day === null || isOnItsWay || beingMade.has(day) || remakeOwed.includes(day)) return 'current';
  if (!isLatest) return 'past';

  const isOver = posts.every(({ status }) => status === 'skipped' || status === 'posted');
  return isOver && posts.some(({ flags }) => flags.weekSkipped) ? 'past' : 'current';
}
