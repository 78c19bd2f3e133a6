import type { ShellDisplays } from '@shell/displays';
import type { Rectangle, ShellWindow } from '@shell/windows';
import { createLogger } from '../../utils/logger';
import { elevateOutputWindow } from './elevateOutputWindow';
import type { OutputWindowDisplayMap } from './outputWindowDisplayMap';
import { checkPlacement, isOnAnyDisplay, moveAcrossDisplays } from './placementChecks';

/** The time that the operating system gets to make its own move first. */
const PLACEMENT_STEP_MS = 150;
const MAX_PLACEMENT_ATTEMPTS = 3;

const log = createLogger('OutputPlacement');

interface Placement {
  displays: ShellDisplays;
  displayMap: OutputWindowDisplayMap;
  /** Called once the window is in place, so that it never flashes on the operator's screen. */
  show(): void;
}

/** Moves a new, hidden output window to its target, has it shown, and sees that it stays there. */
export function placeOutputWindow(
  window: ShellWindow,
  target: Rectangle | null,
  { displays, displayMap, show }: Placement,
): void {
  const isShowable = (bounds: Rectangle) =>
    !displayMap.isHidden(window.id) && isOnAnyDisplay(bounds, displays.getAllDisplays());

  function afterSettling(step: () => void): void {
    setTimeout(() => window.isDestroyed() || step(), PLACEMENT_STEP_MS);
  }

  // The level comes last: on macOS, a window that is on top is tied to the Space it is in.
  function applyBounds(bounds: Rectangle): void {
    moveAcrossDisplays(window, bounds);
    elevateOutputWindow(window);
    log.info('Output window positioned', bounds);
  }

  function verifyPlacement(bounds: Rectangle, attempt: number): void {
    if (!isShowable(bounds)) return;

    const { landedCorrectly, intendedDisplayId, actualDisplayId } = checkPlacement(
      bounds,
      window.getBounds(),
      (area) => displays.getDisplayMatching(area),
    );

    if (landedCorrectly) {
      log.info('Output window verified on display', { displayId: actualDisplayId });
    } else if (attempt < MAX_PLACEMENT_ATTEMPTS) {
      log.warn(
        `Output window is on display ${actualDisplayId}, expected ${intendedDisplayId} — retrying placement (${attempt + 1}/${MAX_PLACEMENT_ATTEMPTS})`,
      );
      applyBounds(bounds);
      afterSettling(() => verifyPlacement(bounds, attempt + 1));
    } else {
      log.error(
        `Output window did not reach display ${intendedDisplayId} in ${MAX_PLACEMENT_ATTEMPTS} attempts and is on display ${actualDisplayId} — projector may be on the wrong screen.`,
      );
    }
  }

  afterSettling(() => {
    if (!target) {
      elevateOutputWindow(window);
      show();
    } else if (isShowable(target)) {
      applyBounds(target);
      show();
      afterSettling(() => verifyPlacement(target, 0));
    } else {
      // The page hears of a removal only once it has settled, and will close this window then.
      log.info('Output window not shown — its screen is gone');
    }
  });
}
