import { z } from 'zod';
import type { LibraryOpenOutcome, OpenOutcome } from '../databases/openOutcome';
import type { GroupV3 } from '../timeline/group';
import type { SlideV3 } from '../timeline/slide';
import type { SerializedTimeline } from '../timeline/timeline';
import { invoke, recordOf } from './contract';

export const DATABASE_UNAVAILABLE = 'database-unavailable';

export interface TimelineFailure {
  success: false;
  error: string;
  /** The file could not be opened. Nothing on disk was changed, and the next call tries again. */
  reason?: typeof DATABASE_UNAVAILABLE;
}

export type TimelineReply<Data = unknown> = ({ success: true } & Data) | TimelineFailure;

export interface SavedTimeline extends SerializedTimeline {
  /** Top-level entries: a group counts once. */
  itemCount: number;
  /** ISO 8601; absent when the file records no save. */
  savedAt?: string;
}

/** The open outcomes are repeated in every reply until `acknowledgeOpenOutcome` is called. */
export type LoadTimelineReply = TimelineReply<SavedTimeline & { openOutcome: OpenOutcome }> & {
  libraryOpenOutcomes?: LibraryOpenOutcome[];
};

export type CheckpointReply = TimelineReply<{ skipped?: true }> & { elapsedMs?: number };

export interface CrashStatus {
  crashed: boolean;
  previousVersion?: string;
  checkpointExists: boolean;
}

const serializedTimeline = z.object({
  timelineOrder: z.array(z.string()),
  slidesV3: z.array(z.tuple([z.string(), recordOf<SlideV3>()])),
  groupsV3: z.array(z.tuple([z.string(), recordOf<GroupV3>()])),
});

export const timelineChannels = {
  saveTimeline: invoke('timeline:save-v3', serializedTimeline).returns<
    TimelineReply<{ elapsedMs: number }>
  >(),
  loadTimeline: invoke('timeline:load-v3').returns<LoadTimelineReply>(),
  hasData: invoke('timeline:has-data').returns<TimelineReply<{ hasData: boolean }>>(),
  checkpoint: invoke('timeline:checkpoint').returns<CheckpointReply>(),
  restoreCheckpoint: invoke('timeline:restore-checkpoint').returns<TimelineReply<SavedTimeline>>(),
  acknowledgeOpenOutcome: invoke('timeline:ack-open-outcome').returns<TimelineReply>(),
  getCrashStatus: invoke('timeline:get-crash-status').returns<TimelineReply<CrashStatus>>(),
  markCrashHandled: invoke('timeline:mark-crash-handled').returns<{ success: boolean }>(),
};
