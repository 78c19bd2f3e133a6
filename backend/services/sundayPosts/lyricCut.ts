import type { FullRead } from '@backend/db/libraryDb/libraryRecords';
import type {
  TranscriptChunk,
  VerseDetection,
} from '@backend/services/sessionTranscripts/parseSessionTranscript';
import { allLibraryWords } from '@shared/sundayPosts/songWords';
import {
  type KeyedOverlapIndex,
  OVERLAP_RUN_WORDS,
  OverlapIndex,
  overlapRunKeys,
  overlapsIndex,
  overlapWordForms,
} from '@shared/sundayPosts/wordOverlap';
import { cutSongSpans, type SpokenSpan } from './cutSongSpans';

/** A run of words in as many chunks, within ten minutes, is taken for a chorus that the library lacks. */
const LYRIC_REPEAT_MIN_CHUNKS = 3;
const LYRIC_REPEAT_WINDOW_MS = 600_000;
/** Sung chunks no further apart are one song. */
const LYRIC_JOIN_GAP_MS = 180_000;
const LYRIC_SPAN_PAD_MS = 60_000;
/** Where nothing says what aired, only as long a stretch without singing is taken for speech. */
const PAST_CLEAN_STRETCH_MIN_MS = 300_000;
/** A run of words can be spread over neighbouring chunks, unless there is a longer pause between them. */
const STRADDLE_MAX_GAP_MS = 10_000;
const STRADDLE_MAX_CHUNKS = 4;

interface Stretch {
  startMs: number;
  endMs: number;
}

interface CutInput {
  chunks: readonly TranscriptChunk[];
  /** When songs and verses were on screen, or verses were heard. */
  baseSpans: readonly SpokenSpan[];
  index: KeyedOverlapIndex;
  windowFromMs: number;
  windowToMs: number;
  /** Nothing was recorded of what aired. */
  pastService: boolean;
}

/** The texts to check speech against, or null when there are songs and none can be read. */
export function libraryWordsForCheck({ records, rowCount }: Pick<FullRead<unknown>, 'records' | 'rowCount'>) {
  const words = allLibraryWords(records);
  return words.length === 0 && rowCount > 0 ? null : words;
}

export function verseDetectionSpans(detections: readonly VerseDetection[]): SpokenSpan[] {
  return detections.map(({ detectedAt }) => ({ startMs: detectedAt, endMs: detectedAt, kind: 'verse' }));
}

/** Leaves only speech: singing outlasts its slides, and some songs are sung without any. */
export function cutSungChunks({ chunks, baseSpans, index, windowFromMs, windowToMs, pastService }: CutInput) {
  const offScreen = cutSongSpans(chunks, baseSpans).kept;
  const stretches = joinSungStretches(findSungChunks(chunks, index));
  const padded = stretches.map(({ startMs, endMs }) => ({
    startMs: startMs - LYRIC_SPAN_PAD_MS,
    endMs: endMs + LYRIC_SPAN_PAD_MS,
  }));

  let { kept } = cutSongSpans(offScreen, padded);
  if (pastService) {
    const clean = cleanStretches(stretches, windowFromMs, windowToMs);
    kept = kept.filter((chunk) =>
      clean.some(({ startMs, endMs }) => chunk.startMs >= startMs && chunk.endMs <= endMs),
    );
  }
  return { kept, lyricCutChunks: offScreen.length - kept.length };
}

/** Looks at chunks that were cut already, too: they still mark where there was singing. */
function findSungChunks(chunks: readonly TranscriptChunk[], index: KeyedOverlapIndex): TranscriptChunk[] {
  const sung = new Set([...findQuotingChunks(chunks, index), ...findRepeatedChunks(chunks)]);
  return chunks.filter((_chunk, position) => sung.has(position));
}

/** Everything that is looked for in the songs. */
export function indexSpeech(chunks: readonly TranscriptChunk[]): OverlapIndex {
  const index = new OverlapIndex();
  for (const first of chunks.keys()) {
    for (const last of joinEnds(chunks, first)) index.add(textOf(chunks, first, last));
  }
  return index;
}

