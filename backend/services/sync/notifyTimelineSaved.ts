import { createLogger } from '@backend/utils/logger';
import { errorFields } from '@shared/utils/errorName';
import { syncEngines } from './controls/syncEngines';
import { notifyMediaPinsChanged } from './mediaSyncHooks';

const logger = createLogger('timelineSyncHooks');

/** Tells sync of a saved service. The save is done by then, and no failure here may turn it into a failed one. */
export function notifyTimelineSaved(): void {
  try {
    syncEngines.timeline?.engine.noteSaved();
  } catch (error) {
    logger.warn('Timeline save notification threw', errorFields(error));
  }
  notifyMediaPinsChanged();
}
