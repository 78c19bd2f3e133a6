import { installBridge } from '@shared/bridge/installBridge';
import { createChromiumPageHost } from '@shell/chromium/page/pageHost';

installBridge(createChromiumPageHost());
