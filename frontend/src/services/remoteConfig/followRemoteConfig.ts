import { errorFields } from '@shared/utils/errorName';
import { useRemoteConfigStore } from '@/stores/remoteConfig/remoteConfigStore';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('followRemoteConfig');

/** Fills the page's copy now, and again at every change. Answers its clean-up. */
export function followRemoteConfig(): () => void {
  const { setConfig } = useRemoteConfigStore.getState();
  const stop = window.appAPI.remoteConfig.onChanged(setConfig);

  window.appAPI.remoteConfig
    .get()
    .then(setConfig)
    .catch((error: unknown) => logger.warn('Remote configuration unavailable', errorFields(error)));
  return stop;
}
