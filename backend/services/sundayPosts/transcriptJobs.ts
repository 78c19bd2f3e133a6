import { readTranscriptWindow } from '@backend/services/sessionTranscripts/readTranscriptWindow';
import { readServiceSpeech } from './readServiceSpeech';
import { summarizeSessions } from './sessionSummaries';

/**
 * What is done with transcripts apart from the main process, which drives the screens: a long service has tens of
 * megabytes of them, and is compared with the words of every song.
 */
export const transcriptJobs = {
  readServiceSpeech,
  summarizeSessions,
  readVerseDetections: async (dir: string, fromMs: number, toMs: number) =>
    (await readTranscriptWindow({ dir, fromMs, toMs })).verseDetections,
};

export type TranscriptJobs = typeof transcriptJobs;
