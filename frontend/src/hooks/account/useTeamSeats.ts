/*
 * Loads the seats of the current team for a screen that can't go on without them. The effect
 * fetches when the team, the sign-in or the reload counter changes, and `listPatiently` retries
 * before a failure is shown. The result is a single tagged state, so seats exist only when the
 * status is `loaded`.
 */
import { sleep } from '@shared/utils/sleep';
import { useEffect, useState } from 'react';
import { listTeamSeats } from '@/services/account/seatClaim';
import { useAccountStore } from '@/stores/account/accountStore';
import type { Seat } from '@/stores/account/teamDocuments';
import { reportLabelledError } from '@/utils/errorReporting';

const ATTEMPTS = 3;
const RETRY_WAIT_MS = 600;

type TeamSeats =
  | { status: 'loading' }
  | { status: 'loaded'; seats: Seat[] }
  | { status: 'no-team' | 'signed-out' | 'unreachable' };

/**
 * Tries three times, waiting 600 ms after the first failure and 1200 ms after the second. The
 * third error goes to the caller.
 */
async function listPatiently(teamId: string): Promise<Seat[]> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      return await listTeamSeats(teamId);
    } catch (error) {
      if (attempt === ATTEMPTS) throw error;
      await sleep(RETRY_WAIT_MS * attempt);
    }
  }
}

/** The seats of the signed-in user's church. */
export function useTeamSeats() {
  const teamId = useAccountStore((state) => state.currentTeam?.id);
  const isSignedIn = useAccountStore((state) => state.firebaseUser !== null);
  const [load, setLoad] = useState(0);
  const [result, setResult] = useState<TeamSeats>({ status: 'loading' });

  useEffect(() => {
    if (!teamId || !isSignedIn) {
      // A missing team is reported first, even if nobody is signed in either.
      setResult({ status: teamId ? 'signed-out' : 'no-team' });
      return;
    }

    let isCurrent = true;
    // Drops answers that arrive after the team has changed or the component is gone. The retries
    // themselves run on.
    const show = (next: TeamSeats) => isCurrent && setResult(next);

    show({ status: 'loading' });
    listPatiently(teamId).then(
      (seats) => show({ status: 'loaded', seats }),
      (error) => {
        reportLabelledError('SeatSelectionScreen.fetchSeats', error, { load });
        show({ status: 'unreachable' });
      },
    );
    return () => {
      isCurrent = false;
    };
  }, [teamId, isSignedIn, load]);

  // Raising the counter reruns the effect, with a fresh set of attempts.
  return { ...result, reload: () => setLoad((count) => count + 1) };
}
