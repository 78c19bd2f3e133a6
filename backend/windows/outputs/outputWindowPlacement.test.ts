/*
 * Runs the whole output window wiring on a fake desk of screens with fake timers. Each test opens
 * windows as the workspace would, changes displays, bounds or pages, and advances the clock past
 * the delays of OutputPlacement, the removal check and DeadOutputSweeper. The amounts advanced
 * follow those delays, such as 150 ms for a placement and 1000 ms for a removal to settle, so a
 * change to one of them can break the steps here.
 */
import { pathToFileURL } from 'node:url';
import type { ShellDisplay } from '@shell/displays';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fakeDesk, screenAt } from '../../services/displays/testing/fakeDesk';
import { currentAppPagePolicy } from '../mainWindowLoader';
import { OutputRenderQualityController } from './OutputRenderQualityController';
import { attachOutputWindowPlacement } from './outputWindowPlacement';
import { PresentationActivity } from './presentationActivity';

const LEFT = screenAt(2, -1920, { scaleFactor: 2 });
const RIGHT = screenAt(3, 1920);

const advance = vi.advanceTimersByTime;

function placementOn(platform: NodeJS.Platform = 'darwin') {
  const desk = fakeDesk(LEFT, RIGHT);
  const { shell, mainWindow } = desk;
  const pagePolicy = currentAppPagePolicy(shell.app);
  const outputRenderQuality = new OutputRenderQualityController(shell);
  const presentationActivity = new PresentationActivity(shell.power);
  attachOutputWindowPlacement(mainWindow, {
    shell,
    platform,
    pagePolicy,
    presentationActivity,
    outputRenderQuality,
  });

  // Imitates a window opened by the workspace: created hidden, then announced through
  // did-create-window. Its address must be that of the output page, or the placement ignores it
  // and the quality controller does not find it.
  function open({ bounds }: ShellDisplay, hash = '') {
    const window = shell.windows.create({ show: false });
    window.webContents.url = pathToFileURL(pagePolicy.outputShellPath).href + hash;
    mainWindow.webContents.emit('did-create-window', window, {
      url: window.webContents.url,
      options: bounds,
    });
    return window;
  }

  return { ...desk, open, outputRenderQuality };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a window shows only once it is on its display, and is put back whenever it slides off', () => {
  // The third miss in a row is logged as an error, which is expected here.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { open, shell } = placementOn();
  const window = open(LEFT);
  const laptop = shell.displays.getPrimaryDisplay().bounds;
  let boundsWhenShown: unknown;
  window.once('show', () => {
    boundsWhenShown = window.getBounds();
  });

  advance(150);
  expect(boundsWhenShown).toEqual(LEFT.bounds);
  expect(window.isAlwaysOnTop()).toBe(true);
  expect(window.webContents.setBackgroundThrottling).toHaveBeenLastCalledWith(false);
  // On macOS a window joins every Space only from where it is.
  expect(window.showOnAllWorkspaces).not.toHaveBeenCalled();
  // The second 150 ms is the wait before verify(), which joins the window to every Space once it
  // is found on its display.
  advance(150);
  expect(window.showOnAllWorkspaces).toHaveBeenCalled();

  const places = Array.from({ length: 5 }, () => {
    window.setBounds(laptop);
    advance(150);
    return window.getBounds().x;
  });
  // The first three moves are undone after 150 ms each. With three failures counted, the wait
  // becomes 5000 ms, so the fourth and fifth find the window still on the laptop, at x 0.
  expect(places).toEqual([-1920, -1920, -1920, 0, 0]);
  advance(5000);
  expect(window.getBounds()).toEqual(LEFT.bounds);
});

test('a window follows its display through a change of mode, even one that is reported as a removal', () => {
  const { open, connect, shell, outputRenderQuality } = placementOn();
  outputRenderQuality.setDisplayLevel(RIGHT.id, '720p');
  const window = open(RIGHT);
  const small = { ...RIGHT, bounds: { ...RIGHT.bounds, width: 1280, height: 720 } };
  const density = () => window.webContents.setDeviceScaleFactor.mock.lastCall?.[0];
  advance(1000);
  expect(density()).toBe(2 / 3);

  connect(LEFT, small);
  // The system moves the window by itself, too.
  advance(50);
  // This restarts the 150 ms wait that the change of mode began, so the placement is late but not
  // lost.
  window.setBounds({ ...RIGHT.bounds, x: RIGHT.bounds.x + 100 });
  advance(150);
  // A 720-high screen has nothing to lower for '720p', hence null.
  expect([window.getBounds(), density()]).toEqual([small.bounds, null]);

  connect(LEFT);
  expect(window.isVisible()).toBe(false);
  connect(LEFT, RIGHT);
  window.setBounds(LEFT.bounds);
  advance(150);
  expect([window.isVisible(), window.getBounds()]).toEqual([true, RIGHT.bounds]);

  // Only the event is sent, and the display stays listed. The check after 1000 ms therefore finds
  // it back, keeps its level and places the hidden window again.
  shell.displays.emit('display-removed', RIGHT);
  expect(window.isVisible()).toBe(false);
  advance(2000);
  expect([window.isVisible(), density()]).toEqual([true, 2 / 3]);
});

