/*
 * Starts the remote configuration service, kept in a file in the user data folder, and gives the
 * page its current values, its changes and the minimum version gate. The service is returned
 * because other setup steps read it and listen to it too.
 */
import { join } from 'node:path';
import { remoteConfigChannels } from '@shared/bridge/remoteConfig';
import { getCloudSettings } from '../../services/cloud/cloudSettings';
import { findConfigSource } from '../../services/remoteConfig/configSource';
import { composeMinVersionGate } from '../../services/remoteConfig/minVersionGate';
import { RemoteConfigService } from '../../services/remoteConfig/RemoteConfigService';
import { handle } from '../handlerEntry';
import type { IPCRegistry } from '../IPCRegistry';
import { pushTo } from '../pushTo';
import type { IpcDependencies } from './dependencies';

export function setupRemoteConfig(
  registry: IPCRegistry,
  { shell, paths, getMainWindow, onQuit }: IpcDependencies,
): RemoteConfigService {
  const source = findConfigSource(getCloudSettings());
  const remoteConfig = new RemoteConfigService(source, join(paths.userData, 'remote-config.json'));
  remoteConfig.start();
  onQuit('remote configuration', () => remoteConfig.stop());

  remoteConfig.onChange((config) => pushTo(getMainWindow(), remoteConfigChannels.onChanged, config));
  registry.bind(handle(remoteConfigChannels.get, () => remoteConfig.get()));
  // The gate is worked out anew for each request from the configuration of that moment, so a page
  // that asks again after a change gets an answer that fits it.
  registry.bind(
    handle(remoteConfigChannels.getMinVersionGate, () =>
      composeMinVersionGate(remoteConfig.get(), shell.app.getVersion(), process.execPath, process.platform),
    ),
  );
  return remoteConfig;
}
