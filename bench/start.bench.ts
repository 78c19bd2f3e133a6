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
import { SUPPLIED_UPDATER } from '../e2e/support/updates';
import { bundleMainProcess } from '../scripts/build/bundles';
import { DIST, ROOT } from '../scripts/build/project';
import { median, report } from './harness/measure';
import { fillLibrary } from './start/largeLibrary';

const ROUNDS = 5;
const BLANK_PROGRAM = join(ROOT, '.cache', 'blank-program');

/** From the start of the process to the line that says it is ready, with no test attached to slow it. */
async function timeLaunch(
  script: string,
  home: TestHome,
  readyLine: string,
  { env = {}, browserSwitch = '' } = {},
): Promise<number> {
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

  let elapsedMs = Number.NaN;
  createInterface({ input: child.stdout }).on('line', (line) => {
    if (line.includes(readyLine)) elapsedMs = performance.now() - startedAt;
    if (line.includes(readyLine) || line.includes('Revealing main window')) child.kill('SIGTERM');
  });

  await once(child, 'close');
  return elapsedMs;
}

const timeWorkspace = ({ home }: App, cloud?: { env: Record<string, string>; browserSwitch: string }) =>
  timeLaunch(join(DIST, 'main-chromium.js'), home, 'Revealing main window (renderer ready)', cloud);

/** The same for someone of a church, whose cloud answers or leaves every question open. */
async function timeSignedIn(isSilent: boolean): Promise<number> {
  const lifts = isSilent
    ? (['GET', 'POST'] as const).map((method) =>
        cloud.faults.add(`${method} /{rest+}`, { instead: 'silence' }),
      )
    : [];
  const elapsedMs = await timeWorkspace(member, {
    env: {
      ...clientSettings(cloud, member.line),
      NODE_EXTRA_CA_CERTS: join(member.home.path, 'cloud.pem'),
      ORVANE_UPDATER: SUPPLIED_UPDATER,
    },
    browserSwitch: trustSwitch(cloud.certificate),
  });
  for (const lift of lifts) lift();
  return elapsedMs;
}

await bundleMainProcess({ blank: join(import.meta.dirname, 'start', 'blankWindow.ts') }, BLANK_PROGRAM);
writeFiles(BLANK_PROGRAM, { 'renderer-dist/blank.html': '<!doctype html><title>Blank</title>' });

const blankHome = new TestHome();
const timeBlank = () => timeLaunch(join(BLANK_PROGRAM, 'blank.js'), blankHome, 'Blank window shown');
const [small, large, member] = [new App(), new App(), new App()];
const cloud = await DevCloud.start();

try {
  await timeBlank();
  await small.launch();
  await small.quit();
  await large.launch();
  await fillLibrary(large);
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

  const blankMs = median(rounds.map((round) => round.blank));
  const smallMs = median(rounds.map((round) => round.small));
  const largeMs = median(rounds.map((round) => round.large));
  const signedInMs = median(rounds.map((round) => round.signedIn));
  const unansweredMs = median(rounds.map((round) => round.unanswered));

  report('a blank window', blankMs, 'ms');
  report('a usable workspace', smallMs, 'ms');
  report('the same with 5,000 songs, 2,000 media items and 200 presets', largeMs, 'ms');
  report('workspace against blank window', smallMs / blankMs, 'times', { atMost: 4 });
  report('large library against sample service', largeMs / smallMs, 'times', { atMost: 1.25 });
  report('signed in against a guest', signedInMs / smallMs, 'times', { atMost: 1.15 });
  report('signed in, with a cloud that never answers', unansweredMs / smallMs, 'times', { atMost: 1.15 });
} finally {
  blankHome.remove();
  await Promise.all([small.dispose(), large.dispose(), member.dispose()]);
  await cloud.close();
}
