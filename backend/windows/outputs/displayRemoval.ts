import type { Shell } from '@shell/shell';
import type { ShellWindow } from '@shell/windows';
import { createLogger } from '../../utils/logger';
import type { OutputWindowDisplayMap } from './outputWindowDisplayMap';
import { isOnAnyDisplay, moveAcrossDisplays } from './placementChecks';

const RESCUE_DELAY_MS = 300;

const log = createLogger('OutputPlacement');

interface RemovalContext {
  shell: Pick<Shell, 'windows' | 'displays'>;
  platform: NodeJS.Platform;
  mainWindow: ShellWindow;
  displayMap: OutputWindowDisplayMap;
}

function otherWindows({ shell, mainWindow }: RemovalContext): ShellWindow[] {
  return shell.windows.getAll().filter((window) => window !== mainWindow && !window.isDestroyed());
}

/** For ordinary windows only: the primary display is the operator's, and no place for an output. */
function rescueOffScreenWindows(context: RemovalContext): void {
  const { displays } = context.shell;

  for (const window of otherWindows(context)) {
    const isOutput = context.displayMap.getDisplay(window.id) !== undefined;
    if (isOutput || isOnAnyDisplay(window.getBounds(), displays.getAllDisplays())) continue;

    moveAcrossDisplays(window, displays.getPrimaryDisplay().bounds);
    log.info('Off-screen window recovered to primary display');
  }
}

/** Hides the outputs of a removed display before the operating system can show them on the operator's screen. */
export function handleDisplayRemoval(displayId: number, context: RemovalContext): void {
  const { displayMap, platform } = context;
  const candidates = otherWindows(context);
  const homeless = candidates.filter(({ id }) => displayMap.getDisplay(id) === displayId);

  for (const window of homeless) {
    window.hide();
    displayMap.markHidden(window.id);
  }
  log.info('Display removed — hid the output windows that were on it', {
    displayId,
    hidden: homeless.length,
    candidates: candidates.length,
  });

  // macOS brings stranded windows back by itself.
  if (platform === 'win32') setTimeout(() => rescueOffScreenWindows(context), RESCUE_DELAY_MS);
}
