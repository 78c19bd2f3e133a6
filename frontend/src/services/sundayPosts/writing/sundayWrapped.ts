/*
 * Sends the prepared sermon request to the writer and turns its reply into draft items: story
 * frames and one recap. Each piece is first read against the request it answers, then passes the
 * final copy check, and whatever falls out is counted by reason in the report. That report is the
 * caller's own object, filled in place along the way, so the counts gathered before a failure stay
 * in it. A rejected call, an unsuccessful reply and an error in the checks end alike, with no
 * items and the status 'failed'.
 */
import type { WrappedFrameKind, WrappedReply, WrappedRequest } from '@cloud/postWriter';
import { errorName } from '@shared/utils/errorName';
import { createRendererLogger } from '@/utils/logger';
import type { PostSource } from '@/utils/sundayPosts/writing/postSource';
import { type DraftItem, finalCopyWithAlternates } from './draftItem';
import type { FinalCopyCheck } from './finalCopyCheck';
import type { GatheredContent } from './gatherPostSources';
import { quoteCreditLine } from './gatherWeekRequest';
import { type Counts, count, type WeekDraftInput, type WrappedReport } from './weekDraftTypes';
import { type FrameChecks, readRecap, readStoryFrame } from './wrappedFrames';
import type { BuiltWrappedRequest } from './wrappedRequest';

export interface WrappedResult {
  recap: DraftItem | null;
  stories: { frame: WrappedFrameKind; item: DraftItem }[];
  report: WrappedReport;
}

interface WrappedDependencies {
  designSocialWrapped(request: WrappedRequest): Promise<WrappedReply>;
  checkFinalCopy: FinalCopyCheck;
}

const logger = createRendererLogger('SundayPostsWrapped');

/** Asks for the stories and the recap of a sermon. It ends in its report whatever happens: the week never hangs on it. */
export async function runSundayWrapped(
  input: WeekDraftInput,
  content: GatheredContent,
  built: BuiltWrappedRequest,
  report: WrappedReport,
  dependencies: WrappedDependencies,
): Promise<WrappedResult> {
  // Holds the same report object, so what is written to the report later shows in this result too.
  const nothing: WrappedResult = { recap: null, stories: [], report };
  const reply = await dependencies
    .designSocialWrapped(built.request)
    .catch((error: unknown): WrappedReply => {
      // A rejected call is turned into an ordinary failed reply, so the code below has one failure
      // path for both.
      logger.warn('Sunday wrapped call threw', errorName(error));
      return { success: false, code: 'failed', usage: null };
    });

  try {
    report.usage = reply.usage ?? null;
    if (!reply.success) {
      Object.assign(report, { status: 'failed', code: reply.code ?? 'failed' });
      return nothing;
    }
    // Counted before the status is looked at, so a reply with nothing to post still tells what the
    // writer dropped.
    for (const [rule, times] of Object.entries(reply.dropped?.byRule ?? {}))
      count(report.dropped, rule, times);
    if (reply.status === 'nothing_to_post') {
      report.status = 'nothing_to_post';
      return nothing;
    }

    const checks: FrameChecks = {
      built,
      overlap: content.overlap,
      credit: quoteCreditLine(input.options.more.quoteLine, input.churchName, input.weekday),
      capacity: input.storyCapacity,
      fitsStory: input.fitsStory,
    };
    const { want } = built.request;
    const stories = want.stories ? await checkStories(reply.frames ?? [], checks, report, dependencies) : [];
    const recap =
      want.recap && reply.recap ? await checkRecap(reply.recap, checks, input, report, dependencies) : null;
    Object.assign(report, { stories: stories.length, recap: recap !== null });
    return { recap, stories, report };
  } catch (error) {
    logger.warn('Sunday wrapped checks threw', errorName(error));
    // The error may come after some stories were accepted. None of them is returned, so their
    // number goes back to 0 and the recap to false.
    Object.assign(report, { status: 'failed', code: 'failed', stories: 0, recap: false });
    return nothing;
  }
}

const itemOf = (sourceId: string, source: PostSource, caption = ''): DraftItem => ({
  post: { type: source.type, sourceId, caption, altText: '' },
  source,
  alternate: false,
});

async function checkStories(
  frames: readonly unknown[],
  checks: FrameChecks,
  report: WrappedReport,
  { checkFinalCopy }: WrappedDependencies,
): Promise<WrappedResult['stories']> {
  // Without a limit in the request this is 0, and no frame is kept.
  const { maxFrames = 0 } = checks.built.request;
  const kept = new Map<string, { frame: WrappedFrameKind; item: DraftItem }>();

  for (const value of frames) {
    // The limit is passed as a function because the count grows in this loop, and the reader tests
    // it after its own checks on form and support.
    const read = readStoryFrame(value, () => kept.size >= maxFrames, checks);
    if ('reason' in read) {
      count(report.dropped, read.reason);
      continue;
    }
    // Numbered by what was kept: if the second of three frames is dropped, the third becomes
    // wrapped-f2.
    const sourceId = `wrapped-f${kept.size + 1}`;
    kept.set(sourceId, { frame: read.frame, item: itemOf(sourceId, read.source) });
  }

  const { accepted, notes } = await finalCopyWithAlternates(
    [...kept.values()].map(({ item }) => item),
    checkFinalCopy,
  );
  addNotes(report.dropped, 'story', notes);
  return accepted.flatMap((item) => {
    // The final check hands back items without their frame kind, so the kind is found again by the
    // source id.
    const frame = kept.get(item.post.sourceId)?.frame;
    return frame ? [{ frame, item }] : [];
  });
}

async function checkRecap(
  value: unknown,
  checks: FrameChecks,
  input: WeekDraftInput,
  report: WrappedReport,
  { checkFinalCopy }: WrappedDependencies,
): Promise<DraftItem | null> {
  const read = readRecap(value, checks, input, report.dropped);
  if ('reason' in read) {
    count(report.dropped, `wrapped_recap_${read.reason}`);
    return null;
  }

  const item = itemOf('wrapped-recap', read.source, read.caption);
  const { accepted, notes } = await finalCopyWithAlternates([item], checkFinalCopy);
  addNotes(report.dropped, 'recap', notes);
  return accepted[0] ?? null;
}

function addNotes(dropped: Counts, kind: 'story' | 'recap', notes: Counts): void {
  for (const [name, times] of Object.entries(notes)) count(dropped, `${kind}_${name}`, times);
}
