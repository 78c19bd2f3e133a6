import { randomInt } from 'node:crypto';
import { setTimeout as delay } from 'node:timers/promises';
import { DevCloud } from '@devcloud/DevCloud';
import { App } from '../../e2e/harness/App';
import { report, timeMs } from '../harness/measure';
import { reportProgress } from '../harness/progress';
import { reportFaults } from '../harness/reportFaults';
import { startStorm } from '../weather/storm';
import { beginWork } from './beginWork';
import { findCloudFaults } from './cloudFaults';
import { findDamage, readStored } from './inspect';
import { Ledger } from './Ledger';
import { SERVICE_WORK, workInCloud } from './serviceWork';
import { WORK, type Work } from './work';

const LONGEST_WORK_MS = 1500;
const ROUNDS_PER_KILLED_START = 5;
const ROUNDS_PER_STORM = 2;
/**
 * Where a refusal costs nothing. Elsewhere it is final: it signs people out, drops usage events, and leaves posts to be
 * made by hand.
 */
const STORMY_PATHS = ['/api/sync/{rest+}', '/api/v1/store/{rest+}', '/storage/{rest+}'] as const;
/** Longer than anything waits until it is sent again. */
const ALL_DUE_MS = 20 * 60_000;
const LOG_LINES_OF_A_FAILURE = 60;

/** Answers what the program refused while it was still alive. */
async function workUntilKilled(app: App, ledger: Ledger, works: readonly Work[]): Promise<string[]> {
  const refusals: string[] = [];
  let isKilled = false;

  const working = works.map(async (work) => {
    while (!isKilled) {
      await work(app, ledger).catch((error) => isKilled || refusals.push(`${work.name}: ${error}`));
    }
  });

  await delay(randomInt(LONGEST_WORK_MS));
  isKilled = true;
  await app.kill();
  await Promise.all(working);
  return refusals;
}

/**
 * Kills the program at a random moment of its work, and now and then again while it is recovering. It is signed in, so
 * that sync is at work too, every other time in a cloud that fails it.
 */
export async function killRounds(rounds: number): Promise<void> {
  const cloud = await DevCloud.start();
  const app = new App();
  const ledger = new Ledger();
  const [lost, damaged, refused]: [string[], string[], string[]] = [[], [], []];
  const reportedEvents: string[] = [];
  const works = [...WORK, ...SERVICE_WORK, ...workInCloud(cloud, reportedEvents)];
  let reopened = 0;

  try {
    await beginWork(app, cloud, ledger);
    let startMs = 0;

    for (let round = 1; round <= rounds; round++) {
      const endStorm = round % ROUNDS_PER_STORM === 0 ? startStorm(cloud, STORMY_PATHS) : () => {};
      refused.push(...(await workUntilKilled(app, ledger, works)));

      if (round % ROUNDS_PER_KILLED_START === 0) {
        await app.start();
        await delay(Math.random() * startMs);
        await app.kill();
      }
      damaged.push(...findDamage(app));

      await app.start();
      startMs = await timeMs(() => app.workspace());
      lost.push(...ledger.settle(await readStored(app)));
      endStorm();
      reopened += 1;
      reportProgress(round, rounds, 'rounds');
    }
    app.advanceClock(ALL_DUE_MS);
    await app.relaunch();
    reportFaults(
      'differences from the cloud once all is quiet',
      await findCloudFaults(app, cloud, reportedEvents),
    );
  } catch (error) {
    console.error(app.log.slice(-LOG_LINES_OF_A_FAILURE).join('\n'));
    throw error;
  } finally {
    report('launches that opened after kill -9', reopened, 'launches', { atLeast: rounds });
    report('changes acknowledged as saved', ledger.acknowledged, 'changes', { atLeast: rounds });
    report('requests to the cloud', cloud.requests.length, 'requests', { atLeast: rounds });
    reportFaults('acknowledged changes that were lost, or came twice', lost);
    reportFaults('damaged files', [...new Set(damaged)]);
    reportFaults('work that was refused', refused);
    reportFaults('uncaught errors and failed start-up steps', app.problems.unexpected());
    await app.dispose();
    await cloud.close();
  }
}
