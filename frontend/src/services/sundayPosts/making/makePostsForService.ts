/*
 * Takes one service record through the checks that speak against making posts, then through
 * drafting and creating them, and answers with an outcome and counts. The account and record
 * checks answer at once; after them the run is held as making until it ends. One `MakingRun`
 * carries the week, the kept ids and the counts through the later steps. Its counts are the result
 * object itself, so numbers gathered before a failure still reach the caller. Existing posts are
 * looked at before a draft is asked for, because they decide whether one is needed.
 */
import type { ServiceRecord } from '@shared/serviceRecord/serviceRecord';
import { errorName } from '@shared/utils/errorName';
import { createRendererLogger } from '@/utils/logger';
import { serviceIdOfDay } from '@/utils/sundayPosts/records/postIds';
import type { SundayPostsSettings } from '@/utils/sundayPosts/records/postSettings';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { dayAt } from '@/utils/sundayPosts/times/calendarDay';
import {
  isWeekOver,
  type PostingWeek,
  plannedStoryTimes,
  shareForDay,
} from '@/utils/sundayPosts/times/postingTimes';
import { serviceTimesFor, serviceTimesInUse, weekdayAt } from '@/utils/sundayPosts/times/serviceTimes';
import { remakePlan } from '@/utils/sundayPosts/weeks/remakePlan';
import type { MakeOutcome } from '@/utils/sundayPosts/wording/makeOutcome';
import { apiErrorFields } from '../loading/loadSundayPosts';
import type { PastServiceDraft } from '../writing/weekDraftTypes';
import { draftForRun } from './draftForRun';
import { finishMissingPictures } from './finishMissingPictures';
import type { MakingDependencies } from './MakingDependencies';
import type { MakingRun } from './MakingRun';
import { makeWeekPosts } from './makeWeekPosts';
import { holdMaking } from './makingHolds';
import { type MakePostsOutcome, noCounts } from './makingTypes';
import { replacePosts } from './replacePosts';
import { isAtServiceTime, isService, isSwitchedOnFor } from './serviceTests';
import { takeUpWeek } from './takeUpWeek';
import { pictureStyleOf } from './weekDraftInput';

/** What is known of a service that the operator picked from the earlier ones. */
export interface ChosenService {
  /** Its posts are placed after this moment. */
  startAfterMs: number;
  /**
   * When false, a start after the switch-on date is not enough: `isSwitchedOnFor` then also wants
   * the church's agreement to past services.
   */
  startIsKnown: boolean;
  draft: PastServiceDraft | null;
  /** Makes the posts again that are not out yet, */
  remake?: boolean;
  /** also when there is none to replace. */
  refill?: boolean;
}

const logger = createRendererLogger('SundayPostsMaking');
/**
 * The ids come from the day alone, so two records that start on the same day share one, and the
 * second answers 'in_progress' while the first runs.
 */
const underWay = new Set<string>();
/**
 * After these outcomes `make` notes the week as begun. Others, such as 'failed' or 'too_late', add
 * no note there.
 */
const WEEK_IS_MADE: readonly MakeOutcome[] = ['made', 'already_made', 'other_computer'];

/** Makes the posts of one service, unless something speaks against it. Never rejects. */
export async function makePostsForService(
  record: ServiceRecord,
  deps: MakingDependencies,
  chosen: ChosenService | null = null,
): Promise<MakePostsOutcome> {
  const result: MakePostsOutcome = { outcome: 'waiting', ...noCounts() };
  const teamId = deps.teamId();
  if (!teamId) return { ...result, outcome: 'no_team' };
  // One that was kept without an account is nobody's.
  if (record.teamId !== teamId) return { ...result, outcome: 'other_church' };
  if (!isService(record)) return { ...result, outcome: 'not_a_service' };

  // Taken before the first await, so `isMakingPosts` is true as soon as the call is under way. The
  // early answers above never take a hold, and so wake no idle listener.
  const release = holdMaking();
  // An object and not a plain boolean, because a callback deep in `makeFor` sets it and the catch
  // below has to see the change.
  const writer = { isReached: false };
  try {
    result.outcome = await make({ record, deps, chosen, teamId, result, writer });
  } catch (error) {
    const fields = { error: errorName(error), ...apiErrorFields(error), writerReached: writer.isReached };
    logger.warn('Making posts stopped', fields);
    // If loading the settings rejects, the outcome is 'waiting'; an error after the writer was
    // reached gives 'failed'.
    result.outcome = writer.isReached ? 'failed' : 'waiting';
  } finally {
    release();
  }
  return result;
}

interface Making {
  record: ServiceRecord;
  deps: MakingDependencies;
  chosen: ChosenService | null;
  teamId: string;
  result: MakePostsOutcome;
  /** From then on a failure has cost the church something, and is not repeated for ever. */
  writer: { isReached: boolean };
}

