/*
 * Serves the support page's two requests: to see the diagnostics, and to send a problem report.
 * Both draw on the same sources, so the diagnostics a user is shown are gathered in the same way
 * as those available to the report.
 */
import { supportChannels } from '@shared/bridge/support';
import { fetchThroughShell } from '../../services/cloud/apiClient';
import { collectDiagnostics } from '../../services/support/collectDiagnostics';
import { submitProblemReport } from '../../services/support/submitProblemReport';
import type { InstallIdentity } from '../../services/telemetry/InstallIdentity';
import { fileLogger } from '../../utils/fileLogger';
import { handle } from '../handlerEntry';
import type { IPCRegistry } from '../IPCRegistry';
import type { IpcDependencies } from './dependencies';

export function registerSupportChannels(
  registry: IPCRegistry,
  { shell, crashReporter }: Pick<IpcDependencies, 'shell' | 'crashReporter'>,
  identity: InstallIdentity,
): void {
  const sources = {
    fetch: fetchThroughShell,
    collectDiagnostics: () => collectDiagnostics(shell.app, crashReporter),
    // Wrapped so that the method keeps its `identity`, and the id is asked for only when a report
    // needs it.
    getInstallId: () => identity.getInstallId(),
    getLogPath: fileLogger.getLogFilePath,
  };

  registry.bind(handle(supportChannels.getDiagnostics, sources.collectDiagnostics));
  registry.bind(
    handle(supportChannels.submitReport, (_event, report) => submitProblemReport(report, sources)),
  );
}
