import { errorFields } from '@shared/utils/errorName';
import type { ShellApp } from '@shell/app';
import { createLogger } from '../utils/logger';
import { initializeStore, type SettingsStore } from '../utils/store';

const log = createLogger('Application');

export function openSettingsStore(userDataPath: string): SettingsStore | null {
  try {
    return initializeStore(userDataPath);
  } catch (error) {
    log.error('Error in store initialization (continuing):', errorFields(error));
    return null;
  }
}

/** The status is only final once the GPU process has reported, so it is read again at every update. */
export function logGpuFeatureStatus(app: ShellApp): void {
  function logStatus(): void {
    try {
      const status = app.getGpuFeatureStatus();
      log.change('gpu-feature-status', JSON.stringify(status), 'info', 'GPU feature status', status);
    } catch (error) {
      log.warn('Could not read GPU feature status:', errorFields(error));
    }
  }

  logStatus();
  app.on('gpu-info-update', logStatus);
}
