import { reportError } from '@/services/telemetry/reportErrors';
import { startTelemetry } from '@/services/telemetry/startTelemetry';
import { createRendererLogger } from '@/utils/logger';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';

const logger = createRendererLogger('AppInitialization');

/** Tells how the program started, and whether the run before it crashed. */
export async function reportLaunch(): Promise<void> {
  // Later, the recovery has already acted on the crash.
  const crashStatus = window.timelineAPI.getCrashStatus();
  await startTelemetry();
  emitTelemetry({ kind: 'app.launched', v: 1, props: { coldStart: true } });

  const crash = await crashStatus;
  if (crash.success && crash.crashed) {
    const version = crash.previousVersion ?? 'unknown';
    emitTelemetry({ kind: 'app.unclean_shutdown_detected', v: 1, props: { version } });
    reportError('crash', 'CrashReporter', 'Previous session did not exit cleanly');
  }

  await reportBootTiming();
}

/** The main process answers once the window has been revealed, and only to the first page of a launch. */
async function reportBootTiming(): Promise<void> {
  const record = await window.appAPI.system.getBootTiming();
  if (!record) return;

  logger.live('Boot timing', record);
  emitTelemetry({ kind: 'app.boot_timing', v: 1, props: record });
}
