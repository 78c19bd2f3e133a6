/*
 * Builds the calls that fetch one seat's timeline manifest, pull a timeline and push one. Each
 * puts its path together from the encoded seat id, sends it through the given api and has the
 * answer checked against a schema, so callers get a result object to branch on. A push has one
 * outcome more than the reads: a revision conflict, handed back with its data.
 */
import {
  type AcceptedTimelinePush,
  acceptedTimelinePush,
  pulledTimeline,
  seatManifest,
  type TimelinePushRequest,
  type TimelineRevisionConflict,
  timelineRevisionConflict,
} from '@cloud/sync/timeline';
import { fetchManifest, readAnswer, type SyncApi, type SyncResult, withQuery } from './requests';
import { detailOf } from './syncError';

/**
 * The conflict variant has `conflict` where other failures have `error`, so a caller must tell the
 * two apart before reading either.
 */
export type TimelinePushResult =
  SyncResult<AcceptedTimelinePush> | { ok: false; conflict: TimelineRevisionConflict };

/** The services of one seat. */
export function createTimelineEndpoints(api: SyncApi) {
  return {
    fetchTimelineManifest({ seatId, teamId, etag }: { seatId: string; teamId: string; etag?: string }) {
      const path = withQuery(`${seatPath(seatId)}/manifest`, { teamId });
      return fetchManifest(api, path, etag, seatManifest, 'Timeline manifest fetch failed');
    },

    async pullTimeline(params: { seatId: string; timelineId: string; teamId: string }) {
      const { seatId, timelineId, teamId } = params;
      const path = `${seatPath(seatId)}/timelines/${encodeURIComponent(timelineId)}`;
      return readAnswer(await api.get(withQuery(path, { teamId })), pulledTimeline, {
        message: 'Pull timeline failed',
      });
    },

    async pushTimeline(params: {
      seatId: string;
      request: TimelinePushRequest;
    }): Promise<TimelinePushResult> {
      const result = await api.post(`${seatPath(params.seatId)}/timelines`, params.request);

      // Only a 409 whose detail fits the conflict schema becomes a conflict. Any other 409 falls
      // through to `readAnswer` and is reported like an ordinary failure.
      if (!result.ok && result.status === 409) {
        const conflict = timelineRevisionConflict.safeParse(detailOf(result));
        if (conflict.success) return { ok: false, conflict: conflict.data };
      }
      return readAnswer(result, acceptedTimelinePush, { message: 'Push timeline failed' });
    },
  };
}

/**
 * Encoding keeps an id within one path segment: `a/b` becomes `a%2Fb`.
 */
function seatPath(seatId: string): string {
  return `/api/sync/${encodeURIComponent(seatId)}`;
}
