/*
 * Drives the sign-in return over real HTTP on the loopback address: the fake main window starts a
 * listener, `fetch` plays the browser, and the sends recorded on the window's page show what was
 * passed on. `program` builds a fresh fake for each test and gives it the helpers `start` and
 * `returned`.
 */
import { browserReturnChannels } from '@shared/bridge/account';
import { afterEach, expect, test, vi } from 'vitest';
import { fakeProgram } from '../../testing/fakeProgram';
import { registerBrowserReturnChannels } from './browserReturnChannels';

/**
 * Holds the clean-up that the latest `program` registered, so that a port left open by a test is
 * closed after it.
 */
let quit = () => {};
afterEach(() => quit());

function program() {
  const { shell, registry, mainWindow, getMainWindow, openWindow } = fakeProgram();
  registerBrowserReturnChannels(registry, {
    shell,
    getMainWindow,
    onQuit: (_name, cleanUp) => {
      quit = cleanUp;
    },
  });

  async function start(expectedState = 'right') {
    const { ok, port, redirectUri } = Object(
      await mainWindow.invoke('auth:loopback:start', { expectedState }),
    );
    expect({ ok, redirectUri }).toEqual({ ok: true, redirectUri: `http://127.0.0.1:${port}/callback` });

    return (path: string, init?: RequestInit) => fetch(`http://127.0.0.1:${port}${path}`, init);
  }
  // Filters the recorded sends by channel name, so that other messages to the page do not count as
  // a return.
  const returned = () =>
    mainWindow.webContents.send.mock.calls.flatMap(([channel, payload]) =>
      channel === browserReturnChannels.onLoopbackCallback.name ? [payload] : [],
    );

  return { mainWindow, openWindow, start, returned };
}

test('whatever is not this sign-in’s return gets one neutral page and changes nothing', async () => {
  const { start, returned } = program();
  const request = await start();
  const pages = new Set<string>();

  // `wrong` is as long as `right` and `wrong-length` is not, so both kinds of mismatch are tried.
  for (const [path, method, status] of [
    ['/callback?state=right&code=1', 'POST', 405],
    ['/?state=right&code=1', 'GET', 404],
    ['/callback?code=1', 'GET', 400],
    ['/callback?state=wrong&code=1', 'GET', 400],
    ['/callback?state=wrong-length&code=1', 'GET', 400],
    ['/callback?state=right', 'GET', 400],
  ] as const) {
    const response = await request(path, { method });
    expect(response.status, `${method} ${path}`).toBe(status);
    pages.add(await response.text());
  }
  // Six requests, one distinct body: a set of size 1 shows that the page does not tell which check
  // failed.
  expect([pages.size, returned()]).toEqual([1, []]);

  // The same listener must still accept the right return after six refusals. The `%20` in the code
  // reaches the page as a space.
  expect(await (await request('/callback?state=right&code=one%20time')).text()).toContain(
    "You're signed in.",
  );
  await vi.waitFor(() => expect(returned()).toEqual([{ state: 'right', code: 'one time' }]));
  // The port closes after the accepted return, so a replay fails to connect and gets no status at
  // all.
  await expect(request('/callback?state=right&code=replayed')).rejects.toThrow('fetch failed');
});

test('passes on the browser’s own refusal', async () => {
  const { start, returned } = program();
  const request = await start();

  expect(await (await request('/callback?state=right&error=denied')).text()).toContain('finish signing in');
  await vi.waitFor(() => expect(returned()).toEqual([{ state: 'right', error: 'denied' }]));
});

test('closes the port when a new sign-in begins, the page stops it or the page is gone', async () => {
  const { mainWindow, start } = program();

  const first = await start();
  const second = await start('another');
  await expect(first('/')).rejects.toThrow();
  // Even a 404 proves the point here: the second listener is alive and answering on its own port.
  expect((await second('/')).status).toBe(404);

  await mainWindow.invoke('auth:loopback:stop');
  await expect(second('/')).rejects.toThrow();

  const third = await start();
  mainWindow.webContents.emit('render-process-gone', { reason: 'crashed', exitCode: 1 });
  await expect(third('/')).rejects.toThrow();
});

test('opens no port without a state, or for another window', async () => {
  const { mainWindow, openWindow } = program();
  const output = openWindow('output-shell.html');

  expect([
    await mainWindow.invoke('auth:loopback:start', {}),
    await output.invoke('auth:loopback:start', { expectedState: 'right' }),
  ]).toEqual([
    { ok: false, error: 'missing-state' },
    { ok: false, error: 'unauthorized' },
  ]);
});
