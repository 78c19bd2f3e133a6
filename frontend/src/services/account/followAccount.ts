import type { CloudAuth, CloudUser } from '@/services/cloud/CloudAuth';
import { getCloudAuth } from '@/services/cloud/cloudClient';
import { areAccountsOn, enterGuestMode, useAccountStore } from '@/stores/account/accountStore';
import { notify } from '@/stores/notifications/notify';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { checkConnectivity, useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { reportLabelledError } from '@/utils/errorReporting';
import { needsFirstSignIn } from './accountSetup';
import { shareCompanionScope } from './companionScope';
import { handOverIdToken } from './identityToken';
import { settleSignIn } from './settleSignIn';
import { explainRefusedAccount } from './signIn/browserSignInSession';
import { signOutDeletedAccount } from './signOut';

/** A cloud that swallows everything can take a minute to be given up. The workspace does not wait for that. */
const CURTAIN_LIMIT_MS = 8000;

const MAX_IDLE_WAIT_MS = 2000;
const RETRY_MS = 30_000;

const account = useAccountStore.getState;

/** Whether nobody has signed in here lately and nobody has to, so that the workspace will open for a guest. */
async function isGuestComputer(): Promise<boolean> {
  const { currentUser, lastSeatId } = account();
  return !currentUser && !(await needsFirstSignIn(lastSeatId !== null));
}

/** Waits until the service has been opened, and the page has nothing more urgent to do. */
async function whenWorkspaceIsUp(): Promise<void> {
  const isUp = () => ['ready', 'error'].includes(useUnifiedStore.getState().init.status);

  await new Promise<void>((resolve) => {
    if (isUp()) return resolve();

    const stopWaiting = useUnifiedStore.subscribe(() => {
      if (!isUp()) return;
      stopWaiting();
      resolve();
    });
  });
  await new Promise((resolve) => requestIdleCallback(resolve, { timeout: MAX_IDLE_WAIT_MS }));
}

/** Nobody is signed in. Something remembered of an earlier sign-in stays, and counts as proof that there was one. */
async function openSignedOut(): Promise<void> {
  const { currentUser, currentTeam, lastSeatId } = account();
  const mustSignIn = await needsFirstSignIn(Boolean(currentUser || currentTeam || lastSeatId));
  useAccountStore.setState({ authStatus: mustSignIn ? 'unauthenticated' : 'guest' });
}

function revealWorkspace(): void {
  if (account().isCheckingAuth) useAccountStore.setState({ revealWorkspaceEarly: true });
}

function endCheck(): void {
  useAccountStore.setState({ isCheckingAuth: false, revealWorkspaceEarly: false });
}

function openAsGuest(): void {
  enterGuestMode();
  endCheck();
}

/** Settles a sign-in that this computer has remembered, which nobody waits for. */
async function settleRemembered(user: CloudUser): Promise<void> {
  if ((await settleSignIn(user)) !== 'refused') return;

  if (account().authStatus === 'unauthenticated') explainRefusedAccount();
  else
    notify.warning(`${user.email ?? "This computer's account"} isn't a member of a church`, {
      id: 'account-refused',
      description: 'Orvane opened without an account. To sync again, sign in with another one.',
      sticky: true,
    });
}

async function acceptReport(user: CloudUser | null): Promise<void> {
  const { isCheckingAuth, firebaseUser } = account();

  if (user) {
    await (isCheckingAuth ? settleRemembered(user) : settleSignIn(user));
  } else if (isCheckingAuth) {
    await openSignedOut();
  } else if (firebaseUser) {
    // Signing out here lets go of the user first, so this was done from elsewhere.
    await signOutDeletedAccount('auth-state-revoked');
  }
  endCheck();
}

/**
 * A sign-in that was put off for want of a network goes on when there is one. The first try may come before the cloud can
 * be reached, and must not leave the church without its seat for the whole service. What that brings waits for the end of
 * a show by itself.
 */
function resumeWhenReachable(auth: CloudAuth): void {
  function isPutOff(): boolean {
    const { authStatus, firebaseUser } = account();
    // An account that was refused has been let go of.
    return authStatus === 'guest' && firebaseUser !== null;
  }
  function resume(): void {
    const user = auth.currentUser();
    if (user && isPutOff()) void settleRemembered(user);
  }

  useOnlineStatusStore.subscribe((now, before) => {
    if (now.isOnline && !before.isOnline) resume();
  });
  setInterval(async () => {
    if (isPutOff() && (await checkConnectivity())) resume();
  }, RETRY_MS);
}

/**
 * Finds out who is signed in and what that opens on this computer, and follows both. Without a cloud, the program is a
 * guest's from the start. Never rejects.
 */
export async function followAccount(): Promise<void> {
  if (!areAccountsOn()) {
    openAsGuest();
    return;
  }

  setTimeout(revealWorkspace, CURTAIN_LIMIT_MS);
  shareCompanionScope();

  try {
    if (await isGuestComputer()) revealWorkspace();
    // The sign-in library is large. Where the workspace shows already, it does not compete with the service.
    if (account().revealWorkspaceEarly) await whenWorkspaceIsUp();

    const auth = await getCloudAuth();
    handOverIdToken(auth);
    resumeWhenReachable(auth);
    auth.onUserChanged((user) => void acceptReport(user));
  } catch (error) {
    reportLabelledError('followAccount', error);
    openAsGuest();
  }
}
