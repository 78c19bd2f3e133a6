import { errorFields } from '@shared/utils/errorName';
import type { MessageBoxOptions } from '@shell/dialogs';
import type { Shell } from '@shell/shell';
import type { ShellWindow } from '@shell/windows';
import { createLogger } from '../utils/logger';

const log = createLogger('AppLifecycle');

/** Other computers wait for the seat, and the operator may have left. */
const ANSWER_LIMIT_MS = 30_000;

const TRY_AGAIN = 0;
const QUIT = 1;

const QUESTION: MessageBoxOptions = {
  type: 'warning',
  title: 'Orvane',
  message: "Your last changes aren't in the cloud yet.",
  detail:
    'They are saved on this computer, and will be sent when Orvane is next open here. Until then, other computers do not have them.',
  buttons: ['Try again', 'Quit'],
  defaultId: TRY_AGAIN,
  cancelId: QUIT,
  noLink: true,
};

/** Says at a quit that other computers lack the last changes. Answers whether to send them once more. */
export async function offerToSendAgain(shell: Shell, window: ShellWindow): Promise<boolean> {
  const { promise: nobodyAnswers, resolve } = Promise.withResolvers<number>();
  const deadline = setTimeout(resolve, ANSWER_LIMIT_MS, QUIT);

  try {
    const answer = await Promise.race([shell.dialogs.showMessageBox(window, QUESTION), nobodyAnswers]);
    return answer === TRY_AGAIN;
  } catch (error) {
    log.error('Could not say that the last changes were not sent:', errorFields(error));
    return false;
  } finally {
    clearTimeout(deadline);
  }
}
