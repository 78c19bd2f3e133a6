import { randomUUID } from 'node:crypto';
import type { ChecklistEntry } from '@cloud/sync/timeline';
import { deriveTimelineTitle } from '@shared/sync/timeline/serviceDate';
import { localServiceDate } from '@shared/utils/localServiceDate';
import type { CanonicalTimeline } from './canonicalizeTimeline';

/**
 * A service that waits to go up. It holds the whole body, so that a repeated push sends the same bytes under the same
 * hash, whatever has been edited since.
 */
export interface TimelinePushOp extends CanonicalTimeline {
  pushId: string;
  serviceDate: string;
  title: string;
  checklist: ChecklistEntry[];
}

/** A push is the whole service, so only the newest one matters and takes the place of an older one. */
export const TIMELINE_PUSH_COALESCE_KEY = 'timeline-push';

export const TIMELINE_OUTBOX_OPTIONS = {
  tableName: 'timeline_outbox',
  dedupColumn: 'op_id',
  cap: 200,
  pruneAgeMs: 7 * 24 * 60 * 60_000,
  coalescing: true,
};

export function createPushOp(
  timeline: CanonicalTimeline,
  checklist: ChecklistEntry[],
  savedAt: Date,
): TimelinePushOp {
  return {
    ...timeline,
    pushId: randomUUID(),
    serviceDate: localServiceDate(savedAt),
    title: deriveTimelineTitle(savedAt),
    checklist,
  };
}
