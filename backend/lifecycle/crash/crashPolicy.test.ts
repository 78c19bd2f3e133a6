/*
 * Runs the crash policy against a fake program with a fake clock, so that budgets and grace
 * periods measured in minutes pass at once. Page deaths and hangs go through `PageRecovery`,
 * uncaught exceptions through `MainProcessErrors`, and the results are read from the fake shell
 * and page.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { fakeProgram } from '../../testing/fakeProgram';
import { MainProcessErrors } from './MainProcessErrors';
import { PageRecovery } from './PageRecovery';

const FLAG = '--after-fatal-error';
const CRASHED = { reason: 'crashed', exitCode: 1 };

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => vi.useRealTimers());

function createContext({ quitting = false } = {}) {
  return {
    ...fakeProgram(),
    isPresenting: () => false,
    isQuitting: () => quitting,
    saveBeforeFatalExit: vi.fn(),
    sendContainedNotice: vi.fn(),
  };
}

describe('a dead page', () => {
  it('is reloaded three times in any minute, and each recovery is told once', () => {
    const context = createContext();
    const page = context.mainWindow.webContents;
    const recovery = new PageRecovery(context);

    // All four deaths fall on the same fake instant: three use up the reload budget, and the
    // fourth brings the notification instead.
    for (let deaths = 0; deaths < 4; deaths++) recovery.onPageGone(page, CRASHED);
    expect(page.reload).toHaveBeenCalledTimes(3);
    expect(context.shell.desktop.showNotification).toHaveBeenCalledOnce();
    // Three reloads overwrote one pending recovery, so a single read empties it.
    expect([recovery.consumeRecovery()?.kind, recovery.consumeRecovery()]).toEqual(['recovered', null]);

    // At exactly 60000 ms the earlier reloads no longer count.
    vi.advanceTimersByTime(60_000);
    recovery.onPageGone(page, CRASHED);
    expect(page.reload).toHaveBeenCalledTimes(4);
  });

  it('is left alone when it closed cleanly, is not the workspace or the program is quitting', () => {
    const [running, quitting] = [createContext(), createContext({ quitting: true })];
    const popup = running.openWindow('handler?code=s3cret#s3cret').webContents;

    new PageRecovery(running).onPageGone(running.mainWindow.webContents, {
      reason: 'clean-exit',
      exitCode: 0,
    });
    new PageRecovery(running).onPageGone(popup, CRASHED);
    new PageRecovery(quitting).onPageGone(quitting.mainWindow.webContents, CRASHED);

    for (const page of [running.mainWindow.webContents, popup, quitting.mainWindow.webContents]) {
      expect(page.reload).not.toHaveBeenCalled();
    }
    // The closing quote right after `handler` shows that the query and fragment were cut before
    // logging.
    expect(vi.mocked(console.error).mock.calls.join()).toMatch(/handler"/);
  });
});

it('kills a page that hangs for 30 s, but waits out a second hang within half an hour', () => {
  const context = createContext();
  const page = context.mainWindow.webContents;
  new PageRecovery(context).watchForHangs(page);

  // Returns the total number of kills so far, not those of this hang alone.
  function hangFor(ms: number): number {
    page.emit('unresponsive');
    vi.advanceTimersByTime(ms);
    page.emit('responsive');
    return page.forcefullyCrashRenderer.mock.calls.length;
  }

  // At 29999 ms the page answers just before the timer fires; at 30000 ms it is killed.
  expect([hangFor(29_999), hangFor(30_000)]).toEqual([0, 1]);
  expect(context.sendContainedNotice).not.toHaveBeenCalled();

  // The total stays at 1: this hang was waited out, which is why the notice comes once the page
  // responds.
  expect(hangFor(30_000)).toBe(1);
  expect(context.sendContainedNotice).toHaveBeenCalledExactlyOnceWith('restart-needed');

  // The kill came at the end of the second hang. The third hang's 30 s, these 29 minutes and the
  // last 30 s make exactly 30 minutes, so a kill is allowed again.
  vi.advanceTimersByTime(29 * 60_000);
  expect(hangFor(30_000)).toBe(2);
});

describe('an uncaught exception', () => {
  const fail = (errors: MainProcessErrors) =>
    errors.onUncaughtException(new Error('Fault'), 'uncaughtException');

  it('relaunches once, with one flag, even when neither the page nor the checkpoint saves', async () => {
    vi.spyOn(process, 'uptime').mockReturnValue(120);
    const context = createContext();
    // `expect.unreachable` throws, which plays a failing checkpoint; `attempt` must swallow it for
    // the relaunch to follow.
    context.saveBeforeFatalExit.mockImplementation(() => expect.unreachable());
    const errors = new MainProcessErrors(context, ['main.js', FLAG, '--other']);

    // Both exceptions arrive before the clock moves, so the second finds the first still waiting
    // for the page. The 5000 ms then let the flush give up on a page that never answers.
    await Promise.all([fail(errors), fail(errors), vi.advanceTimersByTimeAsync(5000)]);

    expect(context.shell.app.relaunch).toHaveBeenCalledExactlyOnceWith({
      args: ['main.js', '--other', FLAG],
    });
    expect(context.shell.app.exit).toHaveBeenCalledExactlyOnceWith(1);
  });

  it('ends with an error box when it comes right after a relaunch and there is no window', async () => {
    // The flag is present in the test above too, but there the program had been up for 120 s and
    // had a window, so it relaunched.
    vi.spyOn(process, 'uptime').mockReturnValue(119);
    const context = createContext();
    context.mainWindow.destroy();

    await fail(new MainProcessErrors(context, [FLAG]));

    expect(context.shell.dialogs.showErrorBox).toHaveBeenCalledOnce();
    expect(context.shell.app.exit).toHaveBeenCalledWith(1);
    expect(context.shell.app.relaunch).not.toHaveBeenCalled();
  });
});
