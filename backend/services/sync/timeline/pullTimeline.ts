import { validateV3BeforeSave } from '@backend/db/timelineDb/v3Adapter/validate';
import type { PulledTimeline } from '@cloud/sync/timeline';
import { parseCanonicalTimeline } from '@shared/sync/timeline/parseCanonicalTimeline';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { sha256Hex } from '../sha256Hex';
import type { SeatRun } from './SeatRun';

export type PullResult =
  | { ok: true; pulled: PulledTimeline; timeline: TimelineV3 }
  /** A copy that failed a check will fail it again. */
  | { ok: false; code: string; canRetry: boolean };

/** Fetches a service and checks it whole, before anything here changes. */
export async function pullTimeline(run: SeatRun, timelineId: string): Promise<PullResult> {
  const { transport, teamId, seatId } = run;

  const answer = await transport.pullTimeline({ seatId, teamId, timelineId });
  if (!answer.ok) return { ok: false, code: answer.error.code ?? 'SYNC_UNAVAILABLE', canRetry: true };

  const { body, contentHash } = answer.data;
  if (sha256Hex(body) !== contentHash) return unusable('CONTENT_HASH_MISMATCH');

  const parsed = parseCanonicalTimeline(body);
  if (!parsed.ok) {
    return unusable(parsed.reason === 'newer-version' ? 'TIMELINE_NEWER_VERSION' : 'BODY_INVALID');
  }
  if (!validateV3BeforeSave(parsed.timeline).valid) return unusable('BODY_INVALID');

  return { ok: true, pulled: answer.data, timeline: parsed.timeline };
}

function unusable(code: string): PullResult {
  return { ok: false, code, canRetry: false };
}
