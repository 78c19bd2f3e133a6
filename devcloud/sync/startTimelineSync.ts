/*
 * Serves the timelines of single seats, each with a SeatTimelines of its own that is created on
 * first use. Any member of the church may read a seat's manifest and timelines, but a push must
 * come from the connection that holds the seat. What a push does to the timelines is left to
 * SeatTimelines.
 */
import { timelinePushRequest } from '@cloud/sync/timeline';
import { Refusal } from '../frame/answers';
import type { CloudRequest } from '../frame/CloudRequest';
import type { ServiceFrame } from '../frame/ServiceFrame';
import type { startSeats } from '../seats/startSeats';
import { SeatTimelines } from './SeatTimelines';
import type { SyncRules } from './SyncRules';

/** Who has which seat. Only that computer may write to it. */
export type Seats = Pick<ReturnType<typeof startSeats>, 'holderOf'>;

/** The working service of each computer's place in a church. */
export function startTimelineSync(cloud: ServiceFrame, rules: SyncRules, { holderOf }: Seats) {
  const { documents, now } = cloud.state;
  // Keyed by the full document path, so equal seat ids in two churches stay apart.
  const seats = new Map<string, SeatTimelines>();

  function seatOf(teamId: string, seatId: string): SeatTimelines {
    const path = `teams/${teamId}/seats/${seatId}`;
    // Asked on every call, so a seat whose document is gone is refused even if its timelines are
    // still in the map. It also keeps made-up ids from filling the map.
    if (!documents.find(path)) throw new Refusal(404, 'SEAT_NOT_FOUND');

    const seat = seats.get(path) ?? new SeatTimelines(now);
    seats.set(path, seat);
    return seat;
  }

  function seatAsked(request: CloudRequest): SeatTimelines {
    const { teamId } = request.member(request.url.searchParams.get('teamId') ?? '');
    return seatOf(teamId, request.param('seatId'));
  }

  cloud.route('GET /api/sync/{seatId}/manifest', (request) => {
    const seat = seatAsked(request);
    const headers = { ETag: seat.etag };
    // The pages ask repeatedly with the ETag they last got; while it still matches, the manifest
    // is not built.
    if (request.headers['if-none-match'] === seat.etag) return { status: 304, headers };
    return { headers, json: seat.manifest() };
  });

  cloud.route('GET /api/sync/{seatId}/timelines/{timelineId}', (request) => ({
    json: seatAsked(request).find(request.param('timelineId')),
  }));

  cloud.route('POST /api/sync/{seatId}/timelines', (request) => {
    const push = request.read(timelinePushRequest);
    const { teamId } = request.member(push.teamId);
    const seatId = request.param('seatId');
    const seat = seatOf(teamId, seatId);

    rules.refuseWhilePaused(teamId);
    // The holder is looked up at each push, so a computer loses the right to write as soon as
    // another connection has the seat. A seat that nobody holds yields undefined, which equals no
    // connection id sent.
    if (holderOf(`teams/${teamId}/seats/${seatId}`)?.connectionId !== push.connectionId) {
      throw new Refusal(403, 'SEAT_CLAIM_STALE');
    }
    // Here full storage refuses the request as a whole, whereas a library push reports it item by
    // item.
    if (rules.full.has(teamId)) throw new Refusal(413, 'STORAGE_FULL');
    return { json: seat.push(push) };
  });

  return { seatOf };
}
