/*
 * Connects handler tables to the messaging layer and guards each call on its way in. Handlers are
 * collected by register, and initialize then binds their entries once; both requests and one-way
 * messages end up in serve. There the sender's page is checked first, then the main-window limit,
 * and only then does the entry's handler run. The two collections keep the first holder of a
 * handler name or channel and log later claims as errors.
 */
import { errorFields, errorMessage } from '@shared/utils/errorName';
import type { Unsubscribe } from '@shell/events';
import type { IpcEvent, ShellMessaging } from '@shell/messaging';
import type { ShellWindow } from '@shell/windows';
import { createLogger } from '../utils/logger';
import type { AppPagePolicy } from '../windows/appPagePolicy';
import type { BaseHandler } from './BaseHandler';
import type { HandlerEntry } from './handlerEntry';
import { requireOwnPage, validateIpcSender } from './ipcSenderGuard';

const log = createLogger('IPCRegistry');

interface RegistryDependencies {
  messaging: ShellMessaging;
  pagePolicy: AppPagePolicy;
  getMainWindow(): ShellWindow | null;
}

/** Collects the handlers during start-up and binds their channels, each behind the sender guard. */
export class IPCRegistry {
  private readonly handlers = new Map<string, BaseHandler>();
  /**
   * Holds only names bound through initialize; a direct call to bind does not enter its channel
   * here.
   */
  private readonly channels = new Set<string>();

  constructor(private readonly deps: RegistryDependencies) {}

  register(handler: BaseHandler): void {
    const name = handler.getName();

    if (this.handlers.has(name)) log.error('Handler already registered:', name);
    else this.handlers.set(name, handler);
  }

  /** Binds the channels of every registered handler. A handler registered later is never bound. */
  initialize(): void {
    // A map iterates in insertion order, so on a shared channel the handler registered first wins.
    for (const handler of this.handlers.values()) {
      for (const entry of handler.getHandlers()) this.bindUnlessTaken(entry);
    }
    log.info('Initialized', this.channels.size, 'handlers from', this.handlers.size, 'handler classes');
  }

  /** Binds one channel at once, outside any handler's table. */
  bind(entry: HandlerEntry): Unsubscribe {
    const { messaging } = this.deps;
    const { channel } = entry;

    if (entry.kind === 'invoke') {
      messaging.handle(channel, (event, ...args) => this.serve(entry, event, args));
      return () => messaging.removeHandler(channel);
    }

    return messaging.on(channel, (event, ...args) => {
      // A one-way message has no reply to carry an error, so the rejection is caught here and
      // would otherwise go unhandled. The log is throttled per channel, so a page that repeats a
      // bad message cannot flood it.
      this.serve(entry, event, args).catch((error: unknown) => {
        log.throttle(channel, 10_000, 'error', 'A one-way message was dropped', {
          channel,
          ...errorFields(error),
        });
      });
    });
  }

  private bindUnlessTaken(entry: HandlerEntry): void {
    if (this.channels.has(entry.channel)) {
      log.error('Channel already registered:', entry.channel);
      return;
    }

    try {
      this.bind(entry);
      // Recorded only after the binding succeeded, so a channel that failed to bind stays open to
      // a later entry. The failure is logged and the remaining entries are still bound.
      this.channels.add(entry.channel);
    } catch (error) {
      log.error(`Failed to register ${entry.channel}:`, errorMessage(error));
    }
  }

  private async serve(entry: HandlerEntry, event: IpcEvent, args: unknown[]): Promise<unknown> {
    // Stands outside the try block on purpose: a refusal here rejects the call even when the entry
    // has an onFailure.
    requireOwnPage(event, entry.channel, this.deps.pagePolicy);

    try {
      // The main window is looked up on each call, so a replaced or closed one is noticed. This
      // refusal is inside the try block, and a wrapped entry answers it as a record.
      if (entry.mainWindowOnly && !validateIpcSender(event, this.deps.getMainWindow())) {
        throw new Error(entry.refusal ?? 'Unauthorized request');
      }
      // The await matters: without it a rejected promise would leave this block before the catch
      // could see it.
      return await entry.handler(event, args);
    } catch (error) {
      if (!entry.onFailure) throw error;
      return entry.onFailure(error);
    }
  }
}
