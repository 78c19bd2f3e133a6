/*
 * Gathers versions, system, last crash and graphics status into one plain object for a report.
 * What may be absent gets a default or becomes null.
 */
import { release } from 'node:os';
import type { Diagnostics } from '@shared/bridge/support';
import type { ShellApp } from '@shell/app';
import type { CrashReporter } from '../../lifecycle/crash/CrashReporter';

/** Never throws: a computer in trouble is just the one that asks. */
export function collectDiagnostics(
  app: Pick<ShellApp, 'getVersion' | 'getGpuFeatureStatus'>,
  crashReporter: Pick<CrashReporter, 'getLastCrashReport'>,
): Diagnostics {
  // Without a report, without a detected crash, or with a time that cannot be parsed, this ends as
  // NaN, and `lastCrash` is then null.
  const { detected, previousStartTime = '' } = crashReporter.getLastCrashReport() ?? {};
  const crashedSince = detected ? Date.parse(previousStartTime) : Number.NaN;
  // Outside Electron there is no `electron` version, and the default keeps the field a string.
  const { electron = '', node: nodeVersion } = process.versions;

  return {
    appVersion: app.getVersion(),
    platform: process.platform,
    osVersion: release(),
    arch: process.arch,
    shellVersion: electron,
    shellRuntimeVersion: nodeVersion,
    locale: Intl.DateTimeFormat().resolvedOptions().locale,
    timestamp: Date.now(),
    lastCrash: Number.isNaN(crashedSince) ? null : { startTime: crashedSince, version: app.getVersion() },
    gpu: readGpuStatus(app),
  };
}

/**
 * Caught on its own, so a failing graphics query costs only this field and not the whole report.
 */
function readGpuStatus(app: Pick<ShellApp, 'getGpuFeatureStatus'>): Diagnostics['gpu'] {
  try {
    const { videoDecode, gpuCompositing } = app.getGpuFeatureStatus();
    return { videoDecode, gpuCompositing };
  } catch {
    return null;
  }
}
