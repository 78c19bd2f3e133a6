import { notifyError } from '@/stores/notifications/notify';
import { reportLabelledError } from '@/utils/errorReporting';

/** Closes the program for the install, which opens it again. */
export async function restartToUpdate(): Promise<void> {
  try {
    if (await window.appAPI.update.installNow()) return;
  } catch (error) {
    reportLabelledError('restartToUpdate', error);
  }
  notifyError("The update couldn't be installed", 'It installs the next time you close Orvane.');
}