const textOf = (chunks: readonly TranscriptChunk[], first: number, last: number) =>
  chunks
    .slice(first, last + 1)
    .map(({ text }) => text)
    .join(' ');

/** How far a run of words can reach from a chunk: over a pause, and over whole chunks only when they are very short. */
function* joinEnds(chunks: readonly TranscriptChunk[], first: number): Generator<number> {
  yield first;
  let wordsBetween = 0;
  for (let last = first + 1; last < first + STRADDLE_MAX_CHUNKS && last < chunks.length; last++) {
    if (!isContinued(chunks[last - 1], chunks[last]) || wordsBetween > OVERLAP_RUN_WORDS - 2) return;
    yield last;
    wordsBetween += fewestWordsIn(chunks[last]?.text ?? '');
  }
}

const fewestWordsIn = (text: string) => Math.min(...overlapWordForms(text).map(({ length }) => length));

/** The chunks that hold a known run of words, by themselves or with their neighbours. */
function findQuotingChunks(chunks: readonly TranscriptChunk[], index: KeyedOverlapIndex): Set<number> {
  const answers = new Map<string, boolean>();
  const quotes = (first: number, last: number) => {
    const join = `${first}-${last}`;
    const answer = answers.get(join) ?? overlapsIndex(textOf(chunks, first, last), index);
    answers.set(join, answer);
    return answer;
  };

  const found = new Set<number>();
  for (const first of chunks.keys()) {
    for (const last of joinEnds(chunks, first)) {
      // Every chunk of a join must be needed for the match; a chunk that matches alone marks only itself.
      const isNeeded = last === first || !(quotes(first, last - 1) || quotes(first + 1, last));
      if (isNeeded && quotes(first, last)) for (let at = first; at <= last; at++) found.add(at);
    }
  }
  return found;
}

function isContinued(chunk?: TranscriptChunk, next?: TranscriptChunk): boolean {
  return (
    chunk !== undefined &&
    chunk.sessionId === next?.sessionId &&
    next.startMs - chunk.endMs <= STRADDLE_MAX_GAP_MS
  );
}

function findRepeatedChunks(chunks: readonly TranscriptChunk[]): Set<number> {
  const positionsOfRun = new Map<string, number[]>();
  for (const [position, { text }] of chunks.entries()) {
    for (const key of overlapRunKeys(text)) {
      const positions = positionsOfRun.get(key);
      if (positions) positions.push(position);
      else positionsOfRun.set(key, [position]);
    }
  }

  const endOf = (position = 0) => chunks[position]?.endMs ?? 0;
  const found = new Set<number>();
  for (const positions of positionsOfRun.values()) {
    for (let at = 0; at + LYRIC_REPEAT_MIN_CHUNKS <= positions.length; at++) {
      const repeats = positions.slice(at, at + LYRIC_REPEAT_MIN_CHUNKS);
      if (endOf(repeats.at(-1)) - endOf(repeats[0]) > LYRIC_REPEAT_WINDOW_MS) continue;
      for (const position of repeats) found.add(position);
    }
  }
  return found;
}

function joinSungStretches(sungChunks: readonly TranscriptChunk[]): Stretch[] {
  const stretches: Stretch[] = [];
  for (const { startMs, endMs } of sungChunks) {
    const current = stretches.at(-1);
    if (current && startMs - current.endMs <= LYRIC_JOIN_GAP_MS)
      current.endMs = Math.max(current.endMs, endMs);
    else stretches.push({ startMs, endMs });
  }
  return stretches;
}

/** The gaps between the songs that are long enough to hold a sermon. */
function cleanStretches(sung: readonly Stretch[], fromMs: number, toMs: number): Stretch[] {
  const clean: Stretch[] = [];
  let cursor = fromMs;
  for (const { startMs, endMs } of [...sung, { startMs: toMs, endMs: toMs }]) {
    if (startMs - cursor >= PAST_CLEAN_STRETCH_MIN_MS) clean.push({ startMs: cursor, endMs: startMs });
    cursor = Math.max(cursor, endMs);
  }
  return clean;
}
