/*
 * Turns the record of a service into the request for the post writer, along with a map from the
 * ids in that request to the words and reference of each picture. Control runs one way: library
 * check, speech, content gathered with the help of that speech, quotes checked against the overlap
 * sources that come with the content, and last the request. One length check decides for every
 * kind of source, and it alone fills the map, so an id that is sent can be looked up there
 * afterwards.
 */
import {
  SOCIAL_POST_REQUEST_LIMITS as LIMITS,
  SOCIAL_POST_SCHEMA_VERSION,
  SOCIAL_SERMON_TITLE_SOURCE_ID,
  SOCIAL_SONG_LINE_REQUEST_LIMITS,
  type WeekRequest,
} from '@cloud/postWriter';
import type { SpokenRun } from '@shared/bridge/sundayPosts';
import type { QuoteLine } from '@/utils/sundayPosts/records/postOptions';
import { NO_SONG_LINE, type PostSource, sermonLineOf } from '@/utils/sundayPosts/writing/postSource';
import { type GatheredContent, gatherPostSources } from './gatherPostSources';
import type { PostContent } from './postContent';
import { quoteCandidatesOf } from './quoteCandidates';
import { hearService, type ReadServiceSpeech } from './serviceSpeech';
import { emptyWeekReport, type WeekDraftInput, type WeekDraftReport } from './weekDraftTypes';

export interface BuiltRequest {
  request: WeekRequest;
  /** What each post's picture says, by the id that the writer chooses it by. */
  sources: ReadonlyMap<string, PostSource>;
  /**
   * Sources of any type, the sermon title included, with more characters than their picture holds.
   * They are in neither the map nor the request.
   */
  tooLongForPicture: number;
  /**
   * All the candidates when the content allows no quotes, otherwise zero.
   */
  quotesHeldBack: number;
}

export type GatheredWeek =
  | { status: 'library_unavailable' }
  | {
      status: 'gathered';
      content: GatheredContent;
      built: BuiltRequest;
      runs: readonly SpokenRun[];
      report: WeekDraftReport;
    };

/** Gathers what the posts of a week may be made of, and asks nothing of the writer yet. */
export async function gatherWeekRequest(
  input: WeekDraftInput,
  live: PostContent,
  readServiceSpeech: ReadServiceSpeech,
  /** Off when earlier services are only listed. */
  { lookUpVerses = true }: { lookUpVerses?: boolean } = {},
): Promise<GatheredWeek> {
  // Comes before the speech and the content are read, so an unreadable library costs no further
  // work and yields no half-filled week.
  if (!(await live.libraryReady())) return { status: 'library_unavailable' };

  const { record, past } = input;
  const speech = await hearService(record, past, readServiceSpeech);
  // An earlier service brings its own timeline, which takes the place of the live one; everything
  // else is still read through the live functions.
  const content = await gatherPostSources(
    record,
    { ...live, timeline: past?.timeline ?? live.timeline },
    { vouchedRefs: past?.vouchedRefs, lookUpVerses, speech: speech.runs },
  );

  const report = emptyWeekReport();
  // Writes the reasons for dropped sentences straight into the report's counts, which the spread
  // below then carries into the result.
  const candidates = quoteCandidatesOf(speech.runs, content.overlap, report.candidatesDropped);
  const built = buildRequest(input, content, candidates);

  return {
    status: 'gathered',
    content,
    built,
    runs: speech.runs,
    report: {
      ...report,
      cutChunks: speech.cutChunks,
      speechUnavailable: speech.isUnavailable,
      candidatesSent: built.request.quoteCandidates.length,
      tooLongForPicture: built.tooLongForPicture,
      skipped: { ...content.skipped },
    },
  };
}

/** The line that ends a quote. A church without a name has the sermon's. */
export function quoteCreditLine(
  quoteLine: QuoteLine,
  churchName: string | null,
  weekday: string,
): { line: string; isChurchName: boolean } {
  if (quoteLine.kind === 'custom') return { line: quoteLine.text, isChurchName: false };
  // An empty name counts as no name here, so the credit falls back to the sermon line and is not
  // marked as the church's.
  return quoteLine.kind === 'church' && churchName
    ? { line: churchName, isChurchName: true }
    : { line: sermonLineOf(weekday), isChurchName: false };
}

/** The church's name as it is sent. */
export function sentChurchName(churchName: string | null): string | undefined {
  // Cuts by code points and not by UTF-16 units, so an emoji at the limit is not split in half. A
  // missing or blank name ends as undefined, which keeps the field out of the request.
  return [...(churchName?.trim() ?? '')].slice(0, LIMITS.nameChars).join('') || undefined;
}

