import type { RemoteConfig } from '@cloud/remoteConfig';
import { invoke, push } from './contract';

/** Whether this version may still be used. */
export interface MinVersionGate {
  blocked: boolean;
  currentVersion: string;
  minVersion: string;
  /** Why a blocked program cannot update itself where it is, as the end of a sentence. */
  blockingLocationReason: string | null;
}

export const remoteConfigChannels = {
  get: invoke('remote-config:get').returns<RemoteConfig>(),
  getMinVersionGate: invoke('remote-config:min-version-gate').returns<MinVersionGate>(),
  onChanged: push<RemoteConfig>('remote-config:changed'),
};
