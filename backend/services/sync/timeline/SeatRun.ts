import type { OutboxQueue } from '@backend/services/outbox/OutboxQueue';
import type { ChecklistEntry, TimelineEntry } from '@cloud/sync/timeline';
import type { TimelineChangedPayload } from '@shared/bridge/sync';
import type { TimelineV3 } from '@shared/timeline/timeline';
import type { TimelineSyncStateDb } from '../ledger/TimelineSyncStateDb';
import type { SyncTransport } from '../transport/SyncTransport';
import type { TimelinePushOp } from './pushOp';

/** One stretch of work for one seat, from a start of the engine to its next stop. */
export interface SeatRun {
  readonly teamId: string;
  readonly seatId: string;
  /** Fails every call that is answered after the run has ended, so that a late answer writes nothing. */
  readonly transport: SyncTransport;
  readonly state: TimelineSyncStateDb;
  readonly outbox: OutboxQueue<TimelinePushOp>;
  /** As it stands on disk. */
  readLocalTimeline(): TimelineV3;
  readLocalChecklist(): ChecklistEntry[];
  /** This computer's live claim of the seat. It may lapse at any time, so it is read for each request. */
  getConnectionId(): string;
  replacePageTimeline(timeline: TimelineChangedPayload): void;
  /** Another computer has had the seat since, and may have left it again. */
  tellClaimLost(): void;
  /** Of the checklist that the cloud is taken to hold. */
  pushedChecklist: string;
  /** The copy that the page was given and has not confirmed yet. */
  awaited: ArrivedTimeline | null;
}

interface ArrivedTimeline {
  service: TimelineV3;
  entry: TimelineEntry;
  seatRevision: number;
  checklist: readonly ChecklistEntry[];
}
