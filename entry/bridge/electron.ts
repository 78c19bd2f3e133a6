import { installBridge } from '@shared/bridge/installBridge';
import { electronPageHost } from '@shell/electron/pageHost';

installBridge(electronPageHost);
