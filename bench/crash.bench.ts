/*
 * Runs the three crash benches in turn, with 100 kill rounds by default.
 */
import { damagedDatabases } from './crash/damagedDatabases';
import { diskTrouble } from './crash/diskTrouble';
import { killRounds } from './crash/killRounds';

await killRounds(Number(process.env.CRASH_ROUNDS ?? 100));
await damagedDatabases();
await diskTrouble();
