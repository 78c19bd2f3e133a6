/*
 * Times how long the built program takes to open and what it costs at rest, each held against a
 * blank window on the same host. Three apps are first prepared and quit: one as it starts, one
 * with a large library and one signed in. `timeLaunch` then starts plain child processes on those
 * same homes, five cases a round, and the medians of the rounds are compared as ratios, so that
 * the speed of the machine largely cancels out. Idle figures follow one at a time and come from
 * `/proc`.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { writeFiles } from '@backend/testing/writeFiles';
import { clientSettings, trustSwitch } from '@devcloud/clientSettings';
import { DevCloud } from '@devcloud/DevCloud';
import { App } from '../e2e/harness/App';
import { headlessSwitches, LAPTOP } from '../e2e/harness/displays';
import { TestHome } from '../e2e/harness/TestHome';
import { signInQuickly } from '../e2e/support/account';
import { ALL_DISPLAYS, openOutputs } from '../e2e/support/live';
import { SUPPLIED_UPDATER } from '../e2e/support/updates';
import { bundleMainProcess } from '../scripts/build/bundles';
import { DIST, ROOT } from '../scripts/build/project';
import { median, report } from './harness/measure';
import { type Idleness, measureIdleness } from './start/idle';
import { fillLibrary } from './start/largeLibrary';

const ROUNDS = 5;

/**
 * How often commit c2bc183, from before accounts, sync, AutoPilot, the store and posts, took the time and the memory of
 * this program's blank window. All were measured in turns on one idle machine, and have to be again whenever the host
 * itself changes: the blank window is its work too.
 */
const EARLIER = { opening: 2.64, memory: 1.39 };
const BLANK_PROGRAM = join(ROOT, '.cache', 'blank-program');

/**
 * What `timeLaunch` needs to know. `readyLine` is the part of an output line that stops the clock,
 * `env` wins over the shared environment, and `browserSwitch` joins the headless switches instead
 * of replacing them.
 */
interface Program {
  script: string;
  home: TestHome;
  readyLine: string;
  env?: Record<string, string>;
  browserSwitch?: string;
}

/** Runs it with no test attached, which would slow it, until it is ready and `whenReady` has seen it. */
async function timeLaunch(
  { script, home, readyLine, env, browserSwitch = '' }: Program,
  whenReady?: (pid: number) => Promise<void>,
): Promise<number> {
  // Taken before the spawn, so that the start of the process itself counts.
  const startedAt = performance.now();
  const child = spawn(process.execPath, [script], {
    stdio: ['ignore', 'pipe', 'ignore'],
    env: {
      ...process.env,
      ...home.env,
      LOG_LEVEL: 'info',
      ORVANE_BROWSER_SWITCHES: [...headlessSwitches([LAPTOP]), browserSwitch].join(' '),
      ...env,
    },
  });

  // Stays NaN when the ready line never comes, so that such a launch can't pass for a quick one.
  let elapsedMs = Number.NaN;
  createInterface({ input: child.stdout }).on('line', async (line) => {
    const isReady = line.includes(readyLine);
    // A window revealed for another reason than the ready line also ends the launch. The time then
    // stays NaN, but the program is still stopped.
    if (!isReady && !line.includes('Revealing main window')) return;

    if (isReady) elapsedMs = performance.now() - startedAt;
    // Awaited before the kill, because a measurement needs the program alive all the while.
    await whenReady?.(child.pid ?? 0);
    child.kill('SIGTERM');
  });

  // `close` comes once the process has ended and its output is shut, so the next launch never
  // overlaps this one.
  await once(child, 'close');
  return elapsedMs;
}

async function idlenessOf(program: Program): Promise<Idleness> {
  // `timeLaunch` answers only a time, so the figures leave its callback through this promise.
  const watched = Promise.withResolvers<Idleness>();
  await timeLaunch(program, async (pid) => watched.resolve(await measureIdleness(pid)));
  return watched.promise;
}

const workspaceOf = ({ home }: App): Program => ({
  script: join(DIST, 'main-chromium.js'),
  home,
  readyLine: 'Revealing main window (renderer ready)',
});

const timeWorkspace = (app: App) => timeLaunch(workspaceOf(app));

/** The same with a slide of the sample service on the screens. */
async function idlenessWithStill(): Promise<Idleness> {
  const app = new App(ALL_DISPLAYS);

  try {
    await app.launch();
    await openOutputs(app, ['MAIN', 'STREAM', 'CONFIDENCE']);
    // Puts a slide live; the wait after it makes sure that the store has one before the watching
    // starts.
    await app.page.keyboard.press('Home');
    await app.page.waitForFunction(() => __unifiedStore().live.current !== null);
    // Let go for the same reason as in `timeLaunch`: an attached test would add work to the
    // figures.
    await app.desktop.disconnect();
    return await measureIdleness(app.pid);
  } finally {
    await app.dispose();
  }
}

