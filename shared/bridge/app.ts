import { z } from 'zod';
import type { BootTimingRecord } from '../types/bootTiming';
import { invoke, push, send } from './contract';

export interface SplashProgress {
  percent: number;
  message?: string;
}

/** Start-up and quit signals. These sit directly on `appAPI`. */
export const lifecycleChannels = {
  onSplashProgress: push<SplashProgress>('splash:progress'),
  sendInitProgress: send('app:init-progress', z.number(), z.string().optional()),
  signalRendererReady: send('app:renderer-ready'),
  /** The page must save now, and answer with `signalFlushComplete`. */
  onFlushBeforeQuit: push('flush-before-quit'),
  signalFlushComplete: send('app:flush-complete'),
  notifyPresetEditorDirty: send('app:preset-editor-dirty', z.boolean()),
  /** A quit waits for the page to ask about the editor's changes and answer with `respondQuitEditorGuard`. */
  onQuitEditorGuardCheck: push('quit-editor-guard-check'),
  respondQuitEditorGuard: send('app:quit-editor-guard-result', z.boolean()),
  onMainProcessErrorContained: push<{ kind: string }>('main-process-error-contained'),
};

export const shellChannels = {
  openExternal: invoke('shell:openExternal', z.string()).returns<{ success: boolean; error?: string }>(),
};

export interface ProcessMetrics {
  pid: number;
  type: string;
  memory: { workingSetSize: number; peakWorkingSetSize: number };
  cpu: { percentCPUUsage: number };
}

export const systemChannels = {
  /** In whole gibibytes. */
  getMemory: invoke('system:getMemory').returns<number>(),
  getAppMetrics: invoke('system:getAppMetrics').returns<ProcessMetrics[]>(),
  getDeviceLabel: invoke('system:getDeviceLabel').returns<string>(),
  /** Answers the first caller once the main window has been revealed, and later ones with null. */
  getBootTiming: invoke('system:getBootTiming').returns<BootTimingRecord | null>(),
};

export const connectivityChannels = {
  isOnline: invoke('connectivity:isOnline').returns<boolean>(),
};
