import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { BROWSER, ensureTools, FFMPEG } from './setup/systemTools';

const CHECKS = ['lint', 'types', 'unused', 'unit', 'e2e'];

/** Enough for the errors that a check sums up at its end. */
const ENDING_LENGTH = 8000;

/** Prints what a check says, and answers the end of it when the check fails. */
async function runCheck(check: string): Promise<string | undefined> {
  console.log(`\n== ${check}`);
  const env = process.stdout.isTTY ? { ...process.env, FORCE_COLOR: '1' } : process.env;
  const child = spawn(`npm run --silent ${check}`, { stdio: ['inherit', 'pipe', 'pipe'], shell: true, env });

  let ending = '';
  for (const output of [child.stdout, child.stderr]) {
    output.setEncoding('utf8').on('data', (text: string) => {
      process.stdout.write(text);
      ending = (ending + text).slice(-ENDING_LENGTH);
    });
  }
  const [status] = await once(child, 'close');
  return status === 0 ? undefined : ending;
}

ensureTools(BROWSER, FFMPEG);

// Every check runs, so that one run tells all that is wrong.
const failures = new Map<string, string>();
for (const check of CHECKS) {
  const ending = await runCheck(check);
  if (ending !== undefined) failures.set(check, ending);
}

// The last check prints hundreds of lines, which would bury what an earlier one had to say.
for (const [check, ending] of failures) console.log(`\n== The end of ${check}, which failed\n${ending}`);
console.log(failures.size === 0 ? '\nAll checks passed.' : `\nFailed: ${[...failures.keys()].join(', ')}`);
process.exitCode = failures.size === 0 ? 0 : 1;
