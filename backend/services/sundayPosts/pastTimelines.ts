/*
 * Lists the past services from the rows that the mirror holds, and reads a single one through the
 * transport. A read goes through the scope, the pull, the identity, the deletion mark and the
 * opening of the body, and the first step that fails decides the code. Errors of the transport are
 * translated by `failureOf`; content that fails its checks goes through `unreadable`, which also
 * logs it. The list throws when it has no mirror, while a read returns these failures as codes.
 */
import type { TimelineSyncStateDb } from '@backend/services/sync/ledger/TimelineSyncStateDb';
import { openPulledTimeline } from '@backend/services/sync/timeline/pullTimeline';
import type { SyncTransport } from '@backend/services/sync/transport/SyncTransport';
import type { SyncError } from '@backend/services/sync/transport/syncError';
import { createLogger } from '@backend/utils/logger';
import { TIMELINE_MAX_CHECKLIST_ENTRIES } from '@cloud/sync/limits';
import type { LibraryTimelineRow, PastTimeline, PastTimelineFailure } from '@shared/bridge/sundayPosts';

const log = createLogger('PastServiceSources');

/** The services that the cloud keeps for this seat, the newest first. Throws when their list cannot be read. */
export function listPastLibraryTimelines(
  mirror: Pick<TimelineSyncStateDb, 'listLive'> | undefined,
): LibraryTimelineRow[] {
  if (!mirror) throw new Error('The list of the services in the cloud is not open');

  // Filtering and mapping keep the order of `listLive`, which alone makes the newest come first.
  // The date has to have the full shape: '2026-03-01' stays, '2026-1-5' is dropped.
  return mirror
    .listLive()
    .filter(({ deletedAt, serviceDate }) => deletedAt === null && /^\d{4}-\d{2}-\d{2}$/.test(serviceDate))
    .map(({ timelineId, serviceDate, itemCount, slideCount }) => ({
      timelineId,
      serviceDate,
      itemCount,
      slideCount,
    }));
}

/**
 * The scope is a function, so each read asks for the team and seat of that moment.
 */
interface PastTimelineSources {
  getScope(): { teamId: string; seatId: string };
  pullTimeline: SyncTransport['pullTimeline'];
}

/** Gives a service of the cloud whole, or nothing of it: one that fails a check could put a lyric on a picture. */
export async function readPastTimeline(
  { getScope, pullTimeline }: PastTimelineSources,
  timelineId: string,
): Promise<{ ok: true; timeline: PastTimeline } | { ok: false; code: PastTimelineFailure }> {
  // Both ids are taken in one call, before anything is awaited, so they belong together. If either
  // is empty, no request is made.
  const { teamId, seatId } = getScope();
  if (!teamId || !seatId) return { ok: false, code: 'not_allowed' };

  const answer = await pullTimeline({ teamId, seatId, timelineId });
  if (!answer.ok) return { ok: false, code: failureOf(answer.error) };

  const { data } = answer;
  // The identity comes before the deletion mark. Otherwise the deletion of another timeline would
  // be told as the deletion of this one.
  if (data.timelineId !== timelineId) return unreadable('DIFFERENT_TIMELINE', data.byteSize);
  if (data.deletedAt !== null) return { ok: false, code: 'not_found' };

  const opened = openPulledTimeline(data);
  if (!opened.ok) return unreadable(opened.code, data.byteSize);

  const { timelineOrder, groups, slides } = opened.timeline;
  // The checklist comes from the pulled record, not from the opened body. A missing one becomes an
  // empty list, and a longer one keeps its first entries up to the limit.
  const checklist = (data.checklist ?? []).slice(0, TIMELINE_MAX_CHECKLIST_ENTRIES);
  return { ok: true, timeline: { timelineOrder, groups: [...groups], slides: [...slides], checklist } };
}

/**
 * The log gets the reason and the size, but no title and no id.
 */
function unreadable(reason: string, byteSize: number): { ok: false; code: PastTimelineFailure } {
  log.warn('Past timeline failed its checks', { reason, byteSize });
  return { ok: false, code: 'unreadable' };
}

/**
 * Kinds that are not listed, such as `protocol` and `invalid_response`, are told apart by status
 * and code: 404 gives 'not_found', 400 gives 'unreadable'.
 */
function failureOf({ kind, status, code }: SyncError): PastTimelineFailure {
  switch (kind) {
    case 'auth':
    case 'paused':
    case 'forbidden':
    case 'denied':
      return 'not_allowed';
    case 'network':
    case 'rate_limited':
    case 'server_error':
      return 'offline';
    default:
      return status === 404 || code === 'TIMELINE_NOT_FOUND' ? 'not_found' : 'unreadable';
  }
}
