/*
 * Turns the web API's answer into a signed-in user. An unreadable token fails as "network", a
 * failed or slow sign-in as "signin-failed", and callers can tell the two apart by that code.
 */
import { customTokenSchema } from '@cloud/signIn';
import { withTimeout } from '@shared/utils/withTimeout';
import type { CloudUser } from '@/services/cloud/CloudAuth';
import { getCloudAuth } from '@/services/cloud/cloudClient';
import { SignInError } from './signInErrors';

const LIMIT_MS = 20_000;

/** Signs in with the token that the web API has given for a one-time code. */
export async function signInWithTokenOf(answer: Response): Promise<CloudUser> {
  // A body that is no JSON becomes null and fails the schema.
  const token = customTokenSchema.safeParse(await answer.json().catch(() => null));
  if (!token.success) throw new SignInError('network', { cause: token.error });

  try {
    const signIn = getCloudAuth().then((auth) => auth.signInWithCustomToken(token.data.customToken));
    return await withTimeout(signIn, LIMIT_MS);
  } catch (error) {
    throw new SignInError('signin-failed', { cause: error });
  }
}
