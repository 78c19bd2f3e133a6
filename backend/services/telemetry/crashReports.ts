/*
 * Loads the crash client when consent does not rule it out, and feeds it logged errors, uncaught
 * exceptions and unhandled rejections. `startCrashReports` stores the pending client in a module
 * variable, which the other functions await, so they may be called while it still loads.
 * `allowCrashReports` then switches sending on or off and deals with the dumps that crashed
 * processes left behind.
 */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { getAppPaths } from '@backend/utils/appPaths';
import { addMainErrorSink, createLogger, getRecentLogLines } from '@backend/utils/logger';
import type { CrashClient } from '@shared/telemetry/createCrashClient';
import type { TelemetryConsent } from '@shared/telemetry/envelope';
import { errorFields } from '@shared/utils/errorName';
import type { ShellApp } from '@shell/app';
import { fetchThroughShell } from '../cloud/apiClient';
import { getCloudSettings } from '../cloud/cloudSettings';
import { reportNativeCrashes } from './nativeCrashes';
import { getTelemetryConsent } from './telemetryConsent';

const log = createLogger('sentryMain');

const dumpsFolder = () => join(getAppPaths().userData, 'crash-dumps');

let client: Promise<CrashClient | null> = Promise.resolve(null);

/**
 * Has errors of the main process reported from now on, where an address is set. Loading the client takes time, so a
 * launch whose operator has not agreed to reports does without, and stays without.
 */
export function startCrashReports(app: Pick<ShellApp, 'getVersion' | 'isPackaged' | 'keepCrashDumps'>): void {
  const { sentryDsn: dsn } = getCloudSettings();
  const consent = getTelemetryConsent();
  // A consent of null, not known yet, still loads the client, so errors during launch meet a
  // client that is ready to be enabled. Both `pending` and `opted-out` leave it unloaded.
  if (!dsn || (consent !== null && consent !== 'opted-in')) return;

  client = startClient(dsn, app);
  // A folder that cannot be made costs only the dumps; the client goes on loading.
  try {
    mkdirSync(dumpsFolder(), { recursive: true });
    app.keepCrashDumps(dumpsFolder());
  } catch (error) {
    log.warn('Crashes will leave no dump', errorFields(error));
  }
}

export async function areCrashReportsOn(): Promise<boolean> {
  return (await client) !== null;
}

/** Nothing is sent before the first call. */
export async function allowCrashReports(consent: TelemetryConsent): Promise<void> {
  if (consent === 'pending') return;

  const isAllowed = consent === 'opted-in';
  // Awaited before the dumps are read, because each dump is reported by logging an error, which a
  // client not yet enabled would lose.
  (await client)?.setEnabled(isAllowed);
  // Runs even where no client was loaded, since the dumps must be deleted either way.
  void reportNativeCrashes(dumpsFolder(), isAllowed);
}

async function startClient(
  dsn: string,
  app: Pick<ShellApp, 'getVersion' | 'isPackaged'>,
): Promise<CrashClient | null> {
  try {
    // Imported here so that a launch without reports never spends time on loading it.
    const { createCrashClient } = await import('@shared/telemetry/createCrashClient');
    const started = createCrashClient({
      dsn,
      version: app.getVersion(),
      isPackaged: app.isPackaged,
      countsRun: true,
      fetch: fetchThroughShell,
    });
    const capture = (namespace: string, message: string, error: unknown, isHandled: boolean) =>
      started.capture({ namespace, message, error, recentLines: getRecentLogLines() }, isHandled);

    addMainErrorSink((namespace, message, error) => capture(namespace, message, error, true));
    // What becomes of the program after such an error is decided elsewhere.
    process.on('uncaughtExceptionMonitor', (error) => capture('process', 'Uncaught exception', error, false));
    // Unlike the monitor above, a listener for this event changes what Node does: by default it
    // raises the rejection as an uncaught exception only when there is no listener.
    process.on('unhandledRejection', (reason) => capture('process', 'Unhandled rejection', reason, false));
    return started;
  } catch (error) {
    log.warn('Crash reports could not start', errorFields(error));
    // A failed start counts as no client, so those who await it get null and not a rejection.
    return null;
  }
}
