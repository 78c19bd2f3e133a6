import type { Rectangle, ShellWindow, ShellWindows } from '@shell/windows';

const CARD = { width: 220, height: 150, margin: 20 };

/** The top right corner of a display, clear of the words on a slide. */
export function cardBounds(display: Rectangle): Rectangle {
  const { width, height, margin } = CARD;
  return { x: display.x + display.width - width - margin, y: display.y + margin, width, height };
}

/** Without the bridge, and never in the way of a click or a key. */
export function buildOverlayWindow(
  windows: ShellWindows,
  bounds: Rectangle,
  { show }: { show: boolean },
): ShellWindow {
  const window = windows.create({
    ...bounds,
    show,
    frame: false,
    transparent: true,
    hasShadow: false,
    alwaysOnTop: true,
    skipTaskbar: true,
    resizable: false,
    movable: false,
    minimizable: false,
    maximizable: false,
    focusable: false,
  });

  // On any lower level it would lie behind a playing output.
  window.setAlwaysOnTop(true, 'screen-saver');
  window.showOnAllWorkspaces();
  window.setIgnoreMouseEvents(true);
  return window;
}