async function make(making: Making): Promise<MakeOutcome> {
  const { record, deps, chosen, teamId, result } = making;
  const settings = await deps.getSettings(teamId);
  if (!isSwitchedOnFor(settings, record.startedAt, chosen)) return 'switch_off';

  const { timeZone, options } = settings;
  const services = serviceTimesInUse(
    serviceTimesFor({
      scope: options.servicesScope,
      churchList: options.services,
      computerList: deps.computerServices(),
    }),
  );
  // A service that was picked may have been held at any hour, so this test is skipped for it.
  if (!chosen && !isAtServiceTime(record, services, timeZone)) return 'outside_service_times';

  // The time zone decides the day: in one that is two hours ahead of UTC, a start at 23:30 UTC
  // belongs to the next day.
  const serviceId = serviceIdOfDay(dayAt(record.startedAt, timeZone));
  result.serviceId = serviceId;
  if (underWay.has(serviceId)) return 'in_progress';

  // No await may come between the test above and this line, or two calls could both pass the test.
  underWay.add(serviceId);
  try {
    const share = shareForDay(
      weekdayAt(record.startedAt, timeZone),
      services,
      options.postsPerWeek,
      options.more.schedule,
    );
    const outcome = await makeFor(making, settings, serviceId, share);
    // Passed as false here, once the making is over; `makeWeekPosts` passes true before it creates
    // the first post.
    if (WEEK_IS_MADE.includes(outcome)) await deps.noteWeekBegun(teamId, serviceId, false);
    return outcome;
  } finally {
    underWay.delete(serviceId);
    // After a change of church the progress on display is no longer this run's to clear.
    if (deps.teamId() === teamId) deps.reportProgress(serviceId, null);
  }
}

async function makeFor(
  making: Making,
  settings: SundayPostsSettings,
  serviceId: string,
  share: { count: number; span: number },
): Promise<MakeOutcome> {
  const { record, deps, chosen, teamId, result, writer } = making;
  const run = startRun(making, settings, serviceId, share);

  const existing = await deps.listServicePosts(teamId, serviceId);
  if (chosen?.remake) {
    const { keep, replace } = remakePlan(existing);
    // Kept posts with nothing to replace mean that the work is done, unless a refill is wanted.
    // With no posts at all the remake goes on like a first making.
    if (replace.length === 0 && keep.length > 0 && !chosen.refill) return 'already_made';
    // Nothing is removed yet. `makeWeekPosts` does that once it has a draft, so a draft that fails
    // leaves the old posts standing.
    prepareRemake(run, keep, replace, result);
  } else if (existing.length > 0) {
    const isOwnWeek = await deps.isWeekBegun(teamId, serviceId);
    const answer = await finishMissingPictures(run, existing, { isOwnWeek });
    // New posts are added to existing ones under three conditions: the week was begun here, its
    // pictures need nothing more, and `takeUpWeek` agrees. Otherwise the answer about the pictures
    // is final.
    if (!isOwnWeek || answer !== 'already_made' || !takeUpWeek(run, existing)) return answer;
  }

  if (!chosen && share.count === 0) {
    result.noRoomInWeek = true;
    return 'nothing_to_post';
  }
  // Tested before the draft, so that the writer is not asked for posts that would have no day.
  if (isWeekOver(run.week)) return 'too_late';

  const answer = await draftForRun(run, settings, { record, past: chosen?.draft ?? null }, () => {
    writer.isReached = true;
  });
  const outcome = typeof answer === 'string' ? answer : await makeWeekPosts(run, answer);
  // A run that adds nothing to earlier posts counts as 'already_made', which also gets the week
  // noted as begun.
  const isFruitless = outcome === 'nothing_to_post' || outcome === 'refused';
  return isFruitless && run.madeBefore.length > 0 ? 'already_made' : outcome;
}

function startRun(
  making: Making,
  settings: SundayPostsSettings,
  serviceId: string,
  share: { count: number; span: number },
): MakingRun {
  const { deps, chosen, teamId, result } = making;
  const { timeZone, options } = settings;
  const churchName = deps.churchName();
  const week = postingWeekOf(making, settings, share.span);
  // Shared by reference: `prepareRemake` and `replacePosts` push into it and `report` reads it.
  // Assigning a new array to the run would leave `report` with the old one.
  const keptIds: string[] = [];
  // A service that was picked gets its posts on whatever day it was held.
  const postCount = chosen ? Math.max(1, share.count) : share.count;
  const { postTypes } = options.more;

  return {
    deps,
    teamId,
    serviceId,
    style: pictureStyleOf({ settings, churchName, hasLogo: deps.churchHasLogo() }),
    churchName,
    timeZone,
    postCount,
    // It takes a place among several posts; alone it would be all that there is.
    wantsRecap: postTypes.includes('recap') && postTypes.length > 1 && postCount >= 2,
    week,
    storyTimes: options.more.storySize ? plannedStoryTimes(week) : [],
    pastPictures: [],
    replace: null,
    keptIds,
    madeBefore: [],
    counts: result,
    report(progress) {
      // A remake sends the kept ids even while there are none; other runs send them once there are
      // some. Spreading `false` adds no field.
      const kept = (chosen?.remake || keptIds.length > 0) && { kept: [...keptIds] };
      if (deps.teamId() === teamId) deps.reportProgress(serviceId, { ...progress, ...kept });
    },
  };
}

function postingWeekOf(
  { record, deps, chosen }: Making,
  { timeZone, options }: SundayPostsSettings,
  span: number,
): PostingWeek {
  const { schedule } = options.more;
  const nowMs = chosen?.startAfterMs ?? deps.now();
  // For a picked service whose week is over, a span of 6 stays 6 but counts from `nowMs`; a span
  // of 0 becomes 1.
  const week = { serviceMs: record.startedAt, span, nowMs, timeZone, schedule };
  // An earlier service gets as many days from now on, and one on a day of its own the next day.
  return chosen && (span === 0 || isWeekOver(week))
    ? { ...week, serviceMs: nowMs, span: Math.max(1, span) }
    : week;
}

function prepareRemake(
  run: MakingRun,
  keep: readonly SundayPost[],
  replace: readonly SundayPost[],
  result: MakePostsOutcome,
): void {
  run.keptIds.push(...keep.map(({ id }) => id));
  run.replace = () => replacePosts(run.deps, run.teamId, replace, run.keptIds, result);
}
