/*
 * Plays a seat's phone microphone and passes what it detects to the computers connected for that
 * seat. The shared state is the list of connections so far and one detection session for each seat
 * whose phone is on. Frames from a computer go to its seat's session, except those that hang up or
 * renew the sign-in, and what the session emits goes to all of that seat's computers.
 */
import { CLOSE_AUTH_REJECTED, SEAT_EVENTS_PATH } from '@cloud/autopilot/protocol';
import type { SeatHashKey } from '@cloud/seats';
import type { ServiceFrame } from '../frame/ServiceFrame';
import { DetectionSession, type Emit, type HearingMode } from './DetectionSession';
import { RelaySocket } from './RelaySocket';

export interface SeatKeys {
  hashKeyOf(seatPath: string): SeatHashKey;
}

/** Phones that serve as a seat's microphone, and the computers that hear of what they hear. */
export function startPhones(cloud: ServiceFrame, seats: SeatKeys) {
  const computers: RelaySocket[] = [];
  const phones = new Map<string, DetectionSession>();

  const emitTo =
    (seatId: string, envelope: object = {}): Emit =>
    (type, frame) => {
      const passedOn = { seat_id: seatId, ts: Date.now(), sourceClientId: 'phone', ...envelope };
      // Closed connections stay in the list; `emit` passes them over.
      for (const computer of computers) if (computer.seatId === seatId) computer.emit(type, frame, passedOn);
    };

  /** A phone has no key of its own: it goes by that of the seat. */
  function keyOf(seatId: string): string {
    const teamId = computers.findLast((computer) => computer.seatId === seatId)?.teamId;
    return teamId ? seats.hashKeyOf(`teams/${teamId}/seats/${seatId}`).hashKey : '';
  }

  function hangUp(seatId: string): void {
    // `delete` is true only if a phone was on, so hanging up twice announces one departure.
    if (phones.delete(seatId)) emitTo(seatId)('source_left', {});
  }

  cloud.socket(SEAT_EVENTS_PATH, (socket, request) => {
    const computer = new RelaySocket(cloud, socket, request, {
      receive(frame) {
        if (frame.type === 'mic_stop') hangUp(computer.seatId);
        else if (frame.type !== 'auth_refresh') phones.get(computer.seatId)?.receive(frame);
        else if (!cloud.state.accounts.verify('id', frame.token)) socket.close(CLOSE_AUTH_REJECTED);
      },
    });
    computers.push(computer);
    // The new computer must be in the list by now, or the request would miss it. The seat's other
    // computers are asked again too.
    if (phones.has(computer.seatId)) askFor(computer.seatId);
  });

  function askFor(seatId: string): void {
    emitTo(seatId)('follower_context_needed', { reason: 'phone' });
    emitTo(seatId)('live_item_needed', {});
  }

  return {
    /** All connections so far. */
    computers,
    turnOn(seatId: string): void {
      // The key is passed as a function, so it can be looked up after a computer has connected,
      // even if the phone was on first.
      phones.set(seatId, new DetectionSession(emitTo(seatId), () => keyOf(seatId)));
      askFor(seatId);
    },
    say(seatId: string, speech: string, mode?: HearingMode): void {
      const phone = phones.get(seatId);
      if (!phone) throw new Error(`No phone is on at ${seatId}`);
      phone.hear(speech, mode);
    },
    hangUp,
    /** Has a seat's computers get what another church's phone hears. */
    leak(seatId: string, teamId: string, speech: string): void {
      // This session is not kept in `phones`, so no computer's frame reaches it. What it emits
      // bears the seat's own id but the other church's `team_id`.
      new DetectionSession(emitTo(seatId, { team_id: teamId }), () => '').hear(speech);
    },
  };
}
