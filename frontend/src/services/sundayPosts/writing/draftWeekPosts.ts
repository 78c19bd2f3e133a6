/*
 * Turns one service into a week of checked draft posts. The gathered sources go into a writer
 * request, the reply is checked post by post, and what passes goes through the final-copy check
 * before it is accepted. A separate wrapped run starts earlier and is handed back as a promise, so
 * the caller gets the posts without waiting for it. One report object travels through all the
 * steps and is filled as they go, so each outcome after gathering carries what was counted up to
 * that point.
 */
import type { WeekReply, WeekRequest, WrappedReply, WrappedRequest } from '@cloud/postWriter';
import type { ServiceRecord } from '@shared/serviceRecord/serviceRecord';
import { NO_SONG_LINE } from '@/utils/sundayPosts/writing/postSource';
import { type CheckedPost, checkWriterPost } from './checkWriterPost';
import { type DraftItem, finalCopyWithAlternates } from './draftItem';
import { createFinalCopyCheck, type FinalCopyCheck, type FinalCopyDependencies } from './finalCopyCheck';
import { type BuiltRequest, type GatheredWeek, gatherWeekRequest } from './gatherWeekRequest';
import type { PostContent } from './postContent';
import type { ReadServiceSpeech } from './serviceSpeech';
import { runSundayWrapped, type WrappedResult } from './sundayWrapped';
import { count, emptyWeekReport, type WeekDraftInput, type WeekDraftReport } from './weekDraftTypes';
import { buildWrappedRequest } from './wrappedRequest';

export interface WeekDraftDependencies {
  content: PostContent;
  finalCopy: FinalCopyDependencies;
  readServiceSpeech: ReadServiceSpeech;
  designSocialPosts(request: WeekRequest): Promise<WeekReply>;
  designSocialWrapped(request: WrappedRequest): Promise<WrappedReply>;
}

export type WeekDraft =
  | {
      status: 'ok';
      /**
       * Holds main posts and leftover alternates together, told apart by their alternate flag. It
       * may be empty while wrapped is still on its way.
       */
      accepted: DraftItem[];
      /** Still on its way; it never rejects. */
      wrapped: Promise<WrappedResult> | null;
      report: WeekDraftReport;
    }
  | { status: 'failed'; code: string; report: WeekDraftReport }
  | { status: 'nothing_to_post'; report: WeekDraftReport };

/** Has a week of posts written for a service, and lets through only what the checks allow. */
export async function draftWeekPosts(
  input: WeekDraftInput,
  dependencies: WeekDraftDependencies,
): Promise<WeekDraft> {
  const gathered = await gatherWeekRequest(input, dependencies.content, dependencies.readServiceSpeech);
  if (gathered.status === 'library_unavailable') {
    // Nothing was gathered at this point, so an empty report stands in for the real one.
    return { status: 'failed', code: 'unavailable', report: emptyWeekReport() };
  }

  const { content, built, runs, report } = gathered;
  // Built before the test for sources, because a service without any post source can still be
  // worth a wrapped.
  const wrappedRequest = buildWrappedRequest(input, content, runs, report.wrapped);
  if (built.sources.size === 0 && !wrappedRequest) return { status: 'nothing_to_post', report };

  const checkFinalCopy = finalCopyFor(input.record, dependencies.finalCopy);
  const { designSocialWrapped } = dependencies;
  // Started but not awaited, so it runs alongside the request for the posts. Both use the same
  // checkFinalCopy and therefore share its caches.
  const wrapped =
    wrappedRequest &&
    runSundayWrapped(input, content, wrappedRequest, report.wrapped, { designSocialWrapped, checkFinalCopy });
  if (built.sources.size === 0 || input.onlyWrapped) return { status: 'ok', accepted: [], wrapped, report };

  // Without this the week could hold two recaps, one from the wrapped and one from the writer.
  const hasOwnRecap = wrappedRequest?.request.want.recap ?? false;
  const reply = await dependencies.designSocialPosts(
    hasOwnRecap ? withoutRecap(built.request) : built.request,
  );
  report.usage = reply.usage ?? null;
  if (!reply.success) return { status: 'failed', code: reply.code ?? 'failed', report };
  // These are the posts dropped on the cloud side. Those dropped here are counted apart, in
  // postsDropped.
  report.cloudDropped = reply.dropped.byRule;

  const items = checkPosts(reply, input, gathered, report);
  const { accepted, notes } = await finalCopyWithAlternates(items, checkFinalCopy);
  for (const [note, times] of Object.entries(notes)) count(report.quoteNotes, note, times);

  // With no accepted post the week is still ok while a wrapped is coming, unless the final check
  // itself failed. That case is reported as failed, not as a week with nothing to post.
  if (accepted.length > 0 || (wrapped && !notes.final_copy_failed)) {
    return { status: 'ok', accepted, wrapped, report };
  }
  return notes.final_copy_failed
    ? { status: 'failed', code: 'failed', report }
    : { status: 'nothing_to_post', report };
}

