/*
 * Lets a test call handler channels without a real IPC layer, using a fake window as sender.
 */
import { FakeWindow } from '@shell/testing/FakeWindow';
import type { BaseHandler } from '../BaseHandler';

/** Calls the handlers' channels by name with unchecked arguments, as a page could. */
export function callerOf(...handlers: BaseHandler[]) {
  const entries = handlers.flatMap((handler) => handler.getHandlers());
  const event = { sender: new FakeWindow().webContents, senderFrame: null };

  return async (channel: string, ...args: unknown[]): Promise<unknown> => {
    // If two handlers name the same channel, the first one passed in wins.
    const entry = entries.find((candidate) => candidate.channel === channel);
    if (!entry) throw new Error(`No handler for ${channel}`);

    try {
      return await entry.handler(event, args);
    } catch (error) {
      // An entry with onFailure turns its error into an answer, and otherwise the caller sees the
      // rejection.
      if (!entry.onFailure) throw error;
      return entry.onFailure(error);
    }
  };
}
