/*
 * Checks shell windows from both ends: a test acts on the main-process window object, then asks
 * the page inside it, or the shell's own state, what came of it. The `host` fixture opens the
 * windows, and `host.desktop` plays the part of the user and the display hardware. Events are
 * gathered in a local counter, array or set that later expectations read. Most expectations poll,
 * because an effect crosses processes and arrives after the call that caused it.
 */
import { pathToFileURL } from 'node:url';
import { expect, type Page } from '@playwright/test';
import type { ShellWindow } from '@shell/windows';
import { PROJECTOR, STAGE_MONITOR, type TestDisplay } from '../harness/displays';
import { test } from './probeTest';

/**
 * Keeps just the rectangle, so that a display can be compared with `toEqual` or spread into window
 * options without bringing other fields along.
 */
const boundsOf = ({ x, y, width, height }: TestDisplay) => ({ x, y, width, height });
/**
 * Joins the position of the whole window to the size of its content, so it equals `getBounds()`
 * only where a frame takes up no room.
 */
const placeOf = (page: Page) =>
  page.evaluate(() => ({ x: screenX, y: screenY, width: innerWidth, height: innerHeight }));

test('places, maximises and restores a window', async ({ host }) => {
  const bounds = { x: 40, y: 30, width: 1100, height: 700 };
  const { window, page } = await host.open(bounds);
  await expect.poll(() => placeOf(page)).toEqual(bounds);

  window.maximize();
  // The poll must come first: the two values on the next line are read once, and would be stale
  // while the window is still growing.
  await expect.poll(() => window.getBounds().width).toBe(1920);
  expect([window.isMaximized(), window.getNormalBounds()]).toEqual([true, bounds]);

  window.unmaximize();
  await expect.poll(() => placeOf(page)).toEqual(bounds);
  await expect.poll(() => window.getBounds()).toEqual(bounds);
});

test('lets the main process refuse a close by the user, but not a reload', async ({ host }) => {
  const { window, page } = await host.open();
  let closes = 0;
  // Counts each close but refuses only the first. Had the reload below raised a close too, the
  // first close by the user would be number two and would go through.
  window.on('close', (event) => ++closes === 1 && event.preventDefault());
  await page.reload();

  await host.desktop.close(page);
  await expect.poll(() => closes).toBe(1);
  // A destroyed page can't evaluate anything, so an answer proves that it outlived the refused
  // close.
  expect(await page.evaluate(() => 'still here')).toBe('still here');

  await host.desktop.close(page);
  await expect.poll(() => [closes, window.isDestroyed(), page.isClosed()]).toEqual([2, true, true]);
});

test('lets the main process refuse a navigation, which then never starts', async ({ host }) => {
  const { window, page } = await host.open();
  const seen: string[] = [];
  // Shares one array with the handler below, so a navigation that started in spite of the refusal
  // would show up as an extra entry.
  window.webContents.on('did-start-navigation', () => seen.push('started'));
  window.webContents.on('will-navigate', (event, url) => {
    seen.push(url);
    event.preventDefault();
  });

  await page.evaluate(() => location.assign('https://example.com/'));
  await expect.poll(() => seen).toEqual(['https://example.com/']);
  expect(window.webContents.getURL()).toContain(pathToFileURL(host.pagePath).href);
  await expect(window.loadFile(`${host.pagePath}.missing`)).rejects.toThrow();
});

