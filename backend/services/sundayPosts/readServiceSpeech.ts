/*
 * Reads the transcripts of a time window and gives back what was spoken, without what was sung,
 * shown or heard as a verse. The chunks are compared with an index of lyrics, and the ids that
 * pass then tell `buildSpokenRuns` where the speech has gaps. Nothing is kept between calls, and
 * the songs are read anew each time.
 */
import { readEverySong } from '@backend/services/library/readEverySong';
import { readTranscriptWindow } from '@backend/services/sessionTranscripts/readTranscriptWindow';
import { createLogger } from '@backend/utils/logger';
import type { ServiceSpeech, ServiceSpeechRequest } from '@shared/bridge/sundayPosts';
import { buildOverlapIndex } from '@shared/sundayPosts/wordOverlap';
import { errorFields } from '@shared/utils/errorName';
import { cutSungChunks, indexSpeech, libraryWordsForCheck, verseDetectionSpans } from './lyricCut';
import { buildSpokenRuns } from './spokenRuns';

export interface SpeechSources {
  transcriptsDir: string;
  libraryPath: string;
}

const log = createLogger('ServiceSpeech');

/** Without the library's songs nothing tells singing from speaking, and then no speech is given at all. */
export async function readServiceSpeech(
  { fromMs, toMs, screenSpans, pastService = false, extraLyricRunKeys = [] }: ServiceSpeechRequest,
  { transcriptsDir, libraryPath }: SpeechSources,
): Promise<ServiceSpeech> {
  const { chunks, verseDetections, sessions } = await readTranscriptWindow({
    dir: transcriptsDir,
    fromMs,
    toMs,
  });

  const songWords = readSongWords(libraryPath);
  // Only null stops here. A library without songs gives an empty list, which is truthy, and the
  // reading goes on. All chunks count as cut.
  if (!songWords) return { runs: [], cutChunks: chunks.length, lyricCheck: 'unavailable' };

  // The spans of screen and verses are known beforehand; the index finds the rest. It also takes
  // in the speech itself, so that a chorus which no song holds can show by its repetition.
  const { kept, lyricCutChunks } = cutSungChunks({
    chunks,
    baseSpans: [...screenSpans, ...verseDetectionSpans(verseDetections)],
    index: buildOverlapIndex(songWords, extraLyricRunKeys, indexSpeech(chunks)),
    windowFromMs: fromMs,
    windowToMs: toMs,
    pastService,
  });
  // All chunks go in, not only the kept ones: a cut chunk ends a run, and its last character tells
  // whether the next one starts clean.
  const speech = buildSpokenRuns(chunks, sessions, new Set(kept.map(({ id }) => id)), fromMs);
  log.info('Service speech read', { chunks: chunks.length, cutChunks: speech.cutChunks, lyricCutChunks });
  return speech;
}

function readSongWords(libraryPath: string): string[] | null {
  try {
    return libraryWordsForCheck(readEverySong(libraryPath));
  } catch (error) {
    log.warn('The song library could not be read for the lyric check', errorFields(error));
    return null;
  }
}
