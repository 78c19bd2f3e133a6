import { errorCode, errorName } from '@shared/utils/errorName';
import { withTimeout } from '@shared/utils/withTimeout';
import type { CloudUser } from '@/services/cloud/CloudAuth';
import { enterGuestMode, resetAccount, useAccountStore } from '@/stores/account/accountStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { reportLabelledError } from '@/utils/errorReporting';
import { createRendererLogger } from '@/utils/logger';
import { needsFirstSignIn, recordComputerSignedIn } from './accountSetup';
import { loadTeam, readUserProfile } from './readAccount';
import { restoreSeat } from './restoreSeat';
import { signOutDeletedAccount } from './signOut';
import { syncTeamClaims } from './syncTeamClaims';

/** How long each question to the cloud may take. */
const STEP_LIMIT_MS = 8000;

/** The sign-in service's ways to say that the account is gone or the session has been ended from elsewhere. */
const ENDED_SESSION_CODES = new Set([
  'auth/user-not-found',
  'auth/user-disabled',
  'auth/user-token-expired',
  'auth/invalid-user-token',
]);

/**
 * "guest" when the cloud could not be reached: the sign-in then goes on by itself. "left" when the account was left meanwhile.
 */
export type SignInOutcome = 'signed-in' | 'refused' | 'guest' | 'left';

const logger = createRendererLogger('AccountBootstrap');

let inHand: { uid: string; authEpoch: number; outcome: Promise<SignInOutcome> } | null = null;

const account = useAccountStore.getState;

/**
 * Finds out what the signed-in user may do here, and gives this computer its seat. A repeated report of the same
 * sign-in joins the first, until that account has been left.
 */
export function settleSignIn(user: CloudUser): Promise<SignInOutcome> {
  const { currentUser, authStatus } = account();
  if (currentUser && currentUser.uid !== user.uid)
    resetAccount(authStatus === 'ready' ? 'guest' : 'unauthenticated');

  const { authEpoch } = account();
  if (inHand?.uid !== user.uid || inHand.authEpoch !== authEpoch)
    inHand = { uid: user.uid, authEpoch, outcome: settle(user) };
  return inHand.outcome;
}

async function settle(user: CloudUser): Promise<SignInOutcome> {
  const { authEpoch } = account();
  useAccountStore.setState({ firebaseUser: user, hasSignedOut: false });
  if (!useOnlineStatusStore.getState().isOnline) return openAsGuest();

  try {
    return await openAccount(user);
  } catch (error) {
    reportLabelledError('AppLayout.authStateChanged', error);
    return account().authEpoch === authEpoch ? openAsGuest() : 'left';
  }
}

function openAsGuest(): SignInOutcome {
  enterGuestMode();
  return 'guest';
}

/** Only a new computer stays closed to whoever belongs to no church. On any other, the service can be held without them. */
async function refuse(): Promise<SignInOutcome> {
  const { authEpoch, authStatus, lastSeatId } = account();
  const isClosed = authStatus !== 'guest' && (await needsFirstSignIn(lastSeatId !== null));
  if (account().authEpoch !== authEpoch) return 'left';

  resetAccount(isClosed ? 'unauthenticated' : 'guest');
  return 'refused';
}

async function openAccount(user: CloudUser): Promise<SignInOutcome> {
  const { authEpoch } = account();
  const hasLeft = () => account().authEpoch !== authEpoch;

  let hasToken = true;
  try {
    await withTimeout(user.getIdToken(), STEP_LIMIT_MS);
  } catch (error) {
    if (ENDED_SESSION_CODES.has(errorCode(error))) {
      await signOutDeletedAccount(errorCode(error));
      return 'left';
    }
    logger.warn('getIdToken before profile load failed or timed out; proceeding', errorName(error));
    hasToken = false;
  }

  const unreachable = { status: 'unreachable' } as const;
  const read = await withTimeout(readUserProfile(user.uid), STEP_LIMIT_MS, { fallback: unreachable });
  if (hasLeft() || read.status === 'superseded') return 'left';
  if (read.status === 'unreachable' || (read.status === 'refused' && !hasToken)) return openAsGuest();
  if (read.status === 'refused' || !read.profile.teamId) return refuse();

  recordComputerSignedIn();
  const { teamId } = read.profile;
  const team = await withTimeout(loadTeam(teamId), STEP_LIMIT_MS, { fallback: 'unreachable' as const });
  await syncTeamClaims(user, STEP_LIMIT_MS);
  if (hasLeft()) return 'left';

  const { currentTeam, selectedSeat } = account();
  const isTeamKnown = currentTeam?.id === teamId;
  if (!isTeamKnown && team === 'unreachable') return openAsGuest();

  const seat = selectedSeat !== null || (isTeamKnown && (await restoreSeat(currentTeam)));
  if (hasLeft()) return 'left';

  // The question which computer this is could not be answered either.
  if (seat === 'unreachable') return openAsGuest();
  useAccountStore.setState({ authStatus: seat ? 'ready' : 'selecting_seat' });
  return 'signed-in';
}
