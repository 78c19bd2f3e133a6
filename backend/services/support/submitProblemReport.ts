/*
 * Turns an operator's words into one authorised multipart POST and every outcome into a result
 * value. The description is checked first, then a token is fetched, and only then are diagnostics,
 * log lines and the packed log gathered, so a report that cannot be sent costs no packing. The
 * answer passes through a status table and a reply schema before it counts as success.
 */
import {
  MAX_PROBLEM_REPORT_BYTES,
  PROBLEM_REPORT_PATH,
  type ProblemReportFields,
  problemReportReplySchema,
} from '@cloud/problemReport';
import type { Diagnostics, ProblemReport, SubmitReportResult } from '@shared/bridge/support';
import { errorFields, errorName } from '@shared/utils/errorName';
import { redactLogLines } from '@shared/utils/logRedaction';
import { createLogger, getRecentLogLines } from '../../utils/logger';
import { getCloudSettings } from '../cloud/cloudSettings';
import type { Fetch } from '../cloud/exchange';
import { getIdToken } from '../cloud/tokenSource';
import { collectSyncDiagnostics } from '../sync/controls/syncDiagnostics';
import { buildMultipart } from './multipart';
import { packLog } from './packLog';

interface ReportSources {
  fetch: Fetch;
  collectDiagnostics(): Diagnostics;
  getInstallId(): string;
  /** Of `main.log`. */
  getLogPath(): string | undefined;
}

type Refusal = Extract<SubmitReportResult, { ok: false }>['error'];

const MAX_DESCRIPTION_CHARACTERS = 10_000;
const MAX_RECENT_LINES = 300;
const TIME_LIMIT_MS = 30_000;

/**
 * Statuses that have a word of their own. Any other failure keeps its number, so 503 is answered
 * as `http-503`.
 */
const REFUSALS: Record<number, Refusal> = {
  401: 'not-signed-in',
  413: 'too-large',
  422: 'invalid',
  429: 'rate-limited',
};

const log = createLogger('ProblemReportService');

/** Sends what the operator says went wrong, with the logs that may explain it. It never rejects, and never tries twice. */
export async function submitProblemReport(
  report: ProblemReport,
  sources: ReportSources,
): Promise<SubmitReportResult> {
  // Trimmed before it is cut, so blanks around the text use up none of the 10,000 characters, and
  // blanks alone count as empty.
  const description = report.description.trim().slice(0, MAX_DESCRIPTION_CHARACTERS);
  if (!description) return refuse('empty-description');

  try {
    const token = await getIdToken();
    if (!token) return refuse('not-signed-in');

    const { contentType, body } = await buildBody({ ...report, description }, sources);
    const response = await sources.fetch(`${getCloudSettings().webApiUrl}${PROBLEM_REPORT_PATH}`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${token}`, 'Content-Type': contentType },
      body: new Uint8Array(body),
      signal: AbortSignal.timeout(TIME_LIMIT_MS),
    });
    // Without this `await`, a rejection while the answer is read would bypass the catch and reach
    // the caller.
    return await readAnswer(response);
  } catch (error) {
    log.error('Problem report submission failed', errorFields(error));
    return refuse('network');
  }
}

function refuse(error: Refusal): SubmitReportResult {
  return { ok: false, error };
}

async function buildBody(report: ProblemReport, sources: ReportSources) {
  const { appVersion, platform } = sources.collectDiagnostics();
  const fields: ProblemReportFields = {
    description: report.description,
    source: 'desktop',
    app_version: appVersion,
    platform,
    install_id: sources.getInstallId(),
    session_id: report.sessionId ?? '',
    recent_logs: joinRecentLines(report.recentRendererLogs),
    sync: describeSync(),
  };

  const bytes = await packLog(sources.getLogPath());
  if (!bytes) return buildMultipart(fields);

  const whole = buildMultipart(fields, {
    field: 'log_file',
    name: 'main.log.gz',
    type: 'application/gzip',
    bytes,
  });
  // The cap applies to the finished body, with fields and multipart framing, not to the packed log
  // alone. A body of exactly the cap still goes.
  if (whole.body.length <= MAX_PROBLEM_REPORT_BYTES) return whole;

  log.warn('Problem report over size cap — dropping log file', { bytes: whole.body.length });
  return buildMultipart(fields);
}

function joinRecentLines(pageLines: string[]): string {
  // The cut takes from the front, so renderer lines go first. With 250 of them and 100 from main
  // there are 352 entries: the first marker and the 51 oldest renderer lines are dropped.
  const lines = ['--- renderer ---', ...pageLines, '--- main ---', ...getRecentLogLines()];
  return redactLogLines(lines.slice(-MAX_RECENT_LINES)).join('\n');
}

/** Whoever reports a problem may have it with just these databases. */
function describeSync(): string {
  // A ledger that cannot be read must not stop the report, so the error's name goes in its place.
  try {
    return JSON.stringify(collectSyncDiagnostics());
  } catch (error) {
    return JSON.stringify({ unreadable: errorName(error) });
  }
}

async function readAnswer(response: Response): Promise<SubmitReportResult> {
  const { ok, status } = response;
  if (!ok) {
    log.warn('Problem report rejected', { status });
    return refuse(REFUSALS[status] ?? `http-${status}`);
  }

  // A body that is not JSON becomes null and is judged by the schema; thrown, it would be answered
  // as 'network'.
  const reply = problemReportReplySchema.safeParse(await response.json().catch(() => null));
  if (!reply.success) {
    log.warn('Problem report response not ok');
    return refuse('bad-response');
  }

  const { report_id: reportId } = reply.data;
  log.info('Problem report submitted', { reportId: reportId ?? 'unknown' });
  return { ok: true, reportId };
}