test('opens the windows that its policy allows: scriptable, bridged and filling their display', async ({
  host,
}) => {
  const { window, page } = await host.open();
  const children: ShellWindow[] = [];
  const webPreferences = { preload: host.shell.app.getBridgeScriptPath() };
  window.webContents.on('did-create-window', (child) => children.push(child));
  // Both the address and the requested position must match. The child starts hidden, until
  // `show()` is called on it, and gets the bridge script as its preload, which is what makes
  // `probe` exist there.
  window.webContents.setWindowOpenHandler(({ url, features }) =>
    url === `${pathToFileURL(host.pagePath)}?output` && features.includes('left=-1280')
      ? {
          action: 'allow',
          options: { ...boundsOf(STAGE_MONITOR), frame: false, show: false, webPreferences },
        }
      : { action: 'deny' },
  );

  // A denied `open` returns null, which `?? true` counts as closed. A handle is used because a
  // window can't be serialised.
  const refused = await page.evaluateHandle(() => open('probe.html?other'));
  await expect.poll(() => refused.evaluate((child) => child?.closed ?? true)).toBe(true);

  await page.evaluate(async () => {
    const child = open('probe.html?output', 'output', 'width=1280,height=720,left=-1280,top=0');
    // Waiting for the load matters: words appended earlier would go into the initial blank
    // document and vanish with it.
    await new Promise((resolve) => child?.addEventListener('load', resolve));
    child?.document.body.append('Amazing grace');
  });
  const output = await host.desktop.window('?output');
  children[0]?.show();
  await expect(output.getByText('Amazing grace')).toBeVisible();
  await expect.poll(() => placeOf(output)).toEqual(boundsOf(STAGE_MONITOR));
  expect(await output.evaluate(() => typeof probe)).toBe('object');

  children[0]?.webContents.setDeviceScaleFactor(0.5);
  // The layout stays 1280 CSS pixels wide while each counts for half a device pixel, so 640 are
  // drawn across.
  await expect.poll(() => output.evaluate(() => [devicePixelRatio, innerWidth])).toEqual([0.5, 1280]);

  await host.desktop.plugIn(PROJECTOR);
  await expect.poll(() => host.shell.displays.getAllDisplays()).toHaveLength(3);
  children[0]?.setBounds(boundsOf(PROJECTOR));
  await expect.poll(() => placeOf(output)).toEqual(boundsOf(PROJECTOR));
  await host.desktop.unplug(PROJECTOR);
  await expect.poll(() => host.shell.displays.getAllDisplays()).toHaveLength(2);

  window.destroy();
  // Destroying the opener takes its child along. The single entry also shows that the refused
  // `open` created no window.
  await expect.poll(() => children.map((child) => child.isDestroyed())).toEqual([true]);
});

test('announces displays as they come and go', async ({ host }) => {
  const { displays } = host.shell;
  const seen: string[] = [];
  displays.on('display-added', ({ label }) => seen.push(`+${label}`));
  displays.on('display-removed', ({ label }) => seen.push(`-${label}`));
  expect(displays.getPrimaryDisplay()).toMatchObject({ label: 'Laptop', internal: true });

  await host.desktop.plugIn(PROJECTOR);
  await expect.poll(() => seen).toEqual(['+Projector']);
  expect(displays.getDisplayMatching({ x: 1800, y: 0, width: 500, height: 500 }).label).toBe('Projector');
  // This rectangle ends at x -8500, far to the left of the displays, and still gets an answer
  // instead of nothing.
  expect(displays.getDisplayMatching({ x: -9000, y: 0, width: 500, height: 500 }).label).toBe('Stage');

  await host.desktop.unplug(PROJECTOR);
  await expect.poll(() => seen).toEqual(['+Projector', '-Projector']);
});

test('reports a hung page, kills it on request and brings it back with its bridge', async ({ host }) => {
  const { window, page } = await host.open();
  const bystander = await host.open();
  const { webContents } = window;
  // A busy machine can hold a page up long enough for a hang of its own.
  const seen = new Set<string>();
  webContents.on('unresponsive', () => seen.add('hung'));
  webContents.on('render-process-gone', () => seen.add('gone'));
  webContents.on('did-finish-load', () => seen.add('loaded'));

  await page.evaluate(() => {
    // The endless loop starts from a timer so that `evaluate` can return first; run directly, it
    // would never resolve.
    setTimeout(() => {
      for (;;);
    });
  });
  await expect.poll(() => [...seen]).toEqual(['hung']);
  webContents.forcefullyCrashRenderer();
  await expect.poll(() => [...seen]).toEqual(['hung', 'gone']);
  webContents.reload();
  await expect.poll(() => [...seen]).toEqual(['hung', 'gone', 'loaded']);

  // The other window must still answer, which shows that the kill reached one renderer and not its
  // neighbour.
  expect(await bystander.page.evaluate(() => 'unharmed')).toBe('unharmed');
});

test('captures a window that is never shown, even one larger than the display', async ({ host }) => {
  const window = host.shell.windows.create({ width: 1920, height: 1080, captureOnly: true });
  await window.loadFile(host.pagePath);
  // A scale of one third turns 1920 by 1080 into 640 by 360.
  const small = await window.webContents.capturePage({ x: 0, y: 0, width: 1920, height: 1080 }, 1 / 3);
  expect(small).toMatchObject({ width: 640, height: 360 });

  window.setContentSize(1080, 1920);
  const tall = await window.webContents.capturePage({ x: 0, y: 0, width: 1080, height: 1920 });
  expect(tall).toMatchObject({ width: 1080, height: 1920 });
});
