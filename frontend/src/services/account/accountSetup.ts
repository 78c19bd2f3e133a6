import { errorName } from '@shared/utils/errorName';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('accountSetup');

/** Whether someone must sign in before this computer opens. Where nobody can tell, it opens. */
export async function needsFirstSignIn(signedInHere: boolean): Promise<boolean> {
  try {
    const answer = await window.appAPI.app.resolveAccountSetup({ signedInHere });
    return answer.ok && answer.needsFirstSignIn;
  } catch (error) {
    logger.warn('Account setup check failed; opening without a sign-in', errorName(error));
    return false;
  }
}

/** Whether this computer belongs to the church. Where nobody can tell, somebody is asked. */
export async function belongsToChurch(teamId: string, { isConfirmed = false } = {}): Promise<boolean> {
  try {
    const answer = await window.appAPI.app.joinChurch({ teamId, isConfirmed });
    return answer.ok && answer.belongs;
  } catch (error) {
    logger.warn('Could not tell which church this computer belongs to', errorName(error));
    return false;
  }
}

export function recordComputerSignedIn(): void {
  window.appAPI.app
    .markComputerSignedIn()
    .catch((error) => logger.warn('Could not record the sign-in on this computer', errorName(error)));
}
