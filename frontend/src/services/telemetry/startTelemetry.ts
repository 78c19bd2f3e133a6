/*
 * Connects the telemetry client and crash reports to the app's settings, account and remote
 * config. Consent is passed on first, then the client is started if there is a web API, and last
 * the logged errors are hooked up. With only a crash report address, no client is made and usage
 * events aren't collected here.
 */
import { describeOrigin } from '@shared/telemetry/envelope';
import { useAccountStore } from '@/stores/account/accountStore';
import { useRemoteConfigStore } from '@/stores/remoteConfig/remoteConfigStore';
import type { UnifiedState } from '@/stores/unifiedState';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { receiveTelemetry } from '@/utils/telemetry/emitTelemetry';
import { allowPageCrashReports } from './pageCrashReports';
import { reportLoggedErrors } from './reportErrors';
import { TelemetryClient } from './TelemetryClient';
import { watchRageClicks } from './watchRageClicks';

const FLUSH_INTERVAL_MS = 5000;

const selectConsent = ({ settings }: UnifiedState) => settings.telemetryConsent.state;
/**
 * Reads the store at each call, so the client sees the current answer and not the one from its
 * start.
 */
const getConsent = () => selectConsent(useUnifiedStore.getState());

/** Begins to collect usage events and errors, where there is somewhere to send them. */
export async function startTelemetry(): Promise<void> {
  const { webApiUrl, sentryDsn } = window.appAPI.cloudSettings ?? {};
  if (!webApiUrl && !sentryDsn) return;

  let client: TelemetryClient | null = null;
  // Subscribed before the first await, so an answer given during startup isn't missed. Until the
  // client exists, only the processes are told.
  useUnifiedStore.subscribe(selectConsent, async () => {
    await tellConsent();
    await client?.consentChanged();
  });
  await tellConsent();

  if (webApiUrl) client = await startClient();
  reportLoggedErrors();
}

async function startClient(): Promise<TelemetryClient> {
  const { identity, support, telemetry } = window.appAPI;
  const [installId, diagnostics] = await Promise.all([identity.getInstallId(), support.getDiagnostics()]);
  const client = new TelemetryClient({
    origin: { installId, ...describeOrigin(diagnostics) },
    getConsent,
    // Looked up for each event, so new remote settings apply without a restart of the client.
    getSettings: () => useRemoteConfigStore.getState().config.telemetry,
    getTeamId: () => useAccountStore.getState().currentTeam?.id ?? null,
    outbox: telemetry,
  });

  receiveTelemetry((event) => client.receive(event));
  watchRageClicks();
  // Sends what is too little to fill the buffer; a flush without consent or events does nothing.
  setInterval(() => client.flush(), FLUSH_INTERVAL_MS);
  document.addEventListener('visibilitychange', () => {
    // A hidden page may be closed next, so the rest is handed over now.
    if (document.hidden) void client.flush();
  });
  return client;
}

/** Both processes go by the operator's setting, which only the page knows. */
async function tellConsent(): Promise<void> {
  await window.appAPI.telemetry.setConsent(getConsent());
  // Reads the setting again, as it may have changed during the await above.
  await allowPageCrashReports(getConsent());
}
