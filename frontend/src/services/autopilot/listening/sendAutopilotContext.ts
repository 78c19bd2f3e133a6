import { errorFields } from '@shared/utils/errorName';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { autopilotContextOf } from '@/utils/autopilot/autopilotContext';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('AutopilotContext');

/** Without it, verses are still heard. */
export async function sendAutopilotContext(): Promise<void> {
  try {
    await window.aiAPI.setAutopilotContext(autopilotContextOf(useUnifiedStore.getState().timeline));
  } catch (error) {
    logger.warn('The service could not be told to AutoPilot', errorFields(error));
  }
}
