/*
 * Turns what the host offers into the namespaces a page sees. The host's messaging is first
 * adapted to the simpler `Messaging` shape, then wrapped in the gate, and the namespaces are built
 * on the gated one, so their calls wait while handlers are still being registered. Facts that need
 * no messaging travel beside it as glue.
 */
import type { PageHost, PageMessaging, PushListener } from '../../shell/pageHost';
import type { Messaging } from './bindChannels';
import { gateBridgeUntilHandlersReady } from './handlersReadyGate';
import { createNamespaces, type PlatformGlue } from './namespaces';

const PLATFORMS = ['darwin', 'win32', 'linux'] as const;

/** The bridge script: runs in every bridged page before the page's own code, and publishes the namespaces. */
export function installBridge(host: PageHost): void {
  if (host.getTraceFlag('KS_TRACE_PO') === '1') tracePerformanceObservers();

  const messaging = gateBridgeUntilHandlersReady(toMessaging(host.messaging));
  const namespaces = createNamespaces(messaging, createGlue(host));

  for (const [name, namespace] of Object.entries(namespaces)) host.expose(name, namespace);
}

function toMessaging(page: PageMessaging): Messaging {
  return {
    invoke: (channel, ...args) => page.invoke(channel, ...args),
    send: (channel, ...args) => page.send(channel, ...args),
    on(channel, callback) {
      // The host's event record must never reach the page.
      const listener: PushListener = (_event, payload) => callback(payload);
      // The wrapper is made anew for each subscription, and the same reference must go to
      // `removeListener`. Two subscriptions with one callback therefore end separately.
      page.on(channel, listener);
      return () => page.removeListener(channel, listener);
    },
  };
}

function createGlue(host: PageHost): PlatformGlue {
  return {
    platform: PLATFORMS.find((platform) => platform === host.platform),
    hasWindowFrame: host.hasWindowFrame,
    cloudSettings: host.bridgeData ? JSON.parse(host.bridgeData) : undefined,
    getPathForFile(file) {
      try {
        // An empty path becomes null, and so does a failed lookup, so callers have one case to
        // handle.
        return host.getPathForFile(file) || null;
      } catch {
        return null;
      }
    },
  };
}

/** A development aid for finding out who creates performance observers. */
function tracePerformanceObservers(): void {
  const { observe } = PerformanceObserver.prototype;

  // A plain function, since an arrow function would lose the observer that `this` must pass on.
  PerformanceObserver.prototype.observe = function (options) {
    console.warn('[PO-TRACE]', JSON.stringify(options), new Error().stack);
    observe.call(this, options);
  };
  console.info('[PO-TRACE] Tracing performance observers');
}
