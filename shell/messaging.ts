import type { Unsubscribe } from './events';
import type { ShellWebContents } from './windows';

/** Who sent a message, as the host knows it: nothing here comes from the page's own word. */
export interface IpcEvent {
  readonly sender: ShellWebContents;
  readonly senderFrame: { readonly url: string } | null;
}

export type RequestHandler = (event: IpcEvent, ...args: unknown[]) => unknown;
export type MessageListener = (event: IpcEvent, ...args: unknown[]) => void;

/**
 * Messages of one page arrive in the order sent. They carry plain data, `undefined`, bytes, dates, maps,
 * sets and errors.
 */
export interface ShellMessaging {
  /** Throws when the channel has a handler already. A handler that throws rejects the page's call. */
  handle(channel: string, handler: RequestHandler): void;
  removeHandler(channel: string): void;
  on(channel: string, listener: MessageListener): Unsubscribe;
}
