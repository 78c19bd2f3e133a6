import type { PageHost } from '@shared/shell/pageHost';
import { contextBridge, ipcRenderer, webUtils } from 'electron';

export const electronPageHost: PageHost = {
  messaging: ipcRenderer,
  platform: process.platform,
  getTraceFlag: (name) => process.env[name],
  getPathForFile: (file) => webUtils.getPathForFile(file),
  expose: (name, namespace) => contextBridge.exposeInMainWorld(name, namespace),
};
