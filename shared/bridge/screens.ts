import type { DisplayInfo } from '../screens/displayInfo';
import { invoke, send } from './contract';

export const screenChannels = {
  /** In arrangement order: the primary display first, then from left to right. */
  getDisplays: invoke('screens:getDisplays').returns<DisplayInfo[]>(),
  /** Once per page load: every output window that this page wants has been opened. */
  reportOutputsReconnected: send('screens:outputs-reconnected'),
};
