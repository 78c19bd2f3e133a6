import { z } from 'zod';
import type { BootTimingRecord } from '../types/bootTiming';
import type { UpdateCheckReply, UpdateStatus } from '../types/updateStatus';
import { invoke, push, send } from './contract';

export interface SplashProgress {
  percent: number;
  message?: string;
}

export interface SplashUpdate {
  phase: 'downloading' | 'installing';
  percent: number;
  message: string;
}

export type ContainedNoticeKind = 'screens-live' | 'restart-needed';

/** Start-up and quit signals. These sit directly on `appAPI`. */
export const lifecycleChannels = {
  onSplashProgress: push<SplashProgress>('splash:progress'),
  onSplashUpdate: push<SplashUpdate>('splash:update'),
  skipUpdateAtLaunch: send('update:skip-at-launch'),
  sendInitProgress: send('app:init-progress', z.number(), z.string().optional()),
  signalRendererReady: send('app:renderer-ready'),
  /** The page must save now, and answer with `signalFlushComplete`. */
  onFlushBeforeQuit: push('flush-before-quit'),
  signalFlushComplete: send('app:flush-complete'),
  notifyPresetEditorDirty: send('app:preset-editor-dirty', z.boolean()),
  /** A quit waits for the page to ask about the editor's changes and answer with `respondQuitEditorGuard`. */
  onQuitEditorGuardCheck: push('quit-editor-guard-check'),
  respondQuitEditorGuard: send('app:quit-editor-guard-result', z.boolean()),
  onMainProcessErrorContained: push<{ kind: ContainedNoticeKind }>('main-process-error-contained'),
  onMainProcessError: push<{ type: 'unhandledRejection'; message: string; timestamp: number }>(
    'main-process-error',
  ),
  onMainProcessFatalError: push<{ type: 'uncaughtException'; timestamp: number; willRestart: true }>(
    'main-process-fatal-error',
  ),
};

export const deviceChannels = {
  getDeviceId: invoke('device:get-id').returns<string>(),
};

export const firstRunChannels = {
  /** `fresh` is true once in the life of an installation. */
  resolveFirstRun: invoke('app:resolve-first-run').returns<{ fresh: boolean }>(),
};

export const authChannels = {
  /** The whole `orvane://` address, query included. */
  onDeepLink: push<string>('auth:deep-link'),
};

export interface RendererRecovery {
  kind: 'recovered';
  reason: string;
  at: number;
}

export const crashChannels = {
  /** Answers the first caller after the page was reloaded because it had died. */
  consumeRendererRecovery: invoke('crash:consume-renderer-recovery').returns<RendererRecovery | null>(),
  /** Notes, for the next launch, that the timeline could not be saved on the way out. */
  recordDirtyExit: invoke('crash:record-dirty-exit').returns(),
  consumeDirtyExit: invoke('crash:consume-dirty-exit').returns<boolean>(),
};

export const shellChannels = {
  openExternal: invoke('shell:openExternal', z.string()).returns<{ success: boolean; error?: string }>(),
};

export type DiskProblem = 'full' | 'read-only';
/** `almost-full`: there is only the room that the program had set aside. */
export type DiskState = DiskProblem | 'almost-full';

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
  /** Frees the memory of decoded pictures. The screens keep what they show, but the next slide's must be made ready anew. */
  releaseCaches: invoke('system:releaseCaches').returns(),
  /** Begins with "enabled" where video is decoded in hardware. */
  getVideoDecodeStatus: invoke('system:getVideoDecodeStatus').returns<string>(),
  /** Why nothing can be saved in the data folder right now, or may not be for long. */
  getDiskProblem: invoke('system:getDiskProblem').returns<DiskState | null>(),
  getDeviceLabel: invoke('system:getDeviceLabel').returns<string>(),
  /** Answers the first caller once the main window has been revealed, and later ones with null. */
  getBootTiming: invoke('system:getBootTiming').returns<BootTimingRecord | null>(),
};

export const connectivityChannels = {
  isOnline: invoke('connectivity:isOnline').returns<boolean>(),
};

export const updateChannels = {
  /** The running program's own version. */
  getVersion: invoke('update:getVersion').returns<string>(),
  /** Whether the program updates itself on this computer. */
  isSupported: invoke('update:isSupported').returns<boolean>(),
  getStatus: invoke('update:getStatus').returns<UpdateStatus>(),
  checkForUpdates: invoke('update:check').returns<UpdateCheckReply>(),
  /** Closes the program for the install. Answers false when no update is ready. */
  installNow: invoke('update:installNow').returns<boolean>(),
  /** While a service is on, no scheduled check runs. */
  setSuppressed: invoke('update:setSuppressed', z.boolean().catch(false)).returns(),
  onStatusChanged: push<UpdateStatus>('update:status'),
};
