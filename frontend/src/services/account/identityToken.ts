import type { CloudAuth, CloudUser } from '@/services/cloud/CloudAuth';
import { useAccountStore } from '@/stores/account/accountStore';

/** Counts the changes of the sign-in, so that a token that was fetched before the latest one is dropped. */
let changes = 0;

function send(token: string | null): void {
  window.authAPI.setIdToken(token);
  useAccountStore.setState({ sessionIdTokenSentToMain: token !== null });
}

async function follow(user: CloudUser | null): Promise<void> {
  changes += 1;
  const change = changes;

  const token = user ? await user.getIdToken() : null;
  if (change === changes) send(token);
}

async function freshToken(user: CloudUser | null): Promise<string | null> {
  try {
    return (await user?.getIdToken(true)) ?? null;
  } catch {
    return null;
  }
}

/** The main process calls the cloud too, but only the page can sign in: it hands over each new token. */
export function handOverIdToken(auth: CloudAuth): void {
  // A token that cannot be had is not pushed: the last one may still be good.
  auth.onIdTokenChanged((user) => void follow(user).catch(() => {}));

  window.authAPI.onRefreshRequest(async ({ requestId }) => {
    window.authAPI.sendRefreshedToken({ requestId, token: await freshToken(auth.currentUser()) });
  });
}

/** Takes the token back, whatever the sign-in service still believes. */
export function withdrawIdToken(): void {
  changes += 1;
  send(null);
}
