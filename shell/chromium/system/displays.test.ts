/*
 * Plays the browser's side of the connection with scripted answers: one screen, an error, then two
 * screens, then a closed pipe. The watch must get past the error and stop at the close.
 */
import { PassThrough } from 'node:stream';
import { expect, it, vi } from 'vitest';
import { DisplayList } from '../../common/DisplayList';
import { DevToolsConnection } from '../browser/DevToolsConnection';
import { watchDisplays } from './displays';

// Each pause between readings shrinks to one turn of the event loop.
vi.mock('node:timers/promises', () => ({ setTimeout: () => new Promise(setImmediate) }));

const screens = (...ids: string[]) => ({
  result: { screenInfos: ids.map((id) => ({ id, isPrimary: id === '1' })) },
});

it('sees a new projector after a reading that failed, and ends with the browser', async () => {
  const answers = [screens('1'), { error: { message: 'Busy' } }, screens('1', '2')];
  const commands = new PassThrough();
  const replies = new PassThrough();
  commands.on('data', (command: Buffer) => {
    // A command ends in a NUL character, which `JSON.parse` would refuse.
    const { id } = JSON.parse(command.toString().slice(0, -1));
    const answer = answers.shift();
    if (answer) replies.write(`${JSON.stringify({ id, ...answer })}\0`);
    else replies.destroy();
  });

  const list = new DisplayList();
  const { browser } = new DevToolsConnection(commands, replies);
  const send = vi.spyOn(browser, 'send');
  await watchDisplays(browser, list);

  await expect.poll(() => list.getAllDisplays().map(({ id }) => id)).toEqual([1, 2]);
  await expect.poll(() => replies.destroyed).toBe(true);
  // Three scripted answers and the command that finds none left; a fifth would mean the watch
  // outlived the browser.
  expect(send).toHaveBeenCalledTimes(4);
});
