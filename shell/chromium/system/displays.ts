/*
 * Polls the browser for its screens and feeds them to the display list. A failure of the first
 * reading reaches the caller; later ones are skipped and tried again after the interval, until the
 * error says that the browser's connection is closed.
 */
import { setTimeout as delay } from 'node:timers/promises';
import type { Protocol } from 'devtools-protocol';
import type { DisplayList } from '../../common/DisplayList';
import type { ShellDisplay } from '../../displays';
import { type Session, TargetClosedError } from '../browser/DevToolsConnection';

const WATCH_INTERVAL_MS = 1000;

function toDisplay(screen: Protocol.Emulation.ScreenInfo): ShellDisplay {
  return {
    id: Number(screen.id),
    label: screen.label,
    bounds: { x: screen.left, y: screen.top, width: screen.width, height: screen.height },
    workArea: {
      x: screen.availLeft,
      y: screen.availTop,
      width: screen.availWidth,
      height: screen.availHeight,
    },
    internal: screen.isInternal,
    scaleFactor: screen.devicePixelRatio,
    displayFrequency: 0,
  };
}

async function readDisplays(browser: Session): Promise<ShellDisplay[]> {
  const { screenInfos } = await browser.send('Emulation.getScreenInfos');
  // The primary screen comes first, and the others keep the browser's order.
  return screenInfos.toSorted((a, b) => Number(b.isPrimary) - Number(a.isPrimary)).map(toDisplay);
}

/** Resolves with the first reading, and keeps the list current for as long as the browser runs, past failed readings. */
export async function watchDisplays(browser: Session, list: DisplayList): Promise<void> {
  list.update(await readDisplays(browser));

  void (async () => {
    for (;;) {
      await delay(WATCH_INTERVAL_MS);
      try {
        const displays = await readDisplays(browser);
        // An empty reading leaves the last known displays in place. The update runs outside this
        // `try`, so an error thrown by it is not mistaken for a failed reading.
        if (displays.length > 0) setImmediate(() => list.update(displays));
      } catch (error) {
        if (error instanceof TargetClosedError) return;
      }
    }
  })();
}
