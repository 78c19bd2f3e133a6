import type { CrashClient } from '@shared/telemetry/createCrashClient';
import type { LoggedError } from '@shared/telemetry/describeError';
import type { TelemetryConsent } from '@shared/telemetry/envelope';
import { errorFields } from '@shared/utils/errorName';
import { getAppVersion } from '@/services/updates/appVersion';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('SentryRenderer');

let client: CrashClient | null = null;
let starting: Promise<void> | undefined;

/** The main process decides at its start whether a run sends crash reports, and the page goes by that. */
async function start(dsn: string): Promise<void> {
  try {
    if (!(await window.appAPI.telemetry.sentryActive())) return;

    const [{ createCrashClient }, version] = await Promise.all([
      import('@shared/telemetry/createCrashClient'),
      getAppVersion(),
    ]);
    client = createCrashClient({
      dsn,
      version: version ?? 'unknown',
      isPackaged: import.meta.env.PROD,
      countsRun: false,
      fetch: (url, init) => fetch(url, init),
    });
  } catch (error) {
    logger.warn('Crash reports could not start', errorFields(error));
  }
}

/** Reports what goes wrong in the page from the time the operator agrees to it, and no longer than that. */
export async function allowPageCrashReports(consent: TelemetryConsent): Promise<void> {
  const dsn = window.appAPI.cloudSettings?.sentryDsn;
  if (!dsn) return;

  if (consent === 'opted-in') starting ??= start(dsn);
  await starting;
  client?.setEnabled(consent === 'opted-in');
}

/** An error may come while the client is still loading. */
export async function captureCrash(error: LoggedError): Promise<void> {
  await starting;
  client?.capture(error);
}
