/*
 * Closes the output of a child process that keeps printing, sends it a hangup, and expects it to
 * reach its own exit.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, it } from 'vitest';

it('goes on when the terminal that it prints to is closed', async () => {
  const logOutput = pathToFileURL(join(import.meta.dirname, 'logOutput.ts')).href;
  const script = `
    const { outliveTerminal, printLine } = await import(${JSON.stringify(logOutput)});
    outliveTerminal();
    console.log('open');
    for (let line = 0; line < 50; line++) {
      printLine('error', 'line');
      await new Promise((resolve) => setTimeout(resolve, 5));
    }
    process.exit(7);
  `;
  const child = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', script]);
  // Waiting for 'open' makes sure the handlers are in place before the streams close.
  const [line] = await once(child.stdout, 'data');
  expect(String(line)).toBe('open\n');

  child.stdout.destroy();
  child.stderr.destroy();
  child.kill('SIGHUP');
  // Death by the signal would give [null, 'SIGHUP'] instead.
  expect(await once(child, 'exit')).toEqual([7, null]);
});
