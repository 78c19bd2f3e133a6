import { randomUUID } from 'node:crypto';
import { type SeatConflict, seatClaimSchema, seatReleaseSchema, seatTransitionsSchema } from '@cloud/seats';
import { Refusal } from '../frame/answers';
import type { ServiceFrame } from '../frame/ServiceFrame';

interface SeatHolder {
  connectionId: string;
  deviceName: string;
  deviceId?: string;
  isPresenting: boolean;
}

/** Which computer has which of a church's seats. */
export function startSeats(cloud: ServiceFrame) {
  const { documents, presence } = cloud.state;
  const holders = new Map<string, SeatHolder>();

  cloud.route('POST /api/companion/connect', (request) => {
    const { teamId, seatId, deviceName, deviceId, force } = request.read(seatClaimSchema);
    request.member(teamId);
    const path = `teams/${teamId}/seats/${seatId}`;
    if (!documents.find(path)) throw new Refusal(404, 'NO_SUCH_SEAT');

    const holder = holders.get(path);
    const isOther = holder && (deviceId === undefined || holder.deviceId !== deviceId);
    if (isOther && (holder.isPresenting || !force)) {
      const code = holder.isPresenting ? 'SEAT_ACTIVE' : 'SEAT_TAKEN';
      const conflict: SeatConflict = { code, currentDevice: { deviceName: holder.deviceName } };
      return { status: 409, json: conflict };
    }
    if (isOther) {
      const node = `presence/${teamId}/${seatId}/${holder.connectionId}`;
      if (presence.get(node) !== null) presence.set(`${node}/ejected`, true);
    }

    const connectionId = randomUUID();
    holders.set(path, { connectionId, deviceName, deviceId, isPresenting: false });
    documents.update(path, { lastUsedAt: new Date(cloud.state.now()) });
    return { json: { connectionId } };
  });

  cloud.route('POST /api/companion/disconnect', (request) => {
    const { teamId, seatId, connectionId } = request.read(seatReleaseSchema);
    request.member(teamId);
    const path = `teams/${teamId}/seats/${seatId}`;
    if (holders.get(path)?.connectionId === connectionId) holders.delete(path);
    return {};
  });

  cloud.route('PUT /api/seats/{seatId}/transitions', (request) => {
    const path = `teams/${request.member().teamId}/seats/${request.param('seatId')}`;
    if (!documents.find(path)) throw new Refusal(404, 'NO_SUCH_SEAT');

    documents.update(path, { transitions: request.read(seatTransitionsSchema) });
    return {};
  });

  return {
    /** The computer that has this seat, by the seat's path. */
    holderOf: (path: string) => holders.get(path),
  };
}
