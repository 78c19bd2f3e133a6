import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('ScreenSetup');

/** Shows a screen's number on it for a few seconds. Without an id, every screen shows its own. */
export function flashScreenNumber(displayId?: number): void {
  window.appAPI.screens
    .showTestNumbers('corners', displayId)
    .catch((error) => logger.once('flash-failed', 'warn', 'Could not show screen numbers', error));
}
