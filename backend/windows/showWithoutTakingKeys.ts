import type { Shell } from '@shell/shell';
import type { ShellWindow } from '@shell/windows';

/** Shows a window on another screen, while the operator's next key still reaches the workspace. */
export function showWithoutTakingKeys(
  { missingCapabilities }: Pick<Shell, 'missingCapabilities'>,
  window: ShellWindow,
  mainWindow: ShellWindow | null,
): void {
  window.showInactive();
  // On Windows, levels do not order the windows that are on top, such as a screen's number and its output.
  window.moveTop();

  // Without levels a window only comes to the front by taking the focus, so that is handed back.
  if (missingCapabilities.has('windowLevels')) mainWindow?.focus();
}
