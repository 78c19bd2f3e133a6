/*
 * Checks how AppLifecycle ends the program: which questions it asks, when the page saves, and in
 * what order the last changes, the seat, the clean-up and the quit or installer follow. Each test
 * builds a fake program with start, triggers a quit through the window, the app, a signal or a
 * system event, and plays the page by posting messages back. Fake timers stand in for real
 * waiting, so settle decides how far the lifecycle gets before the next check. The order of pushed
 * channels shows what the page was asked.
 */
import type { LastChanges } from '@shared/bridge/sync';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { fakeProgram } from '../testing/fakeProgram';
import { AppLifecycle } from './AppLifecycle';

/**
 * Button positions, as the message box reports the operator's choice by index.
 */
const QUIT = 0;
const STAY = 1;
const FLUSH = 'flush-before-quit';
const EDITOR_QUESTION = 'quit-editor-guard-check';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/**
 * With 0 it still lets pending promises run, which is enough for steps that wait on no timer.
 */
const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

function start({ presenting = false, isDevelopment = false, launching = false } = {}) {
  const { shell, registry, mainWindow } = fakeProgram();
  // Stands for an audience window. It counts as an output when presenting is set, and starts on
  // top so tests can see it lowered and raised.
  const output = shell.windows.create({ alwaysOnTop: true });
  const cleanUp = vi.fn();
  const leaveUpdateForLater = vi.fn();
  // Succeeds by default, so tests that are not about last changes get no question about them.
  const sendLastChanges = vi.fn(async (): Promise<LastChanges> => 'sent');
  const releaseSeat = vi.fn(async () => {});

  const lifecycle = new AppLifecycle({
    shell,
    registry,
    mainWindow,
    isDevelopment,
    makeRoom: () => {},
    cleanUp,
    leaveUpdateForLater,
    sendLastChanges,
    releaseSeat,
    isLaunching: () => launching,
    getOutputWindows: () => (presenting ? [output] : []),
  });
  return {
    shell,
    mainWindow,
    output,
    lifecycle,
    cleanUp,
    leaveUpdateForLater,
    sendLastChanges,
    releaseSeat,
    pushed: () => mainWindow.webContents.pushedChannels(),
  };
}

it('lets the page save once and cleans up once, however often the quit is asked for', async () => {
  const { shell, mainWindow, lifecycle, cleanUp, pushed } = start();

  mainWindow.close();
  await settle();
  mainWindow.close();
  lifecycle.requestQuit('again');
  // One millisecond short of the five seconds after which a quit goes on without the page's
  // answer. A single flush by then shows that the repeated requests were merged.
  await settle(4999);
  expect(pushed()).toEqual([FLUSH]);
  expect(cleanUp).not.toHaveBeenCalled();

  mainWindow.post('app:flush-complete');
  await settle();
  expect(cleanUp).toHaveBeenCalledOnce();
  expect([mainWindow.isDestroyed(), shell.app.hasQuit]).toEqual([true, true]);
});

it.each(['keeps editing', 'never answers'])(
  'raises the outputs again when the operator %s',
  async (choice) => {
    const { shell, mainWindow, output, lifecycle, pushed } = start({ presenting: true });
    shell.dialogs.showMessageBox.mockResolvedValue(QUIT);
    // Marks a design as unsaved, which adds the editor question after the one about the
    // presentation.
    mainWindow.post('app:preset-editor-dirty', true);

    shell.app.quit();
    await settle();
    // Lowered while a question is open, as an output on top could cover it.
    expect(output.isAlwaysOnTop()).toBe(false);

    if (choice === 'keeps editing') mainWindow.post('app:quit-editor-guard-result', false);
    // An answer needs no time to pass. Silence has to run out first, and a minute is more than
    // that takes.
    await settle(choice === 'keeps editing' ? 0 : 60_000);
    expect([output.isAlwaysOnTop(), lifecycle.isQuitting()]).toEqual([true, false]);

    shell.app.quit();
    await settle();
    mainWindow.post('app:quit-editor-guard-result', true);
    await settle();
    // The first attempt stops at the editor question. The second asks it again, gets a yes and
    // goes on to the flush, which makes three messages and two message boxes.
    expect(pushed()).toEqual([EDITOR_QUESTION, EDITOR_QUESTION, FLUSH]);
    expect(shell.dialogs.showMessageBox).toHaveBeenCalledTimes(2);
  },
);

it('forgets an unsaved design whose page has been reloaded', async () => {
  const { mainWindow, pushed } = start();
  mainWindow.post('app:preset-editor-dirty', true);
  // A reloaded page has lost the design it reported, so the quit goes straight to saving with no
  // editor question.
  mainWindow.webContents.emit('did-navigate', mainWindow.webContents.url);

  mainWindow.close();
  await settle();
  expect(pushed()).toEqual([FLUSH]);
});

