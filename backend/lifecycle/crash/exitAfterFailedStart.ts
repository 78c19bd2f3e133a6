import { UnusableHostError } from '@shell/app';
import type { Shell } from '@shell/shell';
import { fileLogger as log } from '../../utils/fileLogger';

/** Says so first, where that is still possible. Ending frees the instance lock for the operator's next try. */
export async function exitAfterFailedStart({ dialogs, app }: Shell, cause?: unknown): Promise<void> {
  const advice =
    cause instanceof UnusableHostError ? cause.message : 'Restart the computer, then open Orvane again.';
  try {
    await dialogs.showErrorBox('Orvane could not start', advice);
  } catch (error) {
    log.error('Could not show the could-not-start box', error);
  }
  app.exit(1);
}
