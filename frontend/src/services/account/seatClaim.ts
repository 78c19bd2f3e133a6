import { type SeatConflict, seatClaimedSchema, seatConflictSchema } from '@cloud/seats';
import { errorName } from '@shared/utils/errorName';
import { withTimeout } from '@shared/utils/withTimeout';
import { getCloudDb } from '@/services/cloud/cloudClient';
import { saveService } from '@/services/saving/saveService';
import { timelinePersistence } from '@/services/saving/timelineSaving';
import { selectSeat, useAccountStore } from '@/stores/account/accountStore';
import { useCompanionStore } from '@/stores/account/companionStore';
import { readSeat, type Seat } from '@/stores/account/teamDocuments';
import { createRendererLogger } from '@/utils/logger';
import { getDeviceName } from './deviceName';
import type { SeatHold } from './seat/seatApi';
import { callWebApi, idToken, WebApiError } from './webApi';

const API_LIMIT_MS = 10_000;
const RELEASE_LIMIT_MS = 1500;
/** For a new claim of a seat that is about to be left. */
const RENEWAL_LIMIT_MS = 1500;

const logger = createRendererLogger('SeatClaim');

export type SeatClaimOutcome =
  | { status: 'connected'; connectionId: string }
  | { status: 'seat-conflict'; conflict: SeatConflict }
  | { status: 'error'; error: unknown };

export async function readDeviceId(): Promise<string | null> {
  try {
    return (await window.appAPI.getDeviceId()) || null;
  } catch (error) {
    logger.warn('Could not read device id for seat claim', errorName(error));
    return null;
  }
}

/**
 * Before a seat is left: its other computers get what was edited last, which the cloud takes from no later holder. Answers
 * false when something stays behind.
 */
export async function sendLastChanges(): Promise<boolean> {
  if (timelinePersistence.hasUnsavedChanges) await saveService();
  try {
    const outcome = await window.librarySyncAPI.sendLastChanges();
    const { selectedSeat, authEpoch } = useAccountStore.getState();
    if (outcome !== 'unclaimed' || !selectedSeat) return outcome === 'sent';

    // Not in turn: the claim that has this seat left may be waiting for it.
    const renewal = await claimSeat(selectedSeat, { authEpoch, limitMs: RENEWAL_LIMIT_MS });
    // What another computer of the seat has made wins over what waits here.
    if (renewal.status === 'seat-conflict') return true;
    return (await window.librarySyncAPI.sendLastChanges()) === 'sent';
  } catch (error) {
    logger.warn('Could not send the last changes', errorName(error));
    return false;
  }
}

let lastClaim: Promise<unknown> = Promise.resolve();

/** Settles once no claim is under way. */
export async function whenClaimsSettled(): Promise<void> {
  await lastClaim;
}

/**
 * Claims a seat for this computer. By force, it is taken from a computer that holds it and is not presenting. One claim
 * waits for the other: of two that cross, the cloud could keep the one and this computer the other.
 */
export function connectAndSelectSeat(
  seat: Seat,
  options: { force?: boolean } = {},
): Promise<SeatClaimOutcome> {
  const { authEpoch } = useAccountStore.getState();
  const claim = lastClaim.then(() => claimSeat(seat, { ...options, authEpoch }));
  lastClaim = claim.catch(() => {});
  return claim;
}

async function claimSeat(
  seat: Seat,
  { force, authEpoch, limitMs = API_LIMIT_MS }: { force?: boolean; authEpoch: number; limitMs?: number },
): Promise<SeatClaimOutcome> {
  const { currentTeam, selectedSeat } = useAccountStore.getState();
  if (!currentTeam) return { status: 'error', error: new Error('No team selected') };
  if (selectedSeat && selectedSeat.id !== seat.id) await sendLastChanges();

  const deviceId = await readDeviceId();
  const request = {
    teamId: currentTeam.id,
    seatId: seat.id,
    deviceName: await getDeviceName(),
    deviceType: 'desktop',
    deviceId: deviceId ?? undefined,
    force,
  };

  const token = idToken();
  try {
    const answer = await callWebApi('/api/companion/connect', {
      body: request,
      token,
      limitMs,
    });
    const { connectionId } = seatClaimedSchema.parse(answer);
    // The account may have been left while the service was deciding, and nobody here has any use for the seat.
    if (useAccountStore.getState().authEpoch !== authEpoch) {
      await releaseSeat({ teamId: currentTeam.id, seatId: seat.id, connectionId }, token);
      throw new Error('Signed out meanwhile');
    }

    useCompanionStore.setState({ connectionId });
    selectSeat(seat, deviceId);
    return { status: 'connected', connectionId };
  } catch (error) {
    const conflict = error instanceof WebApiError && error.status === 409 && readConflict(error.body);
    return conflict ? { status: 'seat-conflict', conflict } : { status: 'error', error };
  }
}

function readConflict(body: string): SeatConflict | undefined {
  try {
    return seatConflictSchema.parse(JSON.parse(body));
  } catch {
    return undefined;
  }
}

/** Lets another computer have the seat. Never rejects, and holds nobody up for longer than its limit. */
export async function releaseSeat(hold: SeatHold, token?: Promise<string>): Promise<void> {
  try {
    await callWebApi('/api/companion/disconnect', { body: hold, token, limitMs: RELEASE_LIMIT_MS });
    logger.debug('Seat released');
  } catch (error) {
    logger.warn('Seat release failed', errorName(error));
  }
}

/** The church's seats, its default one first and the others by name. */
export async function listTeamSeats(teamId: string): Promise<Seat[]> {
  const db = await getCloudDb();
  const documents = await withTimeout(db.readCollection({ path: `teams/${teamId}/seats` }), API_LIMIT_MS);

  return documents
    .flatMap(({ id, data }) => (data ? [readSeat(id, data)] : []))
    .sort((a, b) => Number(b.isDefault) - Number(a.isDefault) || a.name.localeCompare(b.name));
}
