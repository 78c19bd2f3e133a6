import { spawnSync } from 'node:child_process';
import { BROWSER, ensureTools, FFMPEG } from './setup/systemTools';

const CHECKS = ['lint', 'types', 'unused', 'unit', 'e2e'];

ensureTools(BROWSER, FFMPEG);

// Every check runs, so that one run tells all that is wrong.
const failed = CHECKS.filter((check) => {
  console.log(`\n== ${check}`);
  return spawnSync(`npm run --silent ${check}`, { stdio: 'inherit', shell: true }).status !== 0;
});

console.log(failed.length === 0 ? '\nAll checks passed.' : `\nFailed: ${failed.join(', ')}`);
process.exitCode = failed.length === 0 ? 0 : 1;
