/*
 * Supplies the menu for moving this computer to another seat. Opening the menu makes
 * `useSeatsOnDemand` fetch the list; choosing an entry runs `switchTo`, which claims the seat
 * through `useSeatClaim` and waits, even across a takeover question. That hook's prompt and
 * answers are passed on as `question` for the caller to draw.
 */
import { useEffect, useState } from 'react';
import { listTeamSeats } from '@/services/account/seatClaim';
import { useAccountStore } from '@/stores/account/accountStore';
import { useCompanionStore } from '@/stores/account/companionStore';
import type { Seat } from '@/stores/account/teamDocuments';
import { notifyError, notifySuccess } from '@/stores/notifications/notify';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { createRendererLogger } from '@/utils/logger';
import { useSeatClaim } from './useSeatClaim';

const logger = createRendererLogger('SeatChip');

/** The church's seats. They are fetched when they are first wanted, and kept. */
function useSeatsOnDemand(isWanted: boolean) {
  const teamId = useAccountStore((state) => state.currentTeam?.id);
  const isSignedIn = useAccountStore((state) => state.firebaseUser !== null);
  const isOnline = useOnlineStatusStore((state) => state.isOnline);
  const [seats, setSeats] = useState<Seat[]>([]);
  const [isLoading, setLoading] = useState(false);
  // Turns false once seats have arrived, which is what keeps them from being fetched again. After
  // a failure it stays true and the effect doesn't rerun, so the next try comes when the menu is
  // reopened or the connection returns.
  const canLoad = isWanted && seats.length === 0 && isSignedIn && isOnline;

  useEffect(() => {
    if (!canLoad || !teamId) return;

    let isCurrent = true;
    setLoading(true);
    listTeamSeats(teamId)
      .then((list) => isCurrent && setSeats(list))
      .catch((error) => {
        logger.error('Failed to fetch seats', error);
        if (isCurrent) notifyError("Couldn't load your computers. Try again.");
      })
      .finally(() => isCurrent && setLoading(false));
    // An abandoned request no longer touches the state, so its loading flag has to be cleared
    // here.
    return () => {
      isCurrent = false;
      setLoading(false);
    };
  }, [canLoad, teamId]);

  return { seats, isLoading, isSignedIn, isOnline };
}

/** The list from which the operator moves this computer to another seat. */
export function useSeatMenu() {
  const selectedSeat = useAccountStore((state) => state.selectedSeat);
  // During a show, a computer whose seat another has taken still goes by its name.
  const isEjected = useCompanionStore((state) => state.isEjected);
  // An ejected computer holds no seat. Choosing its former seat is then a real claim, not a choice
  // of the current one.
  const heldSeatId = isEjected ? undefined : selectedSeat?.id;
  const [isOpen, setOpen] = useState(false);
  const [switchingTo, setSwitchingTo] = useState<string | null>(null);
  const { claimSeat, ...question } = useSeatClaim();
  const list = useSeatsOnDemand(isOpen);

  async function switchTo(seat: Seat): Promise<void> {
    // Choosing the seat already held just closes the menu.
    if (seat.id !== heldSeatId) {
      setSwitchingTo(seat.id);
      // Stays pending while the operator is asked about a takeover, so the entry remains marked as
      // switching.
      const { status } = await claimSeat(seat);
      setSwitchingTo(null);

      if (status === 'error') {
        notifyError("Couldn't switch computers. Try again.");
        // Leaves the menu open for another try.
        return;
      }
      if (status === 'connected') notifySuccess(`Switched to ${seat.name}`);
    }
    // Also reached after a cancelled claim or a busy seat, so the menu doesn't come back once the
    // prompt is dismissed.
    setOpen(false);
  }

  return {
    ...list,
    question,
    selectedSeat,
    heldSeatId,
    switchingTo,
    switchTo,
    setOpen,
    /** A question about the seat takes the menu's place. */
    isOpen: isOpen && question.prompt === null,
  };
}
