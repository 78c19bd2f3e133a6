import { errorName } from '@shared/utils/errorName';
import type { CloudUser } from '@/services/cloud/CloudAuth';
import { getCloudAuth } from '@/services/cloud/cloudClient';
import { createRendererLogger } from '@/utils/logger';
import { tellSignInPutOff } from '../putOffSeat';
import { settleSignIn } from '../settleSignIn';
import { SignInError } from './signInErrors';

const logger = createRendererLogger('completeSignIn');

/** The last step of every way to sign in. Rejects when the account belongs to no church. */
export async function completeSignIn(user: CloudUser): Promise<void> {
  const outcome = await settleSignIn(user);
  if (outcome === 'guest') tellSignInPutOff();
  if (outcome !== 'refused') return;

  // Left signed in, it would be refused again at every start.
  await getCloudAuth()
    .then((auth) => auth.signOut())
    .catch((error) => logger.warn('Could not let go of a refused account', errorName(error)));
  throw new SignInError('not-set-up');
}
