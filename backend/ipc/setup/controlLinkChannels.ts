/*
 * Joins one control link server to the main window's page. Commands and status are pushed out to
 * the page, while the page's results and state come back through the server's bridge; the
 * remaining channels read or change the server itself. The bridge is told when the page is gone,
 * and the quit shuts the server down.
 */
import { controlLinkChannels as channels } from '@shared/bridge/controlLink';
import { errorFields } from '@shared/utils/errorName';
import { ControlLinkServer } from '../../services/controlLink/ControlLinkServer';
import { ControlLinkSettings } from '../../services/controlLink/ControlLinkSettings';
import { logger } from '../../utils/logger';
import { handle } from '../handlerEntry';
import type { IPCRegistry } from '../IPCRegistry';
import { createPageGoneWatch } from '../pageGoneWatch';
import { pushTo } from '../pushTo';
import type { IpcDependencies } from './dependencies';

export function registerControlLinkChannels(registry: IPCRegistry, deps: IpcDependencies): void {
  // A failure is logged and goes no further, so the caller carries on without the control link.
  try {
    wireControlLink(registry, deps);
  } catch (error) {
    logger.error('Control link IPC could not be registered', errorFields(error));
  }
}

function wireControlLink(registry: IPCRegistry, { shell, store, getMainWindow, onQuit }: IpcDependencies) {
  // Thrown for the catch in `registerControlLinkChannels`: without a store no server is built and
  // no channel is bound.
  if (!store) throw new Error('There is no settings store');

  const server = new ControlLinkServer({
    settings: new ControlLinkSettings(store, shell.secrets),
    appVersion: shell.app.getVersion(),
    sendCommand: (request) => pushTo(getMainWindow(), channels.onCommand, request),
    onStatus: (status) => pushTo(getMainWindow(), channels.onStatus, status),
  });
  const watchPage = createPageGoneWatch(() => server.bridge.rendererGone());

  const entries = [
    handle(channels.getStatus, () => server.getStatus()),
    handle(channels.setEnabled, (_event, enabled) => server.setEnabled(enabled)),
    handle(channels.setNetworkAllowed, (_event, allowed) => server.setNetworkAllowed(allowed)),
    handle(channels.startPairing, () => server.startPairing()),
    handle(channels.stopPairing, () => server.stopPairing()),
    handle(channels.removeDevice, (_event, clientId) => server.removeDevice(clientId)),
    handle(channels.sendResult, (_event, answer) => server.bridge.acceptResult(answer)),
    handle(channels.sendState, (_event, state) => {
      // Watching starts when the page sends its state, not at set-up, when there may be no window
      // yet. Repeating the call is harmless, as a page that is already watched is skipped.
      watchPage(getMainWindow());
      server.bridge.acceptState(state);
    }),
  ];
  for (const entry of entries) {
    // Applied to the whole list, so that a channel added above cannot miss the restriction to the
    // main window.
    registry.bind({ ...entry, mainWindowOnly: true, refusal: 'Control link: not the main window' });
  }

  onQuit('control link', () => server.shutdown());
  server.start();
}
