import { withTimeout } from '@shared/utils/withTimeout';
import { getCloudAuth } from '@/services/cloud/cloudClient';
import { deferWhileLive } from '@/services/live/deferWhileLive';
import { finishBeforeQuit } from '@/services/saving/finishBeforeQuit';
import { resetAccount, useAccountStore } from '@/stores/account/accountStore';
import { notify } from '@/stores/notifications/notify';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { reportLabelledError } from '@/utils/errorReporting';
import { createRendererLogger } from '@/utils/logger';
import { needsFirstSignIn } from './accountSetup';
import { withdrawIdToken } from './identityToken';
import { stopFollowingOwnRole } from './ownRole';
import { leaveSeat } from './seat/seatSession';

/** The sign-in service forgets the user on this computer alone, so this is long. */
const SERVICE_LIMIT_MS = 3000;

const logger = createRendererLogger('SignOut');

let endingSession: Promise<boolean> | null = null;

/**
 * Leaves nothing of the account running on this computer. Without a network too, and in bounded time. Whoever closes the
 * program meanwhile must not find the account still signed in at the next start.
 */
export function signOutCleanly(): Promise<void> {
  return finishBeforeQuit(signOut());
}

async function signOut(): Promise<void> {
  // Whatever is still being asked for the account comes too late.
  useAccountStore.setState(({ authEpoch }) => ({ authEpoch: authEpoch + 1 }));

  const hasSentAll = await leaveSeat();
  stopFollowingOwnRole();

  // With no user here, the service's own report of the sign-out is no news.
  useAccountStore.setState({ firebaseUser: null });
  try {
    await withTimeout(
      getCloudAuth().then((auth) => auth.signOut()),
      SERVICE_LIMIT_MS,
    );
  } catch (error) {
    reportLabelledError('signOutCleanly.signOut', error);
  }
  withdrawIdToken();

  const mustSignIn = await needsFirstSignIn(true);
  resetAccount(mustSignIn ? 'unauthenticated' : 'guest', { isSignOut: true });
  if (!hasSentAll && useOnlineStatusStore.getState().isOnline) tellLeftBehind();
  logger.info('Sign-out complete');
}

function tellLeftBehind(): void {
  notify.warning("Your last changes aren't in the cloud yet", {
    id: 'changes-left-behind',
    description:
      'They are saved on this computer, and will be sent when somebody signs in here again. Until then, other computers do not have them.',
    sticky: true,
  });
}

/**
 * Ends a session that the service no longer accepts, once nothing is on the screens. Answers false when the account
 * was left before that.
 */
export function signOutDeletedAccount(reason: string): Promise<boolean> {
  endingSession ??= new Promise<boolean>((resolve) => {
    const { authEpoch } = useAccountStore.getState();

    deferWhileLive(async () => {
      if (useAccountStore.getState().authEpoch !== authEpoch) return resolve(false);

      logger.warn('Session is no longer valid — signing out', { reason });
      await signOutCleanly();
      notify.info(
        reason === 'auth/user-not-found'
          ? "This account has been deleted. You've been signed out."
          : "You've been signed out. Please sign in again.",
        { id: 'signed-out', sticky: true },
      );
      resolve(true);
    });
  }).finally(() => {
    endingSession = null;
  });
  return endingSession;
}
