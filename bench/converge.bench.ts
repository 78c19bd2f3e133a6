/*
 * Simulates a church for each seed from 1 up and counts the runs without faults. A failing seed is
 * printed with its faults, and the last report demands that all runs agree.
 */
import { simulateChurch } from '@backend/services/sync/library/testing/simulateChurch';
import { TeamLibrary } from '@devcloud/sync/TeamLibrary';
import { report } from './harness/measure';

const RUNS = Number(process.env.CONVERGE_RUNS ?? 1000);

let agreed = 0;
let items = 0;
let copies = 0;

for (let seed = 1; seed <= RUNS; seed++) {
  // A new team library keeps seeds independent.
  const outcome = await simulateChurch(seed, new TeamLibrary(Date.now));
  items += outcome.items;
  copies += outcome.copies;
  if (outcome.faults.length === 0) agreed += 1;
  else console.log(`        seed ${seed}: ${outcome.faults.join('; ')}`);
}

report('runs in which three computers agree and no word is lost', agreed, `of ${RUNS}`, { atLeast: RUNS });
report('conflicted copies for each hundred items', (copies / items) * 100, 'copies');
