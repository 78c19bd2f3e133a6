/*
 * Runs the lock on real sockets, each test in a temporary folder of its own that is removed
 * afterwards. One test makes both calls in this process, the other runs against a child process
 * that already listens on the folder's socket.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it, onTestFinished, vi } from 'vitest';
import { takeInstanceLock } from './singleInstance';

function dataFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'orvane-lock-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

/** Accepts a launch and never answers, as a program that is ending. */
const ENDING_PROGRAM = `
  const server = require('node:net').createServer({ allowHalfOpen: true }, (socket) => socket.resume());
  server.listen(process.argv[1], () => console.log('listens'));
`;

it('hands a launch to the program that runs', async () => {
  const folder = dataFolder();
  const onLaunch = vi.fn(() => true);

  expect(await takeInstanceLock(folder, onLaunch)).toBe(true);
  // Both calls share this process, so the launch that arrives carries its own arguments and
  // working directory.
  expect(await takeInstanceLock(folder, vi.fn())).toBe(false);
  expect(onLaunch).toHaveBeenCalledExactlyOnceWith({ argv: process.argv, workingDirectory: process.cwd() });
});

it('takes the place of a program that is ending, once that has gone', async () => {
  const folder = dataFolder();
  // With `-e` there is no script path, so the socket's path is the child's `argv[1]`.
  const program = spawn(process.execPath, ['-e', ENDING_PROGRAM, join(folder, 'instance.sock')]);
  // The child prints only once it listens; before that, the lock would still be free.
  await once(program.stdout, 'data');

  const lock = takeInstanceLock(folder, vi.fn());
  expect(await Promise.race([lock, sleep(100, 'waits')])).toBe('waits');

  program.kill();
  expect(await lock).toBe(true);
});
