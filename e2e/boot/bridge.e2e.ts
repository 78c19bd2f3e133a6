/*
 * Checks what a page may ask of the main process and where it may go. The first test runs the real
 * namespace factory against a recorder to learn the path and channel of the bridge's members, then
 * calls them by those paths in the live page. The other tests drive a launched app and read the
 * outcome from the page, from the addresses the harness saw opened, or from the log.
 */
import { createNamespaces } from '@shared/bridge/wiring/namespaces';
import { isRecord } from '@shared/utils/isRecord';
import { LAPTOP, PROJECTOR } from '../harness/displays';
import { expect, test } from '../harness/test';
import { logged } from './bootLog';

/** More than any channel takes, so that a handler shows itself by refusing the call, and never runs. */
const TOO_MANY_ARGUMENTS = Array<null>(20).fill(null);

/** The launch's own channels, which nothing listens to once the workspace shows, and the quit's one-time answer. */
const NOT_ALWAYS_SERVED = [
  'app:init-progress',
  'app:renderer-ready',
  'update:skip-at-launch',
  'app:flush-complete',
];

/** Heard by the output placement, which is there before the registry and takes no arguments. */
const SERVED_ELSEWHERE = ['screens:outputs-reconnected'];

interface Member {
  path: string[];
  kind: 'invoke' | 'send';
  channel: string;
}

/** Every member of the bridge that calls the main process, found by calling it against a recorder. */
function listMembers(): Member[] {
  const members: Member[] = [];
  // The recorder is told a channel but not who called it, so the walk leaves the current member's
  // path here for it to read.
  let path: string[] = [];

  const namespaces = createNamespaces(
    {
      // An async function runs at once up to its first await, so the push happens during the call,
      // while the path is still the caller's.
      invoke: async (channel) => void members.push({ path, kind: 'invoke', channel }),
      send: (channel) => void members.push({ path, kind: 'send', channel }),
      on: () => () => {},
    },
    { hasWindowFrame: true, getPathForFile: () => null },
  );

  // Descends through records and calls the functions it meets. The top keys are globals of the
  // window, so getMemory is recorded under ['appAPI', 'system', 'getMemory'].
  function visit(value: unknown, at: string[]): void {
    // Must come before the call below. The array is replaced and not changed in place, so members
    // recorded earlier keep their own path.
    path = at;
    // A function, since some members call back at once.
    if (typeof value === 'function') value(() => {});
    else if (isRecord(value)) for (const [key, child] of Object.entries(value)) visit(child, [...at, key]);
  }

  visit(namespaces, []);
  return members;
}

test('every member of the bridge reaches a handler, which checks its arguments', async ({ app, page }) => {
  const members = listMembers().filter(
    ({ channel }) => ![...NOT_ALWAYS_SERVED, ...SERVED_ELSEWHERE].includes(channel),
  );
  // With an empty or short list the loop below would pass while testing next to nothing.
  expect(members.length).toBeGreaterThan(100);

  for (const { path, kind, channel } of members) {
    const answer = await page.evaluate(
      ([path, args]) => {
        // Follows the recorded path down from the window, as the member itself cannot be passed
        // into the page.
        const member = path.reduce((owner, key) => Reflect.get(owner, key), Object(window));
        // A refused invoke rejects, and String turns the error into text that can be checked
        // outside the page.
        return Promise.resolve(member(...args)).then(JSON.stringify, String);
      },
      [path, TOO_MANY_ARGUMENTS] as const,
    );

    // An invoke carries the refusal back to its caller; a send has no reply, so its refusal has to
    // be found in the log. The soft expectation lets the loop go on to further channels after a
    // failure.
    if (kind === 'invoke') expect.soft(answer, channel).toContain(`Invalid arguments for ${channel}`);
    else await logged(app, `"channel": "${channel}"`);
  }
});

