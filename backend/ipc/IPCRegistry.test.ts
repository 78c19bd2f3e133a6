/*
 * Exercises the registry end to end with fake windows that call channels as pages would.
 * TestHandler offers a wrapped channel, a plain one limited to the main window, and a one-way
 * message, so each way of failing can be seen from the caller's side. Each test builds its own
 * program through start, so no handlers or windows carry over.
 */
import { invoke, type Result, send } from '@shared/bridge/contract';
import { beforeEach, expect, it, vi } from 'vitest';
import { z } from 'zod';
import { fakeProgram } from '../testing/fakeProgram';
import { BaseHandler } from './BaseHandler';

const channels = {
  halve: invoke('halve', z.number()).returns<Result<{ half: number }>>(),
  name: invoke('name').returns<string>(),
  note: send('note', z.string()),
};

class TestHandler extends BaseHandler {
  readonly notes: string[] = [];

  constructor(private readonly name: string) {
    super();
  }

  getName() {
    return this.name;
  }

  getHandlers() {
    return [
      this.wrapHandler(channels.halve, (_event, value) => {
        // An odd number makes the method throw, which the wrapped entry has to turn into a record.
        if (value % 2) throw new Error('Odd');
        return this.success({ half: value / 2 });
      }),
      this.handle(channels.name, () => this.name, { mainWindowOnly: true }),
      this.handle(channels.note, (_event, text) => void this.notes.push(text)),
    ];
  }
}

function start() {
  const program = fakeProgram();
  const handler = new TestHandler('first');

  program.registry.register(handler);
  // Has another name but the same channels, so it is accepted as a handler while its channels are
  // already taken.
  program.registry.register(new TestHandler('second'));
  program.registry.initialize();
  return { ...program, handler };
}

// Errors are expected here, among them the duplicate channels that start registers, so their
// output is silenced.
beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => {}));

it('answers a wrapped failure, and bad arguments, as a record', async () => {
  const { mainWindow } = start();

  expect(await mainWindow.invoke('halve', 4)).toEqual({ ok: true, success: true, half: 2 });
  expect(await mainWindow.invoke('halve', 3)).toEqual({ ok: false, success: false, error: 'Odd' });
  // The string breaks the contract, so the method never runs, yet the answer still arrives as a
  // record.
  expect(await mainWindow.invoke('halve', '4')).toMatchObject({
    error: expect.stringContaining('Invalid arguments'),
  });
});

it('rejects a foreign page even on a wrapped channel, and drops its messages', async () => {
  const { mainWindow, openWindow, handler } = start();
  const splash = openWindow('splash.html');

  // The page check comes before the failure handling of a wrapped channel, so this call rejects
  // instead of being answered.
  await expect(splash.invoke('halve', 4)).rejects.toThrow('Request refused');
  splash.post('note', 'foreign');
  // The number 7 fails the string contract and is dropped without a reply; the valid message after
  // it still gets through.
  mainWindow.post('note', 7);
  mainWindow.post('note', 'own');

  expect(handler.notes).toEqual(['own']);
});

it('serves a main-window channel from its first handler, and to nobody once that window is gone', async () => {
  const { mainWindow, openWindow } = start();
  const output = openWindow('output-shell.html');

  // Both handlers offer this channel, and the answer "first" shows that the earlier registration
  // keeps it.
  expect(await mainWindow.invoke('name')).toBe('first');
  await expect(output.invoke('name')).rejects.toThrow('Unauthorized request');

  // With no main window left there is nothing to match against, so the limit refuses instead of
  // lapsing.
  mainWindow.destroy();
  await expect(output.invoke('name')).rejects.toThrow('Unauthorized request');
});
