import { randomInt } from 'node:crypto';
import { setTimeout as delay } from 'node:timers/promises';
import { App } from '../../e2e/harness/App';
import { skipSampleService } from '../../e2e/support/liveService';
import { report, timeMs } from '../harness/measure';
import { reportProgress } from '../harness/progress';
import { reportFaults } from '../harness/reportFaults';
import { findDamage, readStored } from './inspect';
import { Ledger } from './Ledger';
import { WORK } from './work';

const LONGEST_WORK_MS = 1500;
const ROUNDS_PER_KILLED_START = 5;
const LOG_LINES_OF_A_FAILURE = 60;

/** Answers what the program refused while it was still alive. */
async function workUntilKilled(app: App, ledger: Ledger): Promise<string[]> {
  const refusals: string[] = [];
  let isKilled = false;

  const working = WORK.map(async (work) => {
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

/** Kills the program at a random moment of its work, and now and then again while it is recovering. */
export async function killRounds(rounds: number): Promise<void> {
  const app = new App();
  const ledger = new Ledger();
  const [lost, damaged, refused]: [string[], string[], string[]] = [[], [], []];
  let reopened = 0;

  try {
    skipSampleService(app);
    await app.launch();
    let startMs = 0;

    for (let round = 1; round <= rounds; round++) {
      refused.push(...(await workUntilKilled(app, ledger)));

      if (round % ROUNDS_PER_KILLED_START === 0) {
        await app.start();
        await delay(Math.random() * startMs);
        await app.kill();
      }
      damaged.push(...findDamage(app));

      await app.start();
      startMs = await timeMs(() => app.workspace());
      lost.push(...ledger.settle(await readStored(app)));
      reopened += 1;
      reportProgress(round, rounds, 'rounds');
    }
  } catch (error) {
    console.error(app.log.slice(-LOG_LINES_OF_A_FAILURE).join('\n'));
    throw error;
  } finally {
    report('launches that opened after kill -9', reopened, 'launches', { atLeast: rounds });
    report('changes acknowledged as saved', ledger.acknowledged, 'changes', { atLeast: rounds });
    reportFaults('acknowledged changes that were lost', lost);
    reportFaults('damaged databases', [...new Set(damaged)]);
    reportFaults('work that was refused', refused);
    reportFaults('uncaught errors and failed start-up steps', app.problems.unexpected());
    await app.dispose();
  }
}
