/*
 * Makes the posts of one earlier service on request. The row is looked up afresh by its key, then
 * checked for posts already made and for the church's switch, before the costlier rebuild of its
 * record starts. Each early end goes through one helper that returns an outcome with no counts,
 * and an unexpected error ends as "waiting".
 */
import { errorName } from '@shared/utils/errorName';
import { createRendererLogger } from '@/utils/logger';
import { serviceIdOfDay } from '@/utils/sundayPosts/records/postIds';
import type { MakeOutcome } from '@/utils/sundayPosts/wording/makeOutcome';
import { apiErrorFields } from '../loading/loadSundayPosts';
import type { MakingDependencies } from '../making/MakingDependencies';
import { makePostsForService } from '../making/makePostsForService';
import { type MakePostsOutcome, noCounts } from '../making/makingTypes';
import { isSwitchedOnFor } from '../making/serviceTests';
import type { PastServiceDependencies } from './PastServiceDependencies';
import { readPastServices } from './readPastServices';
import { rebuildPastService } from './rebuildPastService';

interface RemakeOptions {
  remake?: boolean;
  /** Makes posts also where there is none to replace. */
  refill?: boolean;
}

const logger = createRendererLogger('SundayPostsPast');

/** Makes the posts of an earlier service, by its key in the list. Never rejects. */
export async function runPastService(
  key: string,
  past: PastServiceDependencies,
  making: MakingDependencies,
  { remake = false, refill = false }: RemakeOptions = {},
): Promise<MakePostsOutcome> {
  const teamId = past.teamId();
  let serviceId: string | undefined;
  // Reads the service id when it is called, so an outcome from before the row is found carries
  // none.
  const stop = (outcome: MakeOutcome): MakePostsOutcome => ({
    outcome,
    ...noCounts(),
    ...(serviceId && { serviceId }),
  });
  if (!teamId) return stop('no_team');

  try {
    const { rows, timeZone, timelinesUnavailable } = await readPastServices(past);
    const row = rows.find((candidate) => candidate.key === key);
    // Some days are known only by the service that the cloud keeps.
    if (!row) return stop(timelinesUnavailable ? 'waiting' : 'not_a_service');
    serviceId = serviceIdOfDay(row.day);
    if (row.postsMade && !remake) return stop('already_made');

    const startIsKnown = row.startedAtMs !== null;
    const settings = await making.getSettings(teamId);
    // The 0 only fills the place of an unknown start, and the flag beside it says so.
    if (!isSwitchedOnFor(settings, row.startedAtMs ?? 0, { startIsKnown })) return stop('switch_off');

    const rebuilt = await rebuildPastService(row, { ...past, teamId, timeZone });
    if (!rebuilt.ok) return stop(rebuilt.code === 'offline' ? 'waiting' : 'nothing_to_post');

    // After the posts that are already on their way.
    const latest = await past.latestOpenDueAt(teamId, remake ? serviceId : undefined);
    // With the latest open post due at 14:00 and the clock at 12:00, the new ones start after
    // 14:00. If there is none, or its time has passed, they start from now.
    const startAfterMs = Math.max(past.now(), latest ?? 0);
    const { record, draft } = rebuilt;
    // The await keeps a rejection inside this try. Without it the promise would leave the function
    // and reject at the caller.
    return await makePostsForService(record, making, { startAfterMs, startIsKnown, draft, remake, refill });
  } catch (error) {
    logger.warn('Past service run stopped', { error: errorName(error), ...apiErrorFields(error) });
    return stop('waiting');
  }
}