test('calls made before the gate opens run in order', async ({ page }) => {
  await page.addInitScript(() => {
    const { recordDirtyExit, consumeDirtyExit } = window.appAPI.crash;
    Object.assign(window, {
      early: Promise.all([consumeDirtyExit(), recordDirtyExit(), consumeDirtyExit(), consumeDirtyExit()]),
    });
  });
  // An init script takes effect with the next document, where it runs ahead of the page's own
  // scripts.
  await page.reload();

  // Consuming clears the mark: nothing is recorded at first (false), recording answers undefined,
  // the next call finds the mark (true) and the last finds it gone (false). If recording ran
  // first, the first answer would be true.
  expect(await page.evaluate('early')).toEqual([false, undefined, true, false]);
});

test('opens https links only, and no page or window that is not its own', async ({ app, page }) => {
  const open = (url: string) => page.evaluate((url) => window.appAPI.shell.openExternal(url), url);

  expect(await open('http://example.com/')).toEqual({ success: false, error: 'Only HTTPS URLs are allowed' });
  expect(await open('https://example.com/')).toEqual({ success: true });
  // The exact list also shows that the http address refused above was not opened.
  await expect.poll(() => app.home.opened()).toEqual(['https://example.com/']);

  await page.evaluate(() => void window.open('http://localhost:1/'));
  await logged(app, 'Blocked window.open for an address the app does not own');

  await page.evaluate(() => location.assign('http://localhost:1/'));
  await logged(app, 'Blocked navigation away from the app');
  expect(page.url()).toContain('index.html');
});

test('runs only the program’s own scripts and reaches only its own files, and a journey hears of a breach', async ({
  app,
  page,
}) => {
  const outcome = await page.evaluate(async () => {
    // An inline script added this way runs during the append, so the flag would already be set
    // when it is looked for below.
    document.head.append(Object.assign(document.createElement('script'), { text: 'window.intruder = true' }));
    // Any response counts as reached, whatever its status; a fetch that fails counts as not
    // reached.
    const reaches = (address: string) => fetch(address).then(Boolean, () => false);
    return ['intruder' in window, await reaches('index.html'), await reaches('http://localhost:1/')];
  });

  expect(outcome).toEqual([false, true, false]);
  // The breaches have to show up as unexpected problems before the next line declares them
  // expected; the other order would not prove that they are noticed.
  await expect.poll(() => app.problems.unexpected().length).toBeGreaterThan(1);
  app.problems.expect(/Content Security Policy/);
});

test('refuses the splash everything, and an output window what is the workspace’s', async ({ app }) => {
  const page = await app.launch({ displays: [LAPTOP, PROJECTOR] });
  // An output that the workspace does not manage, so that it can be sent to the splash's page below.
  await page.evaluate(({ x, y, width, height }) => {
    window.open('output-shell.html', '', `width=${width},height=${height},left=${x},top=${y}`);
  }, PROJECTOR);
  const output = await app.output(PROJECTOR);
  // Asks from whatever page the output holds at that moment: answered for the output's own page,
  // refused once the splash is loaded there.
  const getMemory = () => output.evaluate(() => window.appAPI.system.getMemory());

  expect(await getMemory()).toEqual(expect.any(Number));
  const opened = await output.evaluateHandle(() => window.open('output-shell.html'));
  // A null child, from an open that gave no window, counts as closed too.
  await expect.poll(() => opened.evaluate((child) => child?.closed ?? true)).toBe(true);
  await expect(output.evaluate(() => window.appAPI.windowControls.close())).rejects.toThrow(
    'Unauthorized window control request',
  );

  await output.setViewportSize({ width: 400, height: 300 });
  for (const theme of ['dark', 'light']) {
    // Resolved against the output's own address, so that the same window moves to the splash next
    // to it.
    await output.goto(new URL(`splash.html?theme=${theme}`, output.url()).href);
    await expect(output.locator('html')).toHaveClass(`theme-${theme}`);
    await app.screenshot(`splash-${theme}`, output);
  }
  await expect(getMemory()).rejects.toThrow('Request refused: it did not come from a Orvane window.');
});