test('"Show desktop" does not take the slides off the projector', () => {
  const { open } = placementOn('win32');
  const window = open(LEFT);
  advance(1000);

  window.isMinimized.mockReturnValue(true);
  // Hidden by the system and not through the display map, so the window still counts as placed,
  // and verify() shows it again.
  window.hide();
  window.emit('minimize');
  advance(150);
  expect(window.isVisible()).toBe(true);
});

test('a window goes to the display that it is for, though another one is in its place by now', () => {
  const { open, connect } = placementOn();
  const movedOn = { ...RIGHT, bounds: { ...RIGHT.bounds, x: 3840 } };
  connect(LEFT, screenAt(4, 1920), movedOn);

  // The bounds are the old ones, where screen 4 now is, so only the id in the address leads to the
  // right display.
  const window = open(RIGHT, `#display=${RIGHT.id}`);
  advance(1000);
  expect([window.isVisible(), window.getBounds()]).toEqual([true, movedOn.bounds]);
});

test('an unplug hides the windows of that display alone, and Windows rescues no output', () => {
  const { open, connect, shell } = placementOn('win32');
  const [lost, kept] = [open(LEFT), open(RIGHT)];
  // Not announced through did-create-window, so it has no entry in the display map and the rescue
  // treats it as an ordinary window.
  const popup = shell.windows.create(LEFT.bounds);
  advance(1000);

  // The display goes before this one's 150 ms are over, so its placement finds no bounds and
  // leaves it hidden.
  const notYetShown = open(LEFT);
  connect(RIGHT);
  expect(lost.isVisible()).toBe(false);

  const openedTooLate = open(LEFT);
  advance(1000);
  expect([kept, notYetShown, openedTooLate].map((window) => window.isVisible())).toEqual([
    true,
    false,
    false,
  ]);
  expect([lost.getBounds().x, popup.getBounds().x]).toEqual([-1920, 0]);
});

test('after a reload, a dead window closes only behind its replacement or on the word of the workspace', () => {
  const { open, mainWindow, shell } = placementOn();
  const [replaced, unwanted] = [open(LEFT), open(RIGHT)];
  const report = (sender = mainWindow.webContents) =>
    shell.messaging.deliver({ sender, senderFrame: null }, 'screens:outputs-reconnected', []);
  advance(1000);

  mainWindow.webContents.emit('did-start-navigation', { url: '', isMainFrame: true, isSameDocument: false });
  mainWindow.webContents.emit('did-finish-load');
  const replacement = open(LEFT);
  // A report from an output must be ignored. If it counted, the unwanted window would close within
  // the next 600 ms.
  report(replacement.webContents);

  // The replacement shows at 150 ms and has settled at 650 ms, with the sweep at 660 ms: 600 is
  // too early, 1000 is enough.
  advance(600);
  expect(replaced.isDestroyed()).toBe(false);
  advance(400);
  expect([replaced.isDestroyed(), unwanted.isDestroyed()]).toEqual([true, false]);

  report();
  advance(1000);
  expect([unwanted.isDestroyed(), replacement.isDestroyed()]).toEqual([true, false]);
});

test('a level holds for its display, only ever lowers the density, and ends with the display', () => {
  const { open, connect, outputRenderQuality } = placementOn();
  const densityOf = (window: ReturnType<typeof open>) =>
    window.webContents.setDeviceScaleFactor.mock.lastCall?.[0];

  outputRenderQuality.setDisplayLevel(LEFT.id, '720p');
  const windows = [open(LEFT), open(RIGHT)];
  advance(150);
  outputRenderQuality.setDefaultLevel('1080p');
  expect(windows.map(densityOf)).toEqual([2 / 3, null]);

  connect(RIGHT);
  // The full second lets the removal check run and drop the level. Were the display back sooner,
  // it would keep its '720p'.
  advance(1000);
  connect(LEFT, RIGHT);
  const onReusedId = open(LEFT);
  advance(150);
  // The default '1080p' gives 1 at scale 2; the old level would have given 2/3.
  expect(densityOf(onReusedId)).toBe(1);
});
