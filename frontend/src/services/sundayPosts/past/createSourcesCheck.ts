/*
 * Finds out whether an earlier service can yield posts by going through the first steps of making
 * them: it is rebuilt, turned into draft input and gathered into a request, whose sources are then
 * counted. True and false are remembered as long as the returned function lives, under a key of
 * what the answer hangs on. Null is not remembered, so the next call tries again.
 */
import { errorName } from '@shared/utils/errorName';
import { createSingleFlight } from '@shared/utils/singleFlight';
import { createRendererLogger } from '@/utils/logger';
import type { SundayPostsSettings } from '@/utils/sundayPosts/records/postSettings';
import { weekDraftInputOf } from '../making/weekDraftInput';
import type { WeekDraftDependencies } from '../writing/draftWeekPosts';
import { gatherWeekRequest } from '../writing/gatherWeekRequest';
import type { PastServiceDependencies } from './PastServiceDependencies';
import type { PastService } from './pastServiceRows';
import { rebuildPastService } from './rebuildPastService';

interface CheckDependencies {
  past: PastServiceDependencies;
  settings(teamId: string): Promise<SundayPostsSettings>;
  church(): { churchName: string | null; hasLogo: boolean };
  draft(): Pick<WeekDraftDependencies, 'content' | 'readServiceSpeech'>;
}

const logger = createRendererLogger('SundayPostsPastCheck');

/** Tells whether posts could be made of an earlier service; null when that cannot be said now. Sure answers are kept. */
export function createSourcesCheck({ past, settings, church, draft }: CheckDependencies) {
  const answers = new Map<string, boolean>();
  const checkOnce = createSingleFlight<boolean | null>();

  async function check(
    row: PastService,
    teamId: string,
    current: SundayPostsSettings,
  ): Promise<boolean | null> {
    // Only the presence of sources matters here, so this reader gives no verse texts, and
    // lookUpVerses is off below for the same reason.
    const noVerseTexts = async () => null;
    const reads = { ...past, fetchVerseText: noVerseTexts };
    const rebuilt = await rebuildPastService(row, { ...reads, teamId, timeZone: current.timeZone });
    if (!rebuilt.ok) {
      logger.debug('Past service check could not read the day', { key: row.key, code: rebuilt.code });
      return null;
    }

    const { record, draft: drafted } = rebuilt;
    const input = weekDraftInputOf({ record, past: drafted, settings: current, ...church() });
    const { content, readServiceSpeech } = draft();
    const week = await gatherWeekRequest(input, content, readServiceSpeech, { lookUpVerses: false });
    if (week.status === 'library_unavailable') {
      logger.debug('Past service check could not read the song library');
      return null;
    }
    const hasSources = week.built.sources.size > 0;
    // Sources that were found settle it, even if the recording could not be read. None found is a
    // sure no only when speech was available; otherwise the recording might still have held some,
    // and the answer stays open.
    if (hasSources || !week.report.speechUnavailable) return hasSources;
    logger.debug('Past service check could not read the recording');
    return null;
  }

  return async (row: PastService): Promise<boolean | null> => {
    const teamId = past.teamId();
    if (!teamId) return null;
    const current = await settings(teamId).catch(() => null);
    if (!current) {
      logger.debug('Past service check could not read the settings', { key: row.key });
      return null;
    }

    const { timelineId, window, record } = row.from;
    // Changed options or another time zone miss the old entry and are checked afresh. Of the name
    // only its presence counts, so a renamed church keeps its answers.
    const chosen = [current.options, current.timeZone, Boolean(church().churchName)];
    const key = JSON.stringify([teamId, row.key, timelineId, window?.endMs, record?.id, chosen]);
    const known = answers.get(key);
    // False is a kept answer too, so the test is for undefined and not for truth.
    if (known !== undefined) return known;

    return checkOnce(key, async () => {
      try {
        const answer = await check(row, teamId, current);
        if (answer !== null) answers.set(key, answer);
        return answer;
      } catch (error) {
        logger.debug('Past service check failed', { error: errorName(error) });
        // The listing awaits this answer without a catch, so a rejection here would end the whole
        // list instead of leaving out one row.
        return null;
      }
    });
  };
}
