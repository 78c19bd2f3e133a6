import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { DIST, ROOT } from './project';

const STAMPS = join(DIST, '.stamps');
const NOT_BUILT_FROM = /\.test\.tsx?$|\.tsbuildinfo$/;

export interface BuildStep {
  name: string;
  /** The files and folders it is made from, relative to the project. */
  inputs: string[];
  /** What else it is made from. */
  settings?: Record<string, string>;
  /** The files and folders it writes, relative to `dist/`. They are removed before it runs. */
  outputs: string[];
  run(): unknown;
}

function filesUnder(path: string): string[] {
  if (!existsSync(path)) return [];
  if (!statSync(path).isDirectory()) return [path];
  return readdirSync(path).flatMap((name) => filesUnder(join(path, name)));
}

function fingerprintOf(inputs: string[], settings: Record<string, string>): string {
  const hash = createHash('sha256').update(JSON.stringify(settings));

  for (const file of inputs.flatMap((input) => filesUnder(join(ROOT, input)))) {
    if (NOT_BUILT_FROM.test(file)) continue;
    const { size, mtimeMs } = statSync(file);
    hash.update(`${file} ${size} ${mtimeMs}\n`);
  }

  return hash.digest('hex');
}

/** Runs the step unless its inputs are as they were when it last succeeded. Answers whether it ran. */
export async function runIfStale({ name, inputs, settings = {}, outputs, run }: BuildStep): Promise<boolean> {
  const stamp = join(STAMPS, name);
  const fingerprint = fingerprintOf([...inputs, 'package-lock.json'], settings);
  const paths = outputs.map((output) => join(DIST, output));
  if ([stamp, ...paths].every(existsSync) && readFileSync(stamp, 'utf8') === fingerprint) return false;

  for (const path of [stamp, ...paths]) rmSync(path, { recursive: true, force: true });
  await run();

  mkdirSync(STAMPS, { recursive: true });
  writeFileSync(stamp, fingerprint);
  return true;
}
