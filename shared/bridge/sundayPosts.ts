import {
  type RewriteReply,
  rewriteRequestSchema,
  type WeekReply,
  type WrappedReply,
  weekRequestSchema,
  wrappedRequestSchema,
} from '@cloud/postWriter';
import type { ChecklistEntry } from '@cloud/sync/timeline';
import { z } from 'zod';
import {
  MAX_EXTRA_LYRIC_RUN_KEYS,
  MAX_SCREEN_SPANS,
  MAX_SPEECH_WINDOW_MS,
  SPOKEN_SPAN_KINDS,
} from '../sundayPosts/limits';
import type { GroupV3 } from '../timeline/group';
import type { SlideV3 } from '../timeline/slide';
import { type Failure, invoke, type Success } from './contract';

const timeWindow = { fromMs: z.number(), toMs: z.number() };

const isWindow = ({ fromMs, toMs }: { fromMs: number; toMs: number }) =>
  toMs >= fromMs && toMs - fromMs <= MAX_SPEECH_WINDOW_MS;

const speechRequest = z
  .object({
    ...timeWindow,
    /** When songs and verses were on screen. */
    screenSpans: z
      .array(
        z
          .object({ startMs: z.number(), endMs: z.number(), kind: z.enum(SPOKEN_SPAN_KINDS).optional() })
          .refine(({ startMs, endMs }) => startMs <= endMs),
      )
      .max(MAX_SCREEN_SPANS),
    /** No record was kept of what aired. */
    pastService: z.boolean().optional(),
    /** Hashed words to take for sung, besides those of the library's songs. */
    extraLyricRunKeys: z
      .array(z.string().regex(/^[0-9a-f]{16}$/))
      .max(MAX_EXTRA_LYRIC_RUN_KEYS)
      .optional(),
  })
  .refine(isWindow);

const verseDetectionsRequest = z.object(timeWindow).refine(isWindow);

export type ServiceSpeechRequest = z.infer<typeof speechRequest>;

/** A failure whose `code` the page acts on. */
type CodedFailure = Failure & { code?: string };

/** Speech without a gap in it. */
export interface SpokenRun {
  /** False when it may begin in the middle of a sentence. */
  startsClean: boolean;
  chunks: { text: string; confidence: number; atMs: number }[];
}

export interface ServiceSpeech {
  runs: SpokenRun[];
  /** How many stretches of the speech were sung or read aloud, and left out. */
  cutChunks: number;
  /** Sung words could not be told from spoken ones, so there are no runs. */
  lyricCheck?: 'unavailable';
}

/** An earlier listening session, without its words. */
export interface PastSession {
  sessionId: string;
  startedAtMs: number;
  endedAtMs: number | null;
  lastEventMs: number;
  finalChunks: number;
  verseDetections: number;
}

export interface LoggedVerse {
  reference: string;
  detectedAt: number;
  checkRunKeys: string[];
}

/** A service that the church's cloud keeps. Its title stays out, since that can be a lyric. */
export interface LibraryTimelineRow {
  timelineId: string;
  serviceDate: string;
  itemCount: number;
  slideCount: number;
}

/** What is known of the services that were held before this computer kept records of them. */
export interface PastServiceSources {
  sessions: PastSession[];
  timelines: LibraryTimelineRow[];
  /** The list of the cloud's services could not be read, which is not the same as there being none. */
  timelinesUnavailable?: true;
}

export interface PastTimeline {
  timelineOrder: readonly string[];
  groups: [string, GroupV3][];
  slides: [string, SlideV3][];
  /** How far the service came, item by item. */
  checklist: ChecklistEntry[];
}

export type PastTimelineFailure = 'not_found' | 'offline' | 'unreadable' | 'not_allowed';

/** It becomes part of an address, and so must not be a step in one. */
const timelineId = z.string().regex(/^(?!\.+$)[\w.-]{1,128}$/);

export const sundayPostsChannels = {
  /** What was spoken in a service, without what was sung or read aloud. */
  readServiceSpeech: invoke('ai:service-speech', speechRequest).returns<
    Success<ServiceSpeech> | CodedFailure
  >(),
  readPastServiceSources: invoke('ai:past-service-sources').returns<
    Success<PastServiceSources> | CodedFailure
  >(),
  /** One of the cloud's services, whole and checked. */
  readPastTimeline: invoke('ai:past-timeline', timelineId).returns<Success<PastTimeline> | CodedFailure>(),
  /** The verses that were heard in a service. */
  readPastVerseDetections: invoke('ai:past-verse-detections', verseDetectionsRequest).returns<
    Success<{ verses: LoggedVerse[] }> | CodedFailure
  >(),
  /** A week of posts for one service. */
  designSocialPosts: invoke('ai:design-social-posts', weekRequestSchema).returns<WeekReply | Failure>(),
  /** New wordings of one post. */
  rewriteSocialPost: invoke('ai:rewrite-social-post', rewriteRequestSchema).returns<RewriteReply | Failure>(),
  /** Stories and a recap for the days after a service. */
  designSocialWrapped: invoke('ai:design-social-wrapped', wrappedRequestSchema).returns<
    WrappedReply | Failure
  >(),
};