it('is never trapped by a question that cannot be shown', async () => {
  // Keeps the expected error out of the test output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { shell, mainWindow } = start({ presenting: true });
  shell.dialogs.showMessageBox.mockRejectedValue(new Error('No dialogs'));

  mainWindow.close();
  // The page does not answer the flush here, so the five seconds cover that wait too. A rejected
  // dialog counts as leave to quit.
  await settle(5000);
  expect(shell.dialogs.showMessageBox).toHaveBeenCalledOnce();
  expect(shell.app.hasQuit).toBe(true);
});

it('asks, saves and cleans up before an installer starts, which may end the program at once', async () => {
  const { shell, mainWindow, lifecycle, cleanUp } = start({ presenting: true });
  const install = vi.fn();

  // The first request is turned down and the second accepted, so the same installer is offered
  // twice.
  shell.dialogs.showMessageBox.mockResolvedValueOnce(STAY).mockResolvedValueOnce(QUIT);
  lifecycle.requestQuit('update', install);
  await settle(5000);
  expect([mainWindow.isDestroyed(), lifecycle.isQuitting()]).toEqual([false, false]);

  lifecycle.requestQuit('update', install);
  await settle();
  // Agreeing is not enough: the installer has to wait until the page has saved.
  expect(install).not.toHaveBeenCalled();
  mainWindow.post('app:flush-complete');
  await settle();
  expect(cleanUp).toHaveBeenCalledBefore(install);
  // The installer runs once, and the lifecycle leaves ending the program to it, so no quit of its
  // own is recorded.
  expect([install.mock.calls.length, shell.app.hasQuit]).toEqual([1, false]);
});

it.each<[string, (program: ReturnType<typeof start>) => void]>([
  ['the system', ({ shell }) => shell.app.quit()],
  ['a signal', ({ lifecycle }) => lifecycle.requestQuit('SIGTERM')],
  ['a shutdown', ({ mainWindow }) => mainWindow.emit('query-session-end', { preventDefault() {} })],
])('ends the session in order, and at once, when %s quits it on the splash', (_who, quit) => {
  const program = start({ launching: true });
  quit(program);

  // There is no settle before this check, so the clean-up must happen within the quit call itself.
  // No channel is pushed, as the page is not yet there to save.
  expect(program.cleanUp).toHaveBeenCalledOnce();
  expect([program.pushed(), program.shell.app.hasQuit]).toEqual([[], true]);
});

describe('last changes that the cloud does not get', () => {
  const TRY_AGAIN = 0;

  /** Quits a program whose page saves at once. */
  async function quitUnsent(
    { shell, mainWindow, sendLastChanges }: ReturnType<typeof start>,
    quit?: () => void,
  ) {
    sendLastChanges.mockResolvedValue('left-behind');
    // A promise that stays open plays an operator who does not answer. A test that wants an answer
    // queues it with mockReturnValueOnce beforehand, and that one is used first.
    shell.dialogs.showMessageBox.mockReturnValue(new Promise(() => {}));
    (quit ?? (() => mainWindow.close()))();
    await settle();
    mainWindow.post('app:flush-complete');
    await settle();
  }

  it('are sent again if the operator wants that, before another computer can have the seat', async () => {
    const program = start();
    const { shell, mainWindow, sendLastChanges, releaseSeat, cleanUp, pushed } = program;
    const answer = Promise.withResolvers<number>();
    shell.dialogs.showMessageBox.mockReturnValueOnce(answer.promise);
    await quitUnsent(program);
    // The changes were tried once, and the seat is still held while the question is open.
    expect([sendLastChanges.mock.calls.length, releaseSeat.mock.calls.length]).toEqual([1, 0]);

    sendLastChanges.mockResolvedValue('sent');
    // Trying again starts with another flush, so the second send waits until the page reports that
    // it has saved.
    answer.resolve(TRY_AGAIN);
    await settle();
    // The page may have to claim its seat anew first.
    expect([pushed(), sendLastChanges.mock.calls.length]).toEqual([[FLUSH, FLUSH], 1]);
    mainWindow.post('app:flush-complete');
    await settle();
    expect(sendLastChanges).toHaveBeenCalledTimes(2);
    expect(releaseSeat).toHaveBeenCalledBefore(cleanUp);
    expect(shell.app.hasQuit).toBe(true);
  });

  it('are sent without a question once the page has claimed a seat anew whose claim had lapsed', async () => {
    const program = start();
    // The first send reports a lapsed claim, and the second falls back to the default, which is
    // sent.
    program.sendLastChanges.mockResolvedValueOnce('unclaimed');
    program.mainWindow.close();
    // Round one sees one flush and answers it, which leads to the unclaimed result. Round two sees
    // the second flush with the seat still not released, and its answer leads to the send that
    // succeeds.
    for (let flushes = 1; flushes <= 2; flushes += 1) {
      await settle();
      expect([program.pushed().length, program.releaseSeat.mock.calls.length]).toEqual([flushes, 0]);
      program.mainWindow.post('app:flush-complete');
    }
    await settle();
    expect(program.shell.dialogs.showMessageBox).not.toHaveBeenCalled();
    expect([program.sendLastChanges.mock.calls.length, program.shell.app.hasQuit]).toEqual([2, true]);
  });

  it('hold the end up for half a minute when nobody answers', async () => {
    const program = start();
    await quitUnsent(program);
    // 29 seconds pass with the program still running, and one more completes the 30 after which it
    // quits unasked.
    await settle(29_000);
    expect(program.shell.app.hasQuit).toBe(false);

    await settle(1000);
    expect(program.releaseSeat).toHaveBeenCalledOnce();
    expect(program.shell.app.hasQuit).toBe(true);
  });

  it.each<[string, (program: ReturnType<typeof start>) => void]>([
    [
      'without a network',
      ({ shell, mainWindow }) => {
        // Trying again would be pointless offline, so the quit goes on although the changes stay
        // behind.
        shell.network.isOnline.mockReturnValue(false);
        mainWindow.close();
      },
    ],
    [
      'when macOS shuts down',
      ({ shell }) => {
        // The power event comes before the quit and marks it as a shutdown, so the same app.quit
        // raises no question.
        shell.power.emit('shutdown');
        shell.app.quit();
      },
    ],
    [
      'when Windows shuts down',
      ({ mainWindow }) => mainWindow.emit('query-session-end', { preventDefault() {} }),
    ],
  ])('are no question %s', async (_when, quit) => {
    const program = start();
    await quitUnsent(program, () => quit(program));
    expect(program.shell.dialogs.showMessageBox).not.toHaveBeenCalled();
    expect(program.shell.app.hasQuit).toBe(true);
  });
});

