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

  const opened = openPulledTimeline(answer.data);
  return opened.ok ? { ...opened, pulled: answer.data } : { ...opened, canRetry: false };
}

/** Reads a fetched service, unless its body is not the one that was saved, or not one that could be saved here. */
export function openPulledTimeline({
  body,
  contentHash,
}: Pick<PulledTimeline, 'body' | 'contentHash'>):
  | { ok: true; timeline: TimelineV3 }
  | { ok: false; code: string } {
  if (sha256Hex(body) !== contentHash) return { ok: false, code: 'CONTENT_HASH_MISMATCH' };

  const parsed = parseCanonicalTimeline(body);
  if (!parsed.ok) {
    return { ok: false, code: parsed.reason === 'newer-version' ? 'TIMELINE_NEWER_VERSION' : 'BODY_INVALID' };
  }
  return validateV3BeforeSave(parsed.timeline).valid
    ? { ok: true, timeline: parsed.timeline }
    : { ok: false, code: 'BODY_INVALID' };
}
