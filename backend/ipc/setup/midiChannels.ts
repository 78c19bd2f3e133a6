/*
 * Lets the main window open, use and close a MIDI port of the app's own, and passes incoming
 * messages and system wake-ups to the page. One port is shared by all the channels, and it is
 * closed on request, through the page watch, or at quit.
 */
import { midiChannels as channels } from '@shared/bridge/midi';
import type { IpcEvent } from '@shell/messaging';
import { createOwnPort, getMidiPlatformInfo, loadNativeMidi } from '../../services/midi/ownPort';
import { onSystemWake } from '../../utils/onSystemWake';
import { handle, MAIN_WINDOW_ONLY } from '../handlerEntry';
import type { IPCRegistry } from '../IPCRegistry';
import { validateIpcSender } from '../ipcSenderGuard';
import { createPageGoneWatch } from '../pageGoneWatch';
import { pushTo } from '../pushTo';
import type { IpcDependencies } from './dependencies';

export function registerMidiChannels(
  registry: IPCRegistry,
  { shell, getMainWindow, onQuit }: IpcDependencies,
) {
  const platform = getMidiPlatformInfo();
  const port = createOwnPort({
    supported: platform.ownPortSupported,
    loadNative: loadNativeMidi,
    onMessage: (bytes) => pushTo(getMainWindow(), channels.onOwnPortMessage, bytes),
  });
  const watchPage = createPageGoneWatch(port.close);
  const isMainWindow = (event: IpcEvent) => validateIpcSender(event, getMainWindow());

  registry.bind(handle(channels.getPlatformInfo, () => platform));
  registry.bind(
    handle(channels.openOwnPort, (event) => {
      // Other windows get a regular refusal and not an error, and never reach the port.
      if (!isMainWindow(event)) return { ok: false, reason: 'unsupported' };

      // The watch is set before the port opens, so there is no moment with an open port and an
      // unwatched page.
      watchPage(getMainWindow());
      return port.open();
    }),
  );
  registry.bind(
    handle(channels.closeOwnPort, (event) => {
      // A request from another window is ignored, so it cannot cut off the main window's port.
      if (isMainWindow(event)) port.close();
    }),
  );
  registry.bind(handle(channels.sendOwnPort, (_event, bytes) => port.send(bytes), MAIN_WINDOW_ONLY));

  onSystemWake(shell.power, () => void pushTo(getMainWindow(), channels.onSystemWake));

  onQuit('MIDI own port', port.close);
}