function buildRequest(
  input: WeekDraftInput,
  content: GatheredContent,
  candidates: WeekRequest['quoteCandidates'],
): BuiltRequest {
  const { options, weekday, capacity, recentSongLines } = input;
  const sources = new Map<string, PostSource>();
  let tooLongForPicture = 0;

  /** Keeps a source if its words fit on a picture. */
  const offer = (id: string, source: PostSource): boolean => {
    // Length is counted in code points. The room depends on the reference too, so the same words
    // can fit with one credit line and not with another.
    const fits = [...source.words].length <= capacity(source.type, source.reference);
    if (fits) sources.set(id, source);
    else tooLongForPicture += 1;
    return fits;
  };

  const credit = quoteCreditLine(options.more.quoteLine, input.churchName, weekday);
  // The church flag is left out altogether when the line is not the church's name; it is never
  // sent along as false.
  const creditLine = {
    reference: credit.line,
    ...(credit.isChurchName && { referenceIsChurchLine: true as const }),
  };
  const { sermonTitle } = content;

  // Held back before the length check, so these quotes do not count as too long as well.
  const quotes = content.quotesAllowed ? candidates : [];
  const quoteCandidates = quotes.filter(({ id, text, lowConfidence }) =>
    offer(id, { type: 'quote', words: text, ...creditLine, ...(lowConfidence && { lowConfidence }) }),
  );
  // Numbered before the filter, so ids may have gaps: if the second of three songs is too long, s1
  // and s3 are sent. Slide points and verses are numbered the same way.
  const songs = content.songs
    .map(({ title }, index) => ({ id: `s${index + 1}`, title }))
    .filter(({ id, title }) => offer(id, { type: 'song', words: title, reference: NO_SONG_LINE }));
  // Has to come before the verses, which look up their point in what is left of this list.
  const slidePoints = content.slidePoints
    .map((text, index) => ({ id: `p${index + 1}`, text }))
    .filter(({ id, text }) =>
      offer(id, {
        type: 'takeaway',
        words: text,
        ...(sermonTitle ? { reference: sermonTitle } : creditLine),
      }),
    );
  const verses = content.verses.flatMap(({ reference, translation, text }, index) => {
    const id = `v${index + 1}`;
    const words = { type: 'verse' as const, words: text, reference: `${reference} (${translation})` };
    if (!offer(id, words)) return [];

    const point = content.versePoints.get(reference);
    // A verse names its point only if that point was itself kept. When the point was too long, or
    // the verse has none, the verse is sent without the link.
    const pointId = slidePoints.find((sent) => sent.text === point)?.id;
    return [{ id, reference, ...(pointId && { pointId }) }];
  });
  // Without a title nothing is offered or counted. A title that is too long is counted and left
  // out of the request, though the takeaways above still carry it as their reference.
  const hasRecap =
    sermonTitle !== null &&
    offer(SOCIAL_SERMON_TITLE_SOURCE_ID, {
      type: 'recap',
      words: sermonTitle,
      reference: sermonLineOf(weekday),
    });

  const churchName = sentChurchName(input.churchName);
  // Recent song lines are sent only when at least one song is.
  const songLines = songs.length > 0 ? sentSongLines(recentSongLines) : [];
  const { enabled, own } = options.more.hashtags;

  return {
    sources,
    tooLongForPicture,
    quotesHeldBack: candidates.length - quotes.length,
    request: {
      schemaVersion: SOCIAL_POST_SCHEMA_VERSION,
      writingStyle: options.writingStyle,
      postsPerWeek: options.postsPerWeek,
      guestSpeaker: false,
      ...(churchName && { churchName }),
      ...(hasRecap && { sermonTitle }),
      quoteCandidates,
      verses,
      songs,
      slidePoints,
      postTypes: options.more.postTypes,
      hashtags: enabled ? { enabled, own } : { enabled: false },
      ...(songLines.length > 0 && { recentSongLines: songLines }),
    },
  };
}

/**
 * A line that is too long or holds a line break is dropped whole, not shortened. The limit on
 * their number is applied last, so rejected lines take up no places.
 */
function sentSongLines(lines: readonly string[]): string[] {
  const { recentSongLines, recentSongLineChars } = SOCIAL_SONG_LINE_REQUEST_LIMITS;
  return lines
    .map((line) => line.trim())
    .filter((line) => line && line.length <= recentSongLineChars && !/[\r\n]/.test(line))
    .slice(0, recentSongLines);
}
