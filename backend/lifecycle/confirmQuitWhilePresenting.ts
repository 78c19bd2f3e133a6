import { errorFields } from '@shared/utils/errorName';
import type { MessageBoxOptions } from '@shell/dialogs';
import type { Shell } from '@shell/shell';
import type { ShellWindow } from '@shell/windows';
import { createLogger } from '../utils/logger';
import { focusWindow } from '../windows/mainWindow';
import { elevateOutputWindow } from '../windows/outputs/elevateOutputWindow';

const log = createLogger('AppLifecycle');

const QUIT = 0;
const CANCEL = 1;

const QUESTION: MessageBoxOptions = {
  type: 'question',
  title: 'Orvane',
  message: 'End the presentation and quit Orvane?',
  detail: 'A screen is showing your presentation right now. Quitting will turn it off.',
  buttons: ['Quit', 'Cancel'],
  defaultId: CANCEL,
  cancelId: CANCEL,
  noLink: true,
};

interface QuitAnswer {
  proceed: boolean;
  /** Raises the outputs again, for a quit that is cancelled at this or a later stage. */
  restoreOutputs(): void;
}

/** Asks before a live presentation is switched off. The outputs are lowered so that none can hide the question. */
export async function confirmQuitWhilePresenting(
  shell: Shell,
  mainWindow: ShellWindow,
  outputs: ShellWindow[],
): Promise<QuitAnswer> {
  const lowered = outputs.filter((output) => output.isAlwaysOnTop());

  function restoreOutputs(): void {
    for (const output of lowered) {
      if (!output.isDestroyed()) elevateOutputWindow(output);
    }
  }

  if (outputs.length === 0) return { proceed: true, restoreOutputs };

  try {
    for (const output of lowered) output.setAlwaysOnTop(false);
    bringToFront(shell, mainWindow);

    const answer = await shell.dialogs.showMessageBox(mainWindow, QUESTION);
    return { proceed: answer === QUIT, restoreOutputs };
  } catch (error) {
    // A question that cannot be shown must not trap the operator in a program that refuses to quit.
    log.error('Could not show the quit confirmation; quitting anyway:', errorFields(error));
    return { proceed: true, restoreOutputs };
  }
}

function bringToFront(shell: Shell, window: ShellWindow): void {
  try {
    window.show();
    window.moveTop();
    focusWindow(window);
    shell.app.focus({ steal: true });
  } catch (error) {
    log.warn('Could not bring the main window forward for the quit question:', errorFields(error));
  }
}