/** The same for someone of a church, whose cloud answers or leaves every question open. */
async function timeSignedIn(isSilent: boolean): Promise<number> {
  // Two faults, for GET and POST on every path. Each `add` gives back the function that lifts its
  // fault.
  const lifts = isSilent
    ? (['GET', 'POST'] as const).map((method) =>
        cloud.faults.add(`${method} /{rest+}`, { instead: 'silence' }),
      )
    : [];
  // The cloud's certificate is handed over twice, since Node reads it from the environment and the
  // browser takes it from a switch.
  const elapsedMs = await timeLaunch({
    ...workspaceOf(member),
    env: {
      ...clientSettings(cloud, member.line),
      NODE_EXTRA_CA_CERTS: join(member.home.path, 'cloud.pem'),
      ORVANE_UPDATER: SUPPLIED_UPDATER,
    },
    browserSwitch: trustSwitch(cloud.certificate),
  });
  // Lifted only after the program has closed; otherwise the next round's launch with an answering
  // cloud would meet silence too.
  for (const lift of lifts) lift();
  return elapsedMs;
}

await bundleMainProcess({ blank: join(import.meta.dirname, 'start', 'blankWindow.ts') }, BLANK_PROGRAM);
// Lies in `renderer-dist` beside the bundle, where the blank program looks for its page.
writeFiles(BLANK_PROGRAM, { 'renderer-dist/blank.html': '<!doctype html><title>Blank</title>' });

const blankHome = new TestHome();
const blank = { script: join(BLANK_PROGRAM, 'blank.js'), home: blankHome, readyLine: 'Blank window shown' };
const timeBlank = () => timeLaunch(blank);
const [small, large, member] = [new App(), new App(), new App()];
const cloud = await DevCloud.start();

try {
  // This time is thrown away. It gives the blank program a first start before the rounds, as the
  // launches below do for the other homes.
  await timeBlank();
  await small.launch();
  await small.quit();
  await large.launch();
  await fillLibrary(large);
  // `fillLibrary` leaves the app running, and the timed launches need its home free.
  await large.quit();
  await member.joinCloud(cloud);
  await signInQuickly(member, cloud);
  await member.quit();

  // Taken in turns, so that a busy spell of the machine weighs on all three alike.
  const rounds = [];
  for (let round = 0; round < ROUNDS; round++) {
    rounds.push({
      blank: await timeBlank(),
      small: await timeWorkspace(small),
      large: await timeWorkspace(large),
      signedIn: await timeSignedIn(false),
      unanswered: await timeSignedIn(true),
    });
  }

  // One after another, since programs that run together would take processor time from each other.
  // Each of them takes half a minute of settling and watching.
  const idleBlank = await idlenessOf(blank);
  const idleWorkspace = await idlenessOf(workspaceOf(small));
  const idleWithStill = await idlenessWithStill();

  const blankMs = median(rounds.map((round) => round.blank));
  const smallMs = median(rounds.map((round) => round.small));
  const largeMs = median(rounds.map((round) => round.large));
  const signedInMs = median(rounds.map((round) => round.signedIn));
  const unansweredMs = median(rounds.map((round) => round.unanswered));

  report('a blank window', blankMs, 'ms');
  report('a usable workspace', smallMs, 'ms');
  report('the same with 5,000 songs, 2,000 media items and 200 presets', largeMs, 'ms');
  report('workspace against blank window', smallMs / blankMs, 'times', { atMost: 4 });
  // With a blank window at 500 ms, the earlier opening is put at 500 × 2.64 = 1,320 ms, and 0.85
  // of that allows 1,122 ms. This is stricter than the limit above, which allows 2,000 ms.
  report('opening against commit c2bc183', smallMs / (blankMs * EARLIER.opening), 'times', { atMost: 0.85 });
  report('large library against sample service', largeMs / smallMs, 'times', { atMost: 1.25 });
  report('signed in against a guest', signedInMs / smallMs, 'times', { atMost: 1.15 });
  report('signed in, with a cloud that never answers', unansweredMs / smallMs, 'times', { atMost: 1.15 });
  // The two memory figures have no limit of their own; their ratio has. 1.39 × 0.95 lets the
  // workspace hold about 1.32 times what the blank window holds.
  report('memory of a blank window', idleBlank.memoryMib, 'MiB');
  report('memory of an idle workspace', idleWorkspace.memoryMib, 'MiB');
  // A blank window of the browser holds four fifths of it, so it can't shrink much further.
  report(
    'that against commit c2bc183',
    idleWorkspace.memoryMib / (idleBlank.memoryMib * EARLIER.memory),
    'times',
    { atMost: 0.95 },
  );
  report('processor use of a blank window', idleBlank.processorPercent, '% of a core');
  report('processor use of an idle workspace', idleWorkspace.processorPercent, '% of a core');
  report('processor use with a still on three screens', idleWithStill.processorPercent, '% of a core', {
    atMost: 3,
  });
} finally {
  // The blank home belongs to no `App`, so nothing else here removes it. The cloud closes last,
  // after the app that is joined to it.
  blankHome.remove();
  await Promise.all([small.dispose(), large.dispose(), member.dispose()]);
  await cloud.close();
}
