/*
 * Answers the page's questions about the app version and updates, and passes its requests to the
 * updater. The updater may be null, and then each channel still answers: support is false, the
 * state is idle and an install returns false.
 */
import { updateChannels } from '@shared/bridge/app';
import { handle } from '../handlerEntry';
import type { IPCRegistry } from '../IPCRegistry';
import type { IpcDependencies } from './dependencies';

export function registerUpdateChannels(
  registry: IPCRegistry,
  { shell, updater, onQuit }: Pick<IpcDependencies, 'shell' | 'updater' | 'onQuit'>,
): void {
  registry.bind(handle(updateChannels.getVersion, () => shell.app.getVersion()));
  registry.bind(handle(updateChannels.isSupported, () => updater !== null));
  registry.bind(handle(updateChannels.getStatus, () => updater?.getStatus() ?? { state: 'idle' }));
  // Shares the idle fallback with getStatus, so the page can treat both answers alike.
  registry.bind(handle(updateChannels.checkForUpdates, () => updater?.checkNow() ?? { state: 'idle' }));
  registry.bind(handle(updateChannels.installNow, () => updater?.installNow() ?? false));
  registry.bind(
    handle(updateChannels.setSuppressed, (_event, isSuppressed) => updater?.setSuppressed(isSuppressed)),
  );
  onQuit('updates', () => updater?.stop());
}
