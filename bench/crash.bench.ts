import { diskTrouble } from './crash/diskTrouble';
import { killRounds } from './crash/killRounds';

await killRounds(Number(process.env.CRASH_ROUNDS ?? 100));
await diskTrouble();
