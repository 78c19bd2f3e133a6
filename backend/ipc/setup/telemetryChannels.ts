import { join } from 'node:path';
import { installIdentityChannels } from '@shared/bridge/telemetry';
import { InstallIdentity } from '../../services/telemetry/InstallIdentity';
import { handle } from '../handlerEntry';
import type { IPCRegistry } from '../IPCRegistry';
import type { IpcDependencies } from './dependencies';

export function registerInstallIdentityChannels(
  registry: IPCRegistry,
  { paths }: Pick<IpcDependencies, 'paths'>,
): InstallIdentity {
  const identity = new InstallIdentity(join(paths.userData, 'telemetry-identity.json'));

  registry.bind(handle(installIdentityChannels.getInstallId, () => identity.getInstallId()));
  registry.bind(handle(installIdentityChannels.resetInstallId, () => identity.resetInstallId()));
  return identity;
}
