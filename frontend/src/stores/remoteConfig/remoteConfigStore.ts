import { BUILT_IN_REMOTE_CONFIG, type RemoteConfig } from '@cloud/remoteConfig';
import { create } from 'zustand';

interface RemoteConfigState {
  config: RemoteConfig;
  /** False while `config` is only the built-in one. */
  loaded: boolean;
  setConfig(config: RemoteConfig): void;
}

/** The page's copy of what the publisher has set for every installed program. */
export const useRemoteConfigStore = create<RemoteConfigState>((set) => ({
  config: BUILT_IN_REMOTE_CONFIG,
  loaded: false,
  setConfig: (config) => set({ config, loaded: true }),
}));
