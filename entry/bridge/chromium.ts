/*
 * Installs the shared bridge in a Chromium page, with a page host created on the spot.
 */
import { installBridge } from '@shared/bridge/wiring/installBridge';
import { createChromiumPageHost } from '@shell/chromium/page/pageHost';

installBridge(createChromiumPageHost());
