import { withTimeout } from '@shared/utils/withTimeout';
import { useAccountStore } from '@/stores/account/accountStore';

/** The workspace opens before the cloud has answered who sits here. */
const SIGN_IN_LIMIT_MS = 20_000;

/** Whether somebody has signed in here. For which church, a slow cloud may tell only later. */
export function isSignedIn(): boolean {
  const { currentTeam, firebaseUser } = useAccountStore.getState();
  return currentTeam !== null || firebaseUser !== null;
}

/** Whether this computer has its seat, and the cloud knows who is asking. */
export function isSeated(): boolean {
  const { selectedSeat, sessionIdTokenSentToMain } = useAccountStore.getState();
  return selectedSeat !== null && sessionIdTokenSentToMain;
}

/** Answers whether this computer is seated. A sign-in that is under way may take a while, and may fail. */
export async function whenSeated(): Promise<boolean> {
  const answer = Promise.withResolvers<boolean>();

  function look(): void {
    if (isSeated()) answer.resolve(true);
    else if (!isSignedIn()) answer.resolve(false);
  }

  const stopLooking = useAccountStore.subscribe(look);
  look();
  return withTimeout(answer.promise, SIGN_IN_LIMIT_MS, { fallback: false }).finally(stopLooking);
}
