/*
 * Prepares one week's request to the writer and turns its answer into an accepted draft or an
 * outcome that ends the run. A trial picture is drawn first, then the earlier pictures are read,
 * and only then is the writer called. The earlier pictures are left on the run, where the recent
 * song lines are taken from them.
 */
import type { ServiceRecord } from '@shared/serviceRecord/serviceRecord';
import { createRendererLogger } from '@/utils/logger';
import type { SundayPostsSettings } from '@/utils/sundayPosts/records/postSettings';
import type { MakeOutcome } from '@/utils/sundayPosts/wording/makeOutcome';
import { apiErrorFields } from '../loading/loadSundayPosts';
import type { WeekDraft } from '../writing/draftWeekPosts';
import type { PastServiceDraft, WrappedPlan } from '../writing/weekDraftTypes';
import type { PastPicture } from './MakingDependencies';
import type { MakingRun } from './MakingRun';
import type { AcceptedDraft } from './makeWeekPosts';
import {
  isWorthAnotherTry,
  PICTURE_ATTEMPTS,
  PostPictureError,
  postPictureErrorText,
} from './PostPictureError';
import { FEED_SIZE, plainDesign } from './postDesigns';
import type { PictureRequest } from './renderPostPicture';
import { weekDraftInputOf } from './weekDraftInput';

const MAX_STORIES = 6;
const RECENT_SONG_LINES = 6;

const logger = createRendererLogger('SundayPostsMaking');

/** Has the week written, or answers why there is nothing to make posts of. */
export async function draftForRun(
  run: MakingRun,
  settings: SundayPostsSettings,
  service: { record: ServiceRecord; past: PastServiceDraft | null },
  onWriterReached: () => void,
): Promise<AcceptedDraft | MakeOutcome> {
  const { deps, churchName, style, postCount, wantsRecap } = run;
  // The number of posts for this run replaces the one in the settings, so a run that needs fewer
  // asks for fewer.
  const input = weekDraftInputOf({
    ...service,
    settings: { ...settings, options: { ...settings.options, postsPerWeek: postCount } },
    churchName,
    hasLogo: style.hasLogo,
  });
  if (!(await canDraw(run))) return 'cannot_draw';

  run.pastPictures = await pastPicturesOf(run);
  onWriterReached();
  run.report({ stage: 'writing', total: postCount, done: 0 });
  const wrapped = wrappedPlanOf(run);
  const draft = await deps.draftWeek({
    ...input,
    onlyWrapped: postCount <= (wantsRecap ? 1 : 0),
    wrapped,
    recentSongLines: recentSongLines(run.pastPictures),
  });
  logDraft(draft);

  if (draft.status === 'failed') return outcomeOfFailure(draft);
  if (draft.status === 'nothing_to_post') return 'nothing_to_post';
  // The later steps learn here whether the recap was asked for as part of the wrapped plan;
  // without a plan it is false.
  return { ...draft, recapFromWrapped: wrapped?.want.recap ?? false };
}

function wrappedPlanOf({ wantsRecap, storyTimes }: MakingRun): WrappedPlan | null {
  const stories = storyTimes.length > 0;
  // Null when neither a recap nor stories are wanted. With stories, the frames follow the free
  // times up to the limit: two times ask for 2 frames, nine for 6.
  if (!wantsRecap && !stories) return null;
  return {
    want: { stories, recap: wantsRecap },
    ...(stories && { maxFrames: Math.min(MAX_STORIES, storyTimes.length) }),
  };
}

/** Nobody pays for words that could not be drawn. */
async function canDraw({ deps, style, churchName, counts }: MakingRun): Promise<boolean> {
  const request: PictureRequest = {
    type: 'quote',
    design: plainDesign(style, FEED_SIZE, 'Sunday'),
    words: 'A word from Sunday',
    ...(style.churchNameLine && churchName && { churchName }),
  };
  let problem: string | undefined;
  for (let attempt = 1; attempt <= PICTURE_ATTEMPTS; attempt++) {
    try {
      await deps.renderPicture(request);
      return true;
    } catch (error) {
      // Errors of other kinds are passed on to the caller, so that they do not pass for a computer
      // that cannot draw.
      if (!(error instanceof PostPictureError)) throw error;
      problem = postPictureErrorText(error.code);
      if (!isWorthAnotherTry(error)) break;
    }
  }
  // Just the last problem is noted, so several failed tries add one entry.
  if (problem) counts.pictureProblems.push(problem);
  return false;
}

async function pastPicturesOf({ deps, teamId }: MakingRun): Promise<PastPicture[]> {
  try {
    return await deps.listPastPictures(teamId);
  } catch (error) {
    logger.warn('The earlier pictures could not be read', apiErrorFields(error));
    // Without a history the week can still be written, so a failed read counts as an empty one.
    return [];
  }
}

/**
 * Newest first, and toSorted leaves the list on the run in its own order. Pictures without a song
 * line drop out before the limit is applied, so they use up no place.
 */
const recentSongLines = (pictures: readonly PastPicture[]) =>
  pictures
    .toSorted((a, b) => b.dueAtMs - a.dueAtMs)
    .flatMap(({ songLine }) => songLine ?? [])
    .slice(0, RECENT_SONG_LINES);

function logDraft(draft: WeekDraft): void {
  const { candidatesSent, postsDropped, quoteNotes } = draft.report;
  const accepted = draft.status === 'ok' ? draft.accepted.length : 0;
  logger.debug('Posts drafted', { status: draft.status, accepted, candidatesSent, postsDropped, quoteNotes });
}

/** A draft that was paid for is a failure, whatever the code. */
function outcomeOfFailure({ code, report }: Extract<WeekDraft, { status: 'failed' }>): MakeOutcome {
  // Looked at before the usage, so a filtered draft is 'refused' even if it was paid for.
  if (code === 'filtered') return 'refused';
  if (report.usage) return 'failed';
  return code === 'signed_out' || code === 'no_team' ? 'no_team' : 'failed';
}
