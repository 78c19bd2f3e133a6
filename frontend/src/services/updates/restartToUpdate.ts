import { isShowOnScreens } from '@/services/live/show';
import { notifyError, notifyWarning } from '@/stores/notifications/notify';
import { reportLabelledError } from '@/utils/errorReporting';

/** Closes the program for the install, which opens it again. A notice from before the service must not end that. */
export async function restartToUpdate(): Promise<void> {
  if (isShowOnScreens()) {
    notifyWarning(
      'The update waits until your screens are off',
      'It also installs the next time you close Orvane.',
    );
    return;
  }

  try {
    if (await window.appAPI.update.installNow()) return;
  } catch (error) {
    reportLabelledError('restartToUpdate', error);
  }
  notifyError("The update couldn't be installed", 'It installs the next time you close Orvane.');
}
