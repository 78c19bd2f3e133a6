import type { ShellWebContents, ShellWindow } from '@shell/windows';

/**
 * Gives a function that starts watching a window, once however often it is called. `onGone` runs whenever that
 * window's page dies or is replaced, so that what was held for the page can be let go.
 */
export function createPageGoneWatch(onGone: () => void): (window: ShellWindow | null) => void {
  const watched = new WeakSet<ShellWebContents>();

  return (window) => {
    if (!window || window.isDestroyed() || watched.has(window.webContents)) return;

    const page = window.webContents;
    watched.add(page);

    page.on('render-process-gone', onGone);
    page.on('destroyed', onGone);
    page.on('did-start-navigation', ({ isMainFrame, isSameDocument }) => {
      if (isMainFrame && !isSameDocument) onGone();
    });
  };
}
