/*
 * Each simulated run is a new `CrashReporter` on the same folder, so the lock file alone carries
 * state from one run to the next.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { tempFolder } from '../../testing/tempFolder';
import { CrashReporter } from './CrashReporter';

it('reports a crash after any run that left its lock, even an unreadable one', () => {
  const folder = tempFolder();
  const start = (version = '2.0.0') => new CrashReporter(folder, version).checkAndStartSession();

  expect(start('1.0.0').detected).toBe(false);
  expect(start()).toMatchObject({ detected: true, previousVersion: '1.0.0', previousPid: process.pid });

  const reporter = new CrashReporter(folder, '2.0.0');
  reporter.checkAndStartSession();
  reporter.markSessionEnd();
  reporter.reopenSession();
  // `reopenSession` wrote the lock again after the orderly end, so the next start counts as
  // following a crash.
  expect(start().detected).toBe(true);

  reporter.markSessionEnd();
  expect(start().detected).toBe(false);

  // Valid JSON that fails the schema: the file's existence still sets `detected`, while the three
  // details stay undefined, which `toEqual` ignores.
  writeFileSync(join(folder, 'session.lock'), 'null');
  expect(start()).toEqual({ detected: true });
});

it('tells of a dirty exit once', () => {
  const reporter = new CrashReporter(tempFolder(), '1.0.0');
  reporter.recordDirtyExit();

  expect([reporter.consumeDirtyExit(), reporter.consumeDirtyExit()]).toEqual([true, false]);
});
