/*
 * Keeps track of which computer holds which seat, in memory, while what belongs to the seat itself
 * goes to the document store; both use the seat's path as key. A claim gives the computer a new
 * connectionId. Releases and presenting reports count only with the connectionId that holds the
 * seat now, so a late message from a computer that was ejected cannot disturb its successor. The
 * other routes change a seat's documents whoever holds it.
 */
import { randomBytes, randomUUID } from 'node:crypto';
import {
  confirmModeSchema,
  phoneItemsTakenSchema,
  presentingStateSchema,
  type SeatConflict,
  type SeatHashKey,
  seatClaimSchema,
  seatReleaseSchema,
  seatSettingsSchema,
  seatTransitionsSchema,
} from '@cloud/seats';
import { isRecord } from '@shared/utils/isRecord';
import { Refusal } from '../frame/answers';
import type { CloudRequest } from '../frame/CloudRequest';
import type { ServiceFrame } from '../frame/ServiceFrame';
import type { DocumentFields } from '../state/DocumentStore';

interface SeatHolder {
  /**
   * New with every claim, even when the same computer claims its seat again.
   */
  connectionId: string;
  deviceName: string;
  /**
   * A claim without one cannot be matched to an earlier claim, so it counts as coming from another
   * computer.
   */
  deviceId?: string;
  isPresenting: boolean;
}

/**
 * Also the key of holders and hashKeys. eject splits it again by position, so the team must stay
 * second and the seat fourth.
 */
const seatPath = (teamId: string, seatId: string) => `teams/${teamId}/seats/${seatId}`;

/** Which computer has which of a church's seats, and what belongs to a seat whoever has it. */
export function startSeats(cloud: ServiceFrame) {
  const { documents, presence } = cloud.state;
  const holders = new Map<string, SeatHolder>();
  const hashKeys = new Map<string, SeatHashKey>();

  /** The seat of the caller's church that the request names. */
  function seatOf(request: CloudRequest): string {
    const path = seatPath(request.member().teamId, request.param('seatId'));
    if (!documents.find(path)) throw new Refusal(404, 'NO_SUCH_SEAT');
    return path;
  }

  /** Made when it is first needed. */
  function hashKeyOf(path: string): SeatHashKey {
    const key = hashKeys.get(path) ?? {
      hashKey: randomBytes(32).toString('base64'),
      hashKeyId: randomUUID(),
    };
    // Stored so that later requests get the same key and id; for a known seat this writes back
    // what was there.
    hashKeys.set(path, key);
    return key;
  }

  /** Tells the computer that has this seat to leave it. */
  function eject(path: string): void {
    const [, teamId, , seatId] = path.split('/');
    // Built from the holder's connectionId, so eject has to run while the old holder is still in
    // the map.
    const node = `presence/${teamId}/${seatId}/${holders.get(path)?.connectionId}`;
    // Only a connection that has a presence node is marked, so no node is made for one that is
    // gone.
    if (presence.get(node) !== null) presence.set(`${node}/ejected`, true);
  }

  cloud.route('POST /api/companion/connect', (request) => {
    const { teamId, seatId, deviceName, deviceId, force } = request.read(seatClaimSchema);
    request.member(teamId);
    const path = seatPath(teamId, seatId);
    if (!documents.find(path)) throw new Refusal(404, 'NO_SUCH_SEAT');

    const holder = holders.get(path);
    // The same computer may claim its seat again without force, even while it presents.
    const isOther = holder && (deviceId === undefined || holder.deviceId !== deviceId);
    // Force takes a seat from a holder that is idle, but not from one that is presenting. Without
    // force, either is a conflict, and the code tells the caller which.
    if (isOther && (holder.isPresenting || !force)) {
      const code = holder.isPresenting ? 'SEAT_ACTIVE' : 'SEAT_TAKEN';
      const conflict: SeatConflict = { code, currentDevice: { deviceName: holder.deviceName } };
      return { status: 409, json: conflict };
    }
    // Before the holder is replaced below, as the message has to go to the old connection.
    if (isOther) eject(path);

    // A computer has one seat at a time.
    for (const [seat, held] of holders)
      if (deviceId !== undefined && held.deviceId === deviceId) holders.delete(seat);

    const connectionId = randomUUID();
    // A new holder counts as not presenting until update-state says otherwise, so until then
    // another computer can take the seat by force.
    holders.set(path, { connectionId, deviceName, deviceId, isPresenting: false });
    documents.update(path, { lastUsedAt: new Date(cloud.state.now()) });
    return { json: { connectionId } };
  });

  cloud.route('POST /api/companion/disconnect', (request) => {
    const { teamId, seatId, connectionId } = request.read(seatReleaseSchema);
    request.member(teamId);
    const path = seatPath(teamId, seatId);
    // A release with an outdated connectionId leaves the present holder in place, and is answered
    // just the same.
    if (holders.get(path)?.connectionId === connectionId) holders.delete(path);
    return {};
  });

  cloud.route('POST /api/companion/update-state', (request) => {
    const { teamId, seatId, connectionId, presenting } = request.read(presentingStateSchema);
    request.member(teamId);
    const holder = holders.get(seatPath(teamId, seatId));
    if (holder?.connectionId === connectionId) holder.isPresenting = presenting;
    return {};
  });

  for (const kind of ['timeline', 'captures'])
    cloud.route(`POST /api/companion/${kind}/{seatId}/ack`, (request) => {
      const { teamId, ids } = request.read(phoneItemsTakenSchema);
      request.member(teamId);
      const seat = seatOf(request);
      // Every id becomes a path set to null, all in one commit: id a of the timeline gives
      // teams/t1/seats/s1/timeline/a.
      documents.commit(Object.fromEntries(ids.map((id) => [`${seat}/${kind}/${id}`, null])));
      return {};
    });

  cloud.route('PUT /api/seats/{seatId}/transitions', (request) => {
    documents.update(seatOf(request), { transitions: request.read(seatTransitionsSchema) });
    return {};
  });

  cloud.route('PUT /api/seats/{seatId}/autopilot', (request) => {
    const { confirmMode } = request.read(confirmModeSchema);
    documents.update(seatOf(request), { autopilotConfirmMode: confirmMode });
    return {};
  });

  cloud.route('PUT /api/seats/{seatId}/settings', (request) => {
    const path = seatOf(request);
    const { seatSettings } = documents.read(path);
    // A seat without settings, or with something that is not a record there, starts from an empty
    // set.
    const values = isRecord(seatSettings) && isRecord(seatSettings.values) ? seatSettings.values : {};
    // What is sent wins and the rest stays: {a: 1, b: 2} with {b: 3} gives {a: 1, b: 3}. Nested
    // values are replaced whole.
    const merged: DocumentFields = { ...values, ...request.read(seatSettingsSchema).values };
    documents.update(path, { seatSettings: { values: merged } });
    return {};
  });

  cloud.route('POST /api/seats/{seatId}/hash-key', (request) => ({ json: hashKeyOf(seatOf(request)) }));

  return {
    /** The computer that has this seat, by the seat's path. */
    holderOf: (path: string) => holders.get(path),
    eject,
    /** As when another computer had this seat, and has left it. */
    forgetClaim: (path: string) => void holders.delete(path),
    hashKeyOf,
  };
}
