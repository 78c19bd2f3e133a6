/*
 * Runs the benchmarks of the bench folder, either those named on the command line or all of them.
 * Names are checked before the build, so a typing error costs no waiting, and failures are
 * gathered for the exit code.
 */
import { spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { buildProgram } from './build/buildProgram';
import { ROOT } from './build/project';

const SUFFIX = '.bench.ts';
const folder = join(ROOT, 'bench');

const known = readdirSync(folder)
  .filter((file) => file.endsWith(SUFFIX))
  .map((file) => file.slice(0, -SUFFIX.length));
const asked = process.argv.slice(2);

const unknown = asked.filter((name) => !known.includes(name));
if (unknown.length > 0) {
  console.error(`There is no benchmark named ${unknown.join(', ')}. Choose from: ${known.join(', ')}.`);
  process.exit(1);
}

await buildProgram();

// Each in a process of its own, so that none inherits another's heap or warm code.
const failed = (asked.length > 0 ? asked : known).filter((name) => {
  console.log(`\n${name}`);
  const args = ['--expose-gc', '--import', 'tsx', join(folder, name + SUFFIX)];
  // spawnSync waits for the run to end, so no two benchmarks compete for the machine. A run ended
  // by a signal has the status null and counts as failed.
  return spawnSync(process.execPath, args, { stdio: 'inherit' }).status !== 0;
});

if (failed.length > 0) {
  console.error(`\nMissed or failed: ${failed.join(', ')}`);
  process.exitCode = 1;
}
