/*
 * Routes messages by channel in two separate ways: a request goes to the channel's single handler
 * and returns its answer, while a delivery goes to all listeners and returns nothing. The same
 * channel name can serve both without a clash.
 */
import type { Unsubscribe } from '../events';
import type { IpcEvent, MessageListener, RequestHandler, ShellMessaging } from '../messaging';
import { Emitter } from './Emitter';

/** The main process's table of channels, for a host that has none of its own. */
export class MessageRouter implements ShellMessaging {
  readonly #handlers = new Map<string, RequestHandler>();
  readonly #listeners = new Emitter<Record<string, Parameters<MessageListener>>>();

  handle(channel: string, handler: RequestHandler): void {
    if (this.#handlers.has(channel))
      throw new Error(`A handler for '${channel}' has already been registered`);
    this.#handlers.set(channel, handler);
  }

  removeHandler(channel: string): void {
    this.#handlers.delete(channel);
  }

  on(channel: string, listener: MessageListener): Unsubscribe {
    return this.#listeners.on(channel, listener);
  }

  async request(event: IpcEvent, channel: string, args: unknown[]): Promise<unknown> {
    const handler = this.#handlers.get(channel);
    // Since the method is async, this reaches the caller as a rejection, as does an error thrown
    // by the handler.
    if (!handler) throw new Error(`No handler registered for '${channel}'`);
    return handler(event, ...args);
  }

  deliver(event: IpcEvent, channel: string, args: unknown[]): void {
    this.#listeners.emit(channel, event, ...args);
  }
}
