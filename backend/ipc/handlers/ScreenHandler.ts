import { screenChannels } from '@shared/bridge/screens';
import type { ShellDisplays } from '@shell/displays';
import { BaseHandler } from '../BaseHandler';
import { describeDisplays } from './screens/displayInfo';

export class ScreenHandler extends BaseHandler {
  constructor(private readonly displays: ShellDisplays) {
    super();
  }

  getName() {
    return 'ScreenHandler';
  }

  getHandlers() {
    return [this.handle(screenChannels.getDisplays, () => describeDisplays(this.displays))];
  }
}
