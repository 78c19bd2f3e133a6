import { withTimeout } from '@shared/utils/withTimeout';
import { deferWhileLive } from '@/services/live/deferWhileLive';
import { isPageLeaving } from '@/services/outputs/windows/pageLeaving';
import { followPhone } from '@/services/phone/followPhone';
import { doBeforeQuit } from '@/services/saving/finishBeforeQuit';
import { useAccountStore } from '@/stores/account/accountStore';
import { resetCompanion, setSeatDevices, useCompanionStore } from '@/stores/account/companionStore';
import { notify } from '@/stores/notifications/notify';
import { createRendererLogger } from '@/utils/logger';
import { connectAndSelectSeat, releaseSeat, sendLastChanges, whenClaimsSettled } from '../seatClaim';
import { isRefusal } from '../webApi';
import { followChurch } from './followChurch';
import { followLibraryPointer } from './followLibraryPointer';
import { followSeat } from './followSeat';
import { joinSeatDevices } from './joinSeatDevices';
import { reportPresenting } from './reportPresenting';
import type { SeatHold } from './seatApi';
import { noteSeatSettingEdits } from './settings/seatSettingEdits';

/** Stays until the question which computer this is has been answered. */
export const TAKEN_OVER_NOTICE_ID = 'seat-taken-over';

/** When a new claim is refused as well, the trouble is the cloud's, and more claims would not end it. */
const RECLAIM_INTERVAL_MS = 60_000;

/** How long a quit waits for a new claim. One that is granted later still counts, until the program has ended. */
const QUIT_CLAIM_LIMIT_MS = 1500;

const logger = createRendererLogger('useCompanionSync');

interface SeatSession {
  readonly hold: SeatHold;
  /** The cloud no longer takes this claim for the valid one. */
  loseClaim(): void;
  /** Does at once what waits for the end of a show. */
  settle(): Promise<void>;
  /** `hasClaim` unless the seat is no longer this computer's. Settles once nothing of this computer is left on it. */
  stop(options: { hasClaim: boolean }): Promise<void>;
}

let session: SeatSession | null = null;
/** A sign-out has begun, which gives the seat up whether or not its claim still holds. */
let isLeaving = false;
/** When a session has last claimed its seat anew. */
let claimedAnewAt = Number.NEGATIVE_INFINITY;

interface Holder {
  hold: SeatHold;
  userId: string;
}

/** The seat that the signed-in user has on this computer. */
function currentHolder(): Holder | null {
  const { authStatus, currentTeam, selectedSeat, currentUser } = useAccountStore.getState();
  const { connectionId } = useCompanionStore.getState();
  if (authStatus !== 'ready' || !currentTeam || !selectedSeat || !currentUser || !connectionId) return null;

  return {
    hold: { teamId: currentTeam.id, seatId: selectedSeat.id, connectionId },
    userId: currentUser.uid,
  };
}

