/*
 * Implements the page's side of the shell on Electron. Messages go through ipcRenderer, and the
 * bridge data is read from the process arguments once, when the module loads.
 */
import type { PageHost } from '@shared/shell/pageHost';
import { contextBridge, ipcRenderer, webUtils } from 'electron';
import { findBridgeData } from './bridgeData';

/** What Electron puts before the message of a handler's failure, which the page may show to the operator. */
const REJECTION_PREFIX = /^Error invoking remote method '[^']*': (\w*Error: )?/;

/**
 * "Error invoking remote method 'save': TypeError: Disk full" becomes "Disk full". The new error
 * keeps nothing but this message.
 */
function rethrowPlain({ message }: Error): never {
  throw new Error(message.replace(REJECTION_PREFIX, ''));
}

export const electronPageHost: PageHost = {
  messaging: {
    invoke: (channel, ...args) => ipcRenderer.invoke(channel, ...args).catch(rethrowPlain),
    send: (channel, ...args) => ipcRenderer.send(channel, ...args),
    on: (channel, listener) => void ipcRenderer.on(channel, listener),
    removeListener: (channel, listener) => void ipcRenderer.removeListener(channel, listener),
  },
  platform: process.platform,
  hasWindowFrame: false,
  bridgeData: findBridgeData(process.argv),
  getTraceFlag: (name) => process.env[name],
  getPathForFile: (file) => webUtils.getPathForFile(file),
  expose: (name, namespace) => contextBridge.exposeInMainWorld(name, namespace),
};