it('refuses only an implicit quit in a development run', async () => {
  const { shell, lifecycle } = start({ isDevelopment: true });

  // Five seconds would be enough for an accepted quit to finish without the page, so a program
  // still running has refused it.
  shell.app.quit();
  await settle(5000);
  expect(shell.app.hasQuit).toBe(false);

  lifecycle.requestQuit('SIGINT');
  await settle(5000);
  expect(shell.app.hasQuit).toBe(true);
});

it('still cleans up and quits when the window is destroyed without a close', () => {
  const { shell, mainWindow, cleanUp } = start();
  mainWindow.destroy();

  // Checked without settling: the window is gone, so there is no page to wait for.
  expect(cleanUp).toHaveBeenCalledOnce();
  expect(shell.app.hasQuit).toBe(true);
});

it('holds a system shutdown up until the page has saved, and then starts no installer', async () => {
  const { shell, mainWindow, lifecycle, cleanUp, leaveUpdateForLater, pushed } = start({
    isDevelopment: true,
  });
  const query = { preventDefault: vi.fn() };
  // An installer is already waiting when the shutdown arrives, and the test fails if it is ever
  // called.
  lifecycle.requestQuit('update', () => expect.unreachable());

  mainWindow.emit('query-session-end', query);
  await settle();
  // Preventing the event is what gives the page time to save before the system ends the session.
  expect(query.preventDefault).toHaveBeenCalledOnce();
  expect(pushed()).toEqual([FLUSH]);
  expect(cleanUp).not.toHaveBeenCalled();

  mainWindow.post('app:flush-complete');
  await settle();
  // The update is put off, not dropped without notice, and the quit then ends the app itself.
  expect(leaveUpdateForLater).toHaveBeenCalledOnce();
  expect(cleanUp).toHaveBeenCalledOnce();
  expect(shell.app.hasQuit).toBe(true);
});

it('installs an update also after a shutdown that another program has called off', async () => {
  const { shell, mainWindow, lifecycle } = start();
  const install = vi.fn();
  shell.power.emit('shutdown');
  // Two minutes without an end to the session, after which the earlier shutdown must no longer
  // stop an installer.
  await settle(120_000);

  lifecycle.requestQuit('update', install);
  await settle();
  mainWindow.post('app:flush-complete');
  await settle();
  expect(install).toHaveBeenCalledOnce();
});

it('keeps a live presentation through a shutdown, and cleans up at once when that is forced', async () => {
  const { shell, mainWindow, output, cleanUp } = start({ presenting: true });
  shell.dialogs.showMessageBox.mockReturnValue(new Promise(() => {}));

  mainWindow.emit('query-session-end', { preventDefault() {} });
  // The question stays unanswered for a minute, and silence must not close what the audience sees.
  await settle(60_000);
  expect(output.isDestroyed()).toBe(false);

  // The session is ending now, so the clean-up has to be done before emit returns, with no time
  // left for a question or a save.
  mainWindow.emit('session-end');
  expect(cleanUp).toHaveBeenCalledOnce();
});
