/*
 * Copies the remote configuration into the page's store and passes its announcement on to the
 * banner, through one function for both the first answer and later changes.
 */
import type { RemoteConfig } from '@cloud/remoteConfig';
import { errorFields } from '@shared/utils/errorName';
import { useRemoteConfigStore } from '@/stores/remoteConfig/remoteConfigStore';
import { createRendererLogger } from '@/utils/logger';
import { showAnnouncement } from './showAnnouncement';

const logger = createRendererLogger('followRemoteConfig');

/** Fills the page's copy now, and again at every change. Answers its clean-up. */
export function followRemoteConfig(): () => void {
  function take(config: RemoteConfig): void {
    useRemoteConfigStore.getState().setConfig(config);
    showAnnouncement(config.announcement);
  }
  // Listens before asking, so that a change arriving in between is not missed.
  const stop = window.appAPI.remoteConfig.onChanged(take);

  window.appAPI.remoteConfig
    .get()
    .then(take)
    .catch((error: unknown) => logger.warn('Remote configuration unavailable', errorFields(error)));
  return stop;
}
