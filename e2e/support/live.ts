import type { Locator, Page } from '@playwright/test';
import type { OutputRole } from '@shared/frames/outputRole';
import sharp from 'sharp';
import type {} from '@/stores/unifiedStore';
import type { App } from '../harness/App';
import { LAPTOP, PROJECTOR, STAGE_MONITOR, type TestDisplay } from '../harness/displays';
import { waitFor } from '../harness/waitFor';

export const STREAM_FEED: TestDisplay = { label: 'Stream', x: 3840, y: 0, width: 960, height: 540 };

const DISPLAY_OF: Record<OutputRole, TestDisplay> = {
  MAIN: PROJECTOR,
  STREAM: STREAM_FEED,
  CONFIDENCE: STAGE_MONITOR,
};

/** `test.use({ setup: { displays: ALL_DISPLAYS } })` */
export const ALL_DISPLAYS = [LAPTOP, PROJECTOR, STREAM_FEED, STAGE_MONITOR];

export async function whenServiceLoaded(page: Page): Promise<void> {
  await page.waitForFunction(() => globalThis.__unifiedStore?.().init.status === 'ready');
}

/** The window of a role, once it draws. */
export async function outputOf(app: App, role: OutputRole, display = DISPLAY_OF[role]): Promise<Page> {
  const output = await app.output(display);
  await output.locator('.frame-gate').waitFor();
  return output;
}

/**
 * Saves a screen set-up and reloads the workspace, which then opens it as it does at every start.
 * Answers the windows in the order of the roles. The audience screen needs `PROJECTOR` plugged in,
 * the stream `STREAM_FEED` and the stage `STAGE_MONITOR`.
 */
export async function openOutputs<const Roles extends readonly OutputRole[]>(
  app: App,
  roles: Roles,
  { fadeMs = 0, displayOf = DISPLAY_OF } = {},
): Promise<{ [Index in keyof Roles]: Page }> {
  const wanted = roles.map((role) => ({ role, x: displayOf[role].x }));
  await whenServiceLoaded(app.page);
  // One that has just been plugged in is noticed a moment later.
  await waitFor('the displays', () =>
    app.page.evaluate(
      async (places) => {
        const displays = await window.appAPI.screens.getDisplays();
        return places.every((x) => displays.some(({ bounds }) => bounds.x === x));
      },
      wanted.map(({ x }) => x),
    ),
  );

  await app.page.evaluate(
    async ({ wanted, fadeMs }) => {
      const displays = await window.appAPI.screens.getDisplays();

      const outputs = wanted.map(({ role, x }) => {
        const display = displays.find(({ bounds }) => bounds.x === x);
        if (!display) throw new Error(`No display is plugged in for ${role}`);

        const { id: displayId, fingerprint, hardwareId } = display;
        return { id: role, role, displayId, fingerprint, hardwareId, customName: '', enabled: true };
      });

      const knownDisplayFingerprints = displays.map(({ fingerprint }) => fingerprint);
      const askLaterDisplays = displays.filter(
        ({ id }) => !outputs.some(({ displayId }) => displayId === id),
      );
      const saved = {
        'orvane-display-outputs': { outputs, knownDisplayFingerprints, askLaterDisplays },
        'orvane-transitions': { durationMs: fadeMs },
      };
      for (const [key, state] of Object.entries(saved)) {
        localStorage.setItem(key, JSON.stringify({ state, version: 1 }));
      }
    },
    { wanted, fadeMs },
  );

  await app.page.reload();
  await whenServiceLoaded(app.page);
  return (await Promise.all(roles.map((role) => outputOf(app, role, displayOf[role])))) as {
    [Index in keyof Roles]: Page;
  };
}

/**
 * Once the screens are off, passes the minutes in which a projector could come back. Playwright's clock would take the timers
 * that run already out of the page's reach, which could then never stop them.
 */
export async function letShowEnd(page: Page): Promise<void> {
  await page.waitForFunction(() => __unifiedStore().outputs.registeredLocalOutputs.size === 0);
  await page.evaluate((aheadMs) => {
    for (const clock of [Date, performance]) {
      const now = clock.now.bind(clock);
      clock.now = () => now() + aheadMs;
    }
  }, 5 * 60_000);
}

export function previewOf(page: Page, role: OutputRole): Locator {
  return page.locator(`[data-preview-screen="${role}"]`);
}

/** The layer that an output window or a preview shows. During a fade it is still the outgoing one. */
export const SHOWN_LAYER =
  '[data-flip-layer="A"] > [data-layer="A"], [data-flip-layer="B"] > [data-layer="B"]';

export function shownLayer(screen: Page | Locator): Locator {
  return screen.locator(SHOWN_LAYER);
}

/** Not one that is loaded ahead. */
export function shownVideo(screen: Page | Locator): Locator {
  return screen.locator('[data-surface] video').first();
}

export function videoState(screen: Page | Locator) {
  return shownVideo(screen).evaluate(({ currentTime, paused, muted, volume }: HTMLVideoElement) => ({
    currentTime,
    paused,
    muted,
    volume,
  }));
}

/** Counts, from now on, the frames in which a screen shows no words. */
export async function watchForBlanks(output: Page): Promise<() => Promise<number>> {
  await output.evaluate(() => {
    const watch = { blankFrames: 0 };
    Object.assign(window, { watch });
    // Only frames that differ from the last one: to ask for every frame would keep all screens drawing.
    new MutationObserver(() =>
      requestAnimationFrame(() => {
        if (!document.body.textContent?.trim()) watch.blankFrames += 1;
      }),
    ).observe(document, { attributes: true, characterData: true, childList: true, subtree: true });
  });
  return () => output.evaluate<number>('watch.blankFrames');
}

/** What a window really shows: its colour at a place given in fractions, and whether it has any white on it. */
export async function photograph(window: Page) {
  return readPicture(await window.screenshot());
}

/** Takes a picture of everything that a window paints until the answer is called. */
export async function film(window: Page): Promise<() => Promise<Awaited<ReturnType<typeof photograph>>[]>> {
  const session = await window.context().newCDPSession(window);
  const frames: Buffer[] = [];
  session.on('Page.screencastFrame', ({ data, sessionId }) => {
    frames.push(Buffer.from(data, 'base64'));
    session.send('Page.screencastFrameAck', { sessionId }).catch(() => {});
  });
  await session.send('Page.startScreencast', { format: 'jpeg', maxWidth: 320, maxHeight: 180 });

  return async () => {
    await session.detach();
    return Promise.all(frames.map(readPicture));
  };
}

async function readPicture(file: Buffer) {
  const { data, info } = await sharp(file).removeAlpha().raw().toBuffer({ resolveWithObject: true });

  return {
    colorAt(x: number, y: number): number[] {
      const offset = (Math.floor(y * info.height) * info.width + Math.floor(x * info.width)) * 3;
      return [...data.subarray(offset, offset + 3)];
    },
    /** The highest value of the green channel, in which white words stand out from red, blue and black. */
    brightestGreen: data.reduce((most, value, index) => (index % 3 === 1 ? Math.max(most, value) : most), 0),
  };
}

/** The strongest channel at a place in a window (its middle, unless given), or "black". */
export async function colorOf(window: Page, x = 0.5, y = 0.5): Promise<string | undefined> {
  const channels = (await photograph(window)).colorAt(x, y);
  const strongest = Math.max(...channels);
  return strongest < 20 ? 'black' : ['red', 'green', 'blue'][channels.indexOf(strongest)];
}