/** Sunday wrapped brings the recap. */
function withoutRecap(request: WeekRequest): WeekRequest {
  // One post fewer is asked for, since the wrapped fills that place, but at least one: 3 becomes
  // 2, and 1 stays 1.
  return {
    ...request,
    postsPerWeek: Math.max(1, request.postsPerWeek - 1),
    postTypes: request.postTypes.filter((type) => type !== 'recap'),
  };
}

/** Compares with what this service showed, too. */
function finalCopyFor({ aired }: ServiceRecord, dependencies: FinalCopyDependencies): FinalCopyCheck {
  const check = createFinalCopyCheck(dependencies);
  // Only an explicit false for licensed leaves a verse out. An entry where it is unknown stays in
  // and is compared.
  const airedVerses = aired.flatMap(({ ref, version, licensed }) =>
    ref && version && licensed !== false ? [{ reference: ref, translation: version.toUpperCase() }] : [],
  );
  // The input is spread last, so a caller that brings its own airedVerses overrides the list of
  // this service.
  return (input) => check({ airedVerses: () => airedVerses, ...input });
}

function checkPosts(
  reply: Extract<WeekReply, { success: true }>,
  { capacity }: WeekDraftInput,
  { content, built }: { content: Extract<GatheredWeek, { content: object }>['content']; built: BuiltRequest },
  report: WeekDraftReport,
): DraftItem[] {
  // Shared by main posts and alternates. A source is marked only when its post passes, so a
  // rejected post does not use up its source for a later spare.
  const usedSourceIds = new Set<string>();
  const checks = {
    sources: built.sources,
    overlap: content.overlap,
    usedSourceIds,
    quoteNotes: report.quoteNotes,
    capacity: { question: capacity('question'), song: capacity('song', NO_SONG_LINE) },
  };
  const check = (value: unknown): CheckedPost => {
    const checked = checkWriterPost(value, checks);
    if (checked.ok) usedSourceIds.add(checked.item.post.sourceId);
    else count(report.postsDropped, checked.reason);
    return checked;
  };

  // Main posts are checked before the spares, which gives them the first claim on each source.
  const posts = reply.posts.map(check);
  const spares = reply.alternates
    .map(check)
    .flatMap((spare) => (spare.ok ? { ...spare.item, alternate: true } : []));
  return withSpareQuotes(posts, spares, () => count(report.quoteNotes, 'quote_replaced'));
}

/** A quote that repeats a song or a verse gives way to the first spare one. */
function withSpareQuotes(
  posts: readonly CheckedPost[],
  spares: DraftItem[],
  onReplace: () => void,
): DraftItem[] {
  // A copy, because splice below takes spares out and the caller's array must stay as it is.
  const left = [...spares];
  const main = posts.flatMap((post) => {
    if (post.ok) return post.item;

    // Posts dropped for another reason, or built on something other than a quote, are not
    // replaced.
    const isOverlap = post.reason === 'verse_overlap' || post.reason === 'lyric_overlap';
    const at =
      post.source?.type === 'quote' && isOverlap
        ? left.findIndex(({ source }) => source.type === 'quote')
        : -1;
    const [spare] = at < 0 ? [] : left.splice(at, 1);
    if (!spare) return [];
    // Runs only when a spare was really found, so the count equals the replacements made.
    onReplace();
    return { ...spare, alternate: false };
  });
  // Unused spares follow the main posts and keep alternate: true. With a good song post, an
  // overlapping quote and the spares song, quote A, quote B, the result is song post, quote A,
  // spare song, quote B.
  return [...main, ...left];
}
