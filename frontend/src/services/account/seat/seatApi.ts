import { MAX_ITEMS_TAKEN, type SeatHashKey, seatHashKeySchema } from '@cloud/seats';
import type { TransitionChoice } from '@/stores/live/transitionsStore';
import type { Settings } from '@/stores/settings/settings';
import { callWebApi } from '../webApi';

const LIMIT_MS = 10_000;

/** This computer's claim on a seat of its church. */
export interface SeatHold {
  teamId: string;
  seatId: string;
  connectionId: string;
}

async function putForSeat(seatId: string, what: string, body: object): Promise<void> {
  const path = `/api/seats/${encodeURIComponent(seatId)}/${what}`;
  await callWebApi(path, { method: 'PUT', body, limitMs: LIMIT_MS });
}

/** During a show, no other computer may take the seat. */
export async function updatePresentingState(
  { teamId, seatId, connectionId }: SeatHold,
  presenting: boolean,
): Promise<void> {
  const body = { teamId, seatId, connectionId, presenting };
  await callWebApi('/api/companion/update-state', { body, limitMs: LIMIT_MS });
}

/** The key by which a phone's session and this computer code their words. The cloud makes it on the first call. */
export async function ensureSeatHashKey(seatId: string): Promise<SeatHashKey> {
  const path = `/api/seats/${encodeURIComponent(seatId)}/hash-key`;
  return seatHashKeySchema.parse(await callWebApi(path, { method: 'POST', limitMs: LIMIT_MS }));
}

/** Says that this computer has taken these items of the seat's phone, which then leave the cloud. */
export async function ackPhoneItems(
  kind: 'timeline' | 'captures',
  { teamId, seatId }: Pick<SeatHold, 'teamId' | 'seatId'>,
  items: readonly { id: string }[],
): Promise<void> {
  const path = `/api/companion/${kind}/${encodeURIComponent(seatId)}/ack`;
  const ids = items.map(({ id }) => id);

  for (let start = 0; start < ids.length; start += MAX_ITEMS_TAKEN)
    await callWebApi(path, {
      body: { teamId, ids: ids.slice(start, start + MAX_ITEMS_TAKEN) },
      limitMs: LIMIT_MS,
    });
}

// What follows belongs to the seat: it goes to whichever computer has it next.

export function setSeatTransitions(
  seatId: string,
  { durationMs, backgroundCrossfadeMs, transitionsLinked }: TransitionChoice,
): Promise<void> {
  const body = { durationMs, backgroundCrossfadeMs, linked: transitionsLinked };
  return putForSeat(seatId, 'transitions', body);
}

export function setAutopilotConfirmMode(
  seatId: string,
  confirmMode: Settings['ai']['autoPresentMode'],
): Promise<void> {
  return putForSeat(seatId, 'autopilot', { confirmMode });
}

export function setSeatSettings(seatId: string, values: Record<string, unknown>): Promise<void> {
  return putForSeat(seatId, 'settings', { values });
}
