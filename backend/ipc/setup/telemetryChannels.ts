/*
 * Connects the page's telemetry and install identity channels to the services behind them. The
 * identity is made first and returned, because the pipeline reads its install ID from that same
 * instance. Events from the page are queued in the pipeline and posted to the cloud, while the
 * consent channel governs both crash reports and the pipeline. Where there is no pipeline, the
 * channels are still bound and answer with zero or nothing, so the page needs no special case.
 */
import { join } from 'node:path';
import { TELEMETRY_PATH } from '@cloud/telemetry';
import { installIdentityChannels, telemetryChannels } from '@shared/bridge/telemetry';
import { describeOrigin } from '@shared/telemetry/envelope';
import { orvaneApi } from '../../services/cloud/apiClient';
import { getCloudSettings } from '../../services/cloud/cloudSettings';
import { collectDiagnostics } from '../../services/support/collectDiagnostics';
import { allowCrashReports, areCrashReportsOn } from '../../services/telemetry/crashReports';
import { InstallIdentity } from '../../services/telemetry/InstallIdentity';
import { TelemetryPipeline } from '../../services/telemetry/TelemetryPipeline';
import { getTelemetryConsent, setTelemetryConsent } from '../../services/telemetry/telemetryConsent';
import { handle } from '../handlerEntry';
import type { IPCRegistry } from '../IPCRegistry';
import type { IpcDependencies } from './dependencies';

export function registerInstallIdentityChannels(
  registry: IPCRegistry,
  { paths }: Pick<IpcDependencies, 'paths'>,
): InstallIdentity {
  const identity = new InstallIdentity(join(paths.userData, 'telemetry-identity.json'));

  registry.bind(handle(installIdentityChannels.getInstallId, () => identity.getInstallId()));
  registry.bind(handle(installIdentityChannels.resetInstallId, () => identity.resetInstallId()));
  return identity;
}

/** Without a web API, events go nowhere and are not kept. */
export function registerTelemetryChannels(
  registry: IPCRegistry,
  { shell, paths, crashReporter, onQuit }: IpcDependencies,
  identity: InstallIdentity,
): void {
  const pipeline = getCloudSettings().webApiUrl
    ? new TelemetryPipeline({
        dbPath: join(paths.userData, 'telemetry.db'),
        getConsent: getTelemetryConsent,
        // Asked through a function, so an ID that was reset through the channel above is picked up
        // at the next call instead of staying fixed from startup.
        getInstallId: () => identity.getInstallId(),
        getOrigin: () => describeOrigin(collectDiagnostics(shell.app, crashReporter)),
        isOnline: () => shell.network.isOnline(),
        // The sign-in would tell who it is.
        post: (events) => orvaneApi.post(TELEMETRY_PATH, { events }, { skipAuth: true }),
      })
    : null;

  registry.bind(handle(telemetryChannels.sentryActive, areCrashReportsOn));
  registry.bind(
    handle(telemetryChannels.setConsent, async (_event, consent) => {
      // The stored choice changes first, since the pipeline's getConsent reads it. The pipeline is
      // told last, after crash reporting has settled.
      setTelemetryConsent(consent);
      await allowCrashReports(consent);
      pipeline?.setConsent(consent);
    }),
  );
  registry.bind(handle(telemetryChannels.enqueue, (_event, envelopes) => pipeline?.enqueue(envelopes)));
  // A page that asks for the size without a pipeline gets 0, the same as for an empty queue.
  registry.bind(handle(telemetryChannels.size, () => pipeline?.size() ?? 0));
  registry.bind(handle(telemetryChannels.drainNow, () => pipeline?.upload()));
  registry.bind(handle(telemetryChannels.purgeQueue, () => pipeline?.purge() ?? 0));

  // Starts after the channels are bound, and the stop is left to the quit hook.
  pipeline?.start();
  onQuit('telemetry', () => pipeline?.stop());
}
