import { errorName } from '@shared/utils/errorName';
import { withTimeout } from '@shared/utils/withTimeout';
import { isAccessDeniedError } from '@/services/cloud/cloudErrors';
import { readDocWithRetry } from '@/services/cloud/readDocWithRetry';
import { useAccountStore } from '@/stores/account/accountStore';
import { readSeat, type Seat, type Team } from '@/stores/account/teamDocuments';
import { notify } from '@/stores/notifications/notify';
import { createRendererLogger } from '@/utils/logger';
import { connectAndSelectSeat, listTeamSeats, readDeviceId } from './seatClaim';
import { isRefusal } from './webApi';

const SEAT_READ_LIMIT_MS = 10_000;
const RECONNECTED_NOTICE_MS = 2500;

const logger = createRendererLogger('autoReclaimSeat');

/** A computer that was set up from another's data folder has that one's sign-in, but never its seat. */
async function isCopyOfAnother(): Promise<boolean> {
  const { lastSeatDeviceId } = useAccountStore.getState();
  if (!lastSeatDeviceId) return false;

  const deviceId = await readDeviceId();
  return deviceId !== null && deviceId !== lastSeatDeviceId;
}

async function findLastSeat({ id }: Team): Promise<Seat | null> {
  const { lastSeatId } = useAccountStore.getState();
  if (!lastSeatId) return null;

  const path = `teams/${id}/seats/${lastSeatId}`;
  const { data } = await withTimeout(readDocWithRetry(path, 'seat'), SEAT_READ_LIMIT_MS);
  return data ? readSeat(lastSeatId, data) : null;
}

async function findSoleSeat({ id }: Team): Promise<Seat | null> {
  const seats = await listTeamSeats(id);
  return seats.length === 1 ? (seats[0] ?? null) : null;
}

/** Never by force: where another computer holds the seat, the operator decides. */
async function claim(seat: Seat): Promise<boolean> {
  const outcome = await connectAndSelectSeat(seat);
  if (outcome.status === 'error' && !isRefusal(outcome.error)) throw outcome.error;
  return outcome.status === 'connected';
}

/**
 * Gives this computer the seat it had, or the only one there is. Answers whether it has one now, or "unreachable"
 * when the cloud could not tell.
 */
export async function restoreSeat(team: Team): Promise<boolean | 'unreachable'> {
  if (await isCopyOfAnother()) {
    // The question which computer this is must not suggest the other one's seat either.
    useAccountStore.setState({ lastSeatId: null });
    return false;
  }

  try {
    const lastSeat = await findLastSeat(team);
    if (lastSeat && (await claim(lastSeat))) {
      notify.success(`Reconnected to ${lastSeat.name}`, { duration: RECONNECTED_NOTICE_MS });
      return true;
    }

    const soleSeat = await findSoleSeat(team);
    return soleSeat !== null && (await claim(soleSeat));
  } catch (error) {
    logger.warn('Auto-reclaim: could not load the seat', errorName(error));
    return isRefusal(error) || isAccessDeniedError(error) ? false : 'unreachable';
  }
}
