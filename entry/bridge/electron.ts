/*
 * Installs the shared bridge in an Electron page, with a ready-made page host.
 */
import { installBridge } from '@shared/bridge/wiring/installBridge';
import { electronPageHost } from '@shell/electron/pageHost';

installBridge(electronPageHost);
