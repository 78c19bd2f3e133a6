import { withTimeout } from '@shared/utils/withTimeout';
import { useAccountStore } from '@/stores/account/accountStore';

/** The workspace opens before the cloud has answered who sits here. */
const SIGN_IN_LIMIT_MS = 20_000;

/** Answers whether this computer has its seat. A sign-in that is under way may take a while, and may fail. */
export async function whenSeated(): Promise<boolean> {
  const answer = Promise.withResolvers<boolean>();

  function look(): void {
    const { currentTeam, selectedSeat, sessionIdTokenSentToMain } = useAccountStore.getState();
    if (selectedSeat && sessionIdTokenSentToMain) answer.resolve(true);
    else if (!currentTeam) answer.resolve(false);
  }

  const stopLooking = useAccountStore.subscribe(look);
  look();
  return withTimeout(answer.promise, SIGN_IN_LIMIT_MS, { fallback: false }).finally(stopLooking);
}
