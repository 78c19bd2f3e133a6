import { projectorChannels } from '@shared/bridge/presentation';
import { BaseHandler } from '../BaseHandler';

export class PresentationHandler extends BaseHandler {
  getName() {
    return 'PresentationHandler';
  }

  getHandlers() {
    return [this.handle(projectorChannels.broadcastPresets, () => ({ success: true }) as const)];
  }
}
