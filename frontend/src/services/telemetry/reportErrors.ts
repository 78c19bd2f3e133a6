import { describeError, MAX_ERROR_REPORTS } from '@shared/telemetry/describeError';
import { getRecentRendererLogs, setRendererErrorSink } from '@/utils/logger';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import { captureCrash } from './pageCrashReports';

const reported = new Set<string>();
let isReporting = false;

/** Reports an error of this page load, once. An error of the reporting itself is not reported. */
export function reportError(
  source: 'renderer' | 'crash',
  namespace: string,
  message: string,
  error?: unknown,
): void {
  const key = `${namespace}\n${message}`;
  if (isReporting || reported.size >= MAX_ERROR_REPORTS || reported.has(key)) return;
  reported.add(key);

  isReporting = true;
  try {
    const logged = { namespace, message, error, recentLines: getRecentRendererLogs() };
    emitTelemetry({ kind: 'error.report', v: 1, props: describeError(logged, source) });
    void captureCrash(logged);
  } finally {
    isReporting = false;
  }
}

/** From now on, whatever is logged as an error. */
export function reportLoggedErrors(): void {
  setRendererErrorSink((tag, message, error) => reportError('renderer', tag, message, error));
}
