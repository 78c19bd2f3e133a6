import type { Shell } from '@shell/shell';
import { fileLogger as log } from '../../utils/fileLogger';

/** Says so first, where that is still possible. Ending frees the instance lock for the operator's next try. */
export async function exitAfterFailedStart({ dialogs, app }: Shell): Promise<void> {
  try {
    await dialogs.showErrorBox('Orvane could not start', 'Restart the computer, then open Orvane again.');
  } catch (error) {
    log.error('Could not show the could-not-start box', error);
  }
  app.exit(1);
}