function startSession({ hold, userId }: Holder): SeatSession {
  logger.info(`Activating companion sync for seat: ${hold.seatId}`);
  let isOnSeat = true;
  let isClaimLost = false;
  let stopWaiting = () => {};

  const stopFollowingChurch = followChurch(hold.teamId);
  const stopFollowingLibrary = followLibraryPointer(hold.teamId);
  const seat = followSeat(hold);
  const presenting = reportPresenting(hold);
  const phone = followPhone(hold, userId);
  const leaveDevices = joinSeatDevices(hold, userId, {
    onConnected() {
      presenting.retry();
      seat.retry();
      phone.retry();
      window.librarySyncAPI.retryWaiting();
    },
    onLost: phone.wait,
    onHeartbeat: phone.retry,
    onTakenOver: makeRoom,
  });

  /** From now on nothing here may touch the seat. */
  async function letGoOfSeat(end: { hasClaim: boolean; isTakenOver: boolean }): Promise<void> {
    if (!isOnSeat) return;

    isOnSeat = false;
    leaveDevices();
    seat.stop();
    presenting.stop(end);
    setSeatDevices([]);
    await phone.stop(end);
  }

  /** The seat is another computer's. The operator is asked for a new one when nothing is on the screens. */
  function makeRoom(): void {
    if (!isOnSeat) return;

    logger.info('Ejected by another device');
    void letGoOfSeat({ hasClaim: false, isTakenOver: true });
    useCompanionStore.setState({ isEjected: true });
    tellTakenOver();
    stopWaiting = deferWhileLive(askForSeat);
  }

  function askForSeat(): void {
    endSeatSession();
    useAccountStore.setState({ selectedSeat: null, authStatus: 'selecting_seat' });
    tellTakenOver();
  }

  /**
   * Another computer has had the seat while this one was offline. If it has left since, nothing in the presence tree tells
   * of it. The new claim begins a session of its own, so it waits for the end of a show.
   */
  function loseClaim(): void {
    if (!isOnSeat) return;

    isClaimLost = true;
    // A quit that still has something to send settles this, and then gives up the seat.
    if (isPageLeaving()) return;

    const waitMs = claimedAnewAt + RECLAIM_INTERVAL_MS - performance.now();
    if (waitMs > 0) reclaimIn(waitMs);
    else reclaim();
  }

  function reclaim(): void {
    stopWaiting();
    stopWaiting = deferWhileLive(claimAnew);
  }

  function reclaimIn(waitMs: number): void {
    stopWaiting();
    const timer = setTimeout(reclaim, waitMs);
    stopWaiting = () => clearTimeout(timer);
  }

  async function claimAnew(): Promise<void> {
    claimedAnewAt = performance.now();
    // The operator may be choosing another seat at this moment.
    await whenClaimsSettled();
    const { selectedSeat } = useAccountStore.getState();
    if (!isOnSeat || isLeaving || !selectedSeat) return;

    const outcome = await connectAndSelectSeat(selectedSeat);
    if (outcome.status === 'seat-conflict') makeRoom();
    // The service's sync rests until the seat is claimed, so nothing else would ask again.
    if (outcome.status === 'error' && isOnSeat && !isRefusal(outcome.error)) reclaimIn(RECLAIM_INTERVAL_MS);
  }

  return {
    hold,
    loseClaim,
    async settle() {
      stopWaiting();
      if (isClaimLost) await claimAnew();
      if (useCompanionStore.getState().isEjected) askForSeat();
    },
    stop({ hasClaim }) {
      stopWaiting();
      stopFollowingChurch();
      stopFollowingLibrary();
      return letGoOfSeat({ hasClaim, isTakenOver: false });
    },
  };
}

/** It stays: nobody reads it in the middle of a song, and whoever comes back later wants to know why a seat is asked for. */
function tellTakenOver(): void {
  notify.warning('Another computer took over. Choose a computer to continue.', {
    id: TAKEN_OVER_NOTICE_ID,
    critical: true,
    sticky: true,
  });
}

/** Ends all that runs for this computer's seat, which is another's or nobody's by now. */
function endSeatSession(): void {
  void session?.stop({ hasClaim: false });
  session = null;
  resetCompanion();
}

/**
 * Before a sign-out: leaves nothing of this computer on its seat, and then lets another have it. Answers false when the last
 * changes stay behind. Never rejects.
 */
export async function leaveSeat(): Promise<boolean> {
  isLeaving = true;
  const hasSentAll = !currentHolder() || (await sendLastChanges());
  isLeaving = false;

  // The changes may have taken a new claim.
  const holder = currentHolder();
  const left = session?.stop({ hasClaim: true });
  session = null;
  resetCompanion();
  await left;
  if (holder) await releaseSeat(holder.hold);
  return hasSentAll;
}

/** A claim is proved by its connection, so a new one of the same seat is a new session. */
function followHolder(): void {
  const holder = currentHolder();
  if (holder?.hold.connectionId === session?.hold.connectionId) return;

  notify.dismiss(TAKEN_OVER_NOTICE_ID);
  // The new session of the same seat tells the phone anew, and nothing of the old one may take that away.
  void session?.stop({ hasClaim: session.hold.seatId !== holder?.hold.seatId });
  session = null;
  if (holder) {
    useCompanionStore.setState({ isEjected: false });
    session = startSession(holder);
  } else {
    resetCompanion();
  }
}

/** A quit then sends the last changes, which the cloud takes only under a valid claim. */
async function settleBeforeQuit(): Promise<void> {
  if (session) await withTimeout(session.settle(), QUIT_CLAIM_LIMIT_MS, { fallback: undefined });
}

/** While someone has a seat on this computer, works for that seat. Answers its clean-up. */
export function keepSeatSession(): () => void {
  followHolder();
  // Not for each change of the companion store: a claim is written there before its seat is selected.
  const stopFollowing = useAccountStore.subscribe(followHolder);
  const stopNoting = noteSeatSettingEdits();
  const stopSettling = doBeforeQuit(settleBeforeQuit);
  claimedAnewAt = Number.NEGATIVE_INFINITY;
  const stopHearing = window.timelineSyncAPI.onSeatClaimLost(() => session?.loseClaim());

  return () => {
    stopFollowing();
    stopHearing();
    stopNoting();
    stopSettling();
    endSeatSession();
  };
}
