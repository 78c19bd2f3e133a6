/*
 * One promise answers every request on the channel, so pages that ask before `open` wait and pages
 * that ask afterwards are answered at once.
 */
import { HANDLERS_READY_CHANNEL } from '@shared/bridge/wiring/handlersReadyGate';
import type { ShellMessaging } from '@shell/messaging';
import { createLogger } from '../utils/logger';

const SLOW_GATE_WARN_MS = 20_000;

const log = createLogger('HandlersReadyGate');

/** Keeps every page's first question unanswered until `open`. Any window may ask, the splash included. */
export function createHandlersReadyGate(messaging: ShellMessaging) {
  const opened = Promise.withResolvers<true>();
  let mainWindowCreatedAt: number | undefined;

  messaging.handle(HANDLERS_READY_CHANNEL, () => opened.promise);

  return {
    mainWindowCreated(): void {
      mainWindowCreatedAt ??= Date.now();
    },

    open(): void {
      // If no main window was ever noted, the two times match, so the wait counts as zero and
      // nothing is logged.
      const ms = Date.now() - (mainWindowCreatedAt ?? Date.now());
      if (ms > SLOW_GATE_WARN_MS) log.warn('Handlers-ready gate opened late', { ms });

      opened.resolve(true);
    },
  };
}
