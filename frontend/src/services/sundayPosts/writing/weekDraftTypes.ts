import type { ServiceSpeechRequest } from '@shared/bridge/sundayPosts';
import type { ServiceRecord } from '@shared/serviceRecord/serviceRecord';
import type { TimelineV3 } from '@shared/timeline/timeline';
import type { PostType } from '@/utils/sundayPosts/picture/postPicture';
import type { SundayPostsOptions } from '@/utils/sundayPosts/records/postOptions';
import type { PostSource } from '@/utils/sundayPosts/writing/postSource';

/** How often something happened, by its reason. No text is ever counted by itself. */
export type Counts = Record<string, number>;

export function count(counts: Counts, reason: string, by = 1): void {
  counts[reason] = (counts[reason] ?? 0) + by;
}

/** What is known of a service that was held before posts were switched on. */
export interface PastServiceDraft {
  timeline: Pick<TimelineV3, 'groups' | 'slides'> | null;
  screenSpans: ServiceSpeechRequest['screenSpans'];
  extraLyricRunKeys: string[];
  vouchedRefs: ReadonlySet<string>;
  hasSpeech: boolean;
}

/** What Sunday wrapped is asked for. */
export interface WrappedPlan {
  want: { stories: boolean; recap: boolean };
  maxFrames?: number;
}

export interface WeekDraftInput {
  record: ServiceRecord;
  past: PastServiceDraft | null;
  options: Pick<SundayPostsOptions, 'writingStyle' | 'postsPerWeek' | 'more'>;
  churchName: string | null;
  /** Of the service, as in "Sunday". */
  weekday: string;
  /** The most characters on a picture of the type, with this line under its words. */
  capacity(type: PostType, reference?: string): number;
  storyCapacity(type: PostType): number;
  /** Whether all of a verse can be read on a story. It can't be shortened, so it is measured as it will be set. */
  fitsStory(verse: PostSource): boolean;
  /** Of earlier pictures, newest first. */
  recentSongLines: readonly string[];
  wrapped: WrappedPlan | null;
  /** The other posts are made already. */
  onlyWrapped?: boolean;
}

export interface WrappedReport {
  status: 'not_asked' | 'not_sent' | 'ok' | 'failed' | 'nothing_to_post';
  code?: string;
  sentencesSent: number;
  dropped: Counts;
  stories: number;
  recap: boolean;
  usage: unknown;
}

/** How a week of posts came about, in counts and codes. */
export interface WeekDraftReport {
  cutChunks: number;
  speechUnavailable: boolean;
  candidatesSent: number;
  candidatesDropped: Counts;
  tooLongForPicture: number;
  skipped: Counts;
  usage: unknown;
  /** By the writer itself. */
  cloudDropped: Counts;
  /** By us. */
  postsDropped: Counts;
  quoteNotes: Counts;
  wrapped: WrappedReport;
}

export function emptyWeekReport(): WeekDraftReport {
  return {
    cutChunks: 0,
    speechUnavailable: false,
    candidatesSent: 0,
    candidatesDropped: {},
    tooLongForPicture: 0,
    skipped: {},
    usage: null,
    cloudDropped: {},
    postsDropped: {},
    quoteNotes: {},
    wrapped: { status: 'not_asked', sentencesSent: 0, dropped: {}, stories: 0, recap: false, usage: null },
  };
}
