/*
 * Takes problem reports over one POST route, checks size, form and fields in that order, and keeps
 * what passes in the returned reports, in memory.
 */
import { gunzipSync } from 'node:zlib';
import {
  MAX_PROBLEM_REPORT_BYTES,
  PROBLEM_REPORT_PATH,
  type ProblemReportFields,
  problemReportFieldsSchema,
} from '@cloud/problemReport';
import { Refusal } from '../frame/answers';
import type { CloudRequest } from '../frame/CloudRequest';
import type { ServiceFrame } from '../frame/ServiceFrame';

interface ReceivedReport extends ProblemReportFields {
  uid: string;
  /** The text of its log file. */
  log?: string;
}

async function readForm({ bytes, headers }: CloudRequest): Promise<FormData> {
  // Response does the parsing of the form. It needs the request's Content-Type, which for a
  // multipart form names the boundary between the parts.
  const body = new Response(new Uint8Array(bytes), {
    headers: { 'Content-Type': headers['content-type'] ?? '' },
  });
  return body.formData().catch(() => {
    throw new Refusal(422, 'INVALID_FORM');
  });
}

async function readLog(file: ReturnType<FormData['get']>): Promise<string | undefined> {
  // A missing field, or one sent as text, counts as no log.
  if (!(file instanceof File)) return undefined;
  return gunzipSync(await file.arrayBuffer()).toString();
}

/** Takes in the problems that operators report. */
export function startSupport(cloud: ServiceFrame) {
  const reports: ReceivedReport[] = [];

  cloud.route(`POST ${PROBLEM_REPORT_PATH}`, async (request) => {
    const { uid } = request.account();
    if (request.bytes.length > MAX_PROBLEM_REPORT_BYTES) throw new Refusal(413, 'REPORT_TOO_LARGE');

    const form = await readForm(request);
    const fields = problemReportFieldsSchema.safeParse(Object.fromEntries(form));
    if (!fields.success) throw new Refusal(422, 'INVALID_BODY', { problem: fields.error.message });

    // The log is unpacked before push runs, so a file that gunzipSync rejects leaves no report
    // behind. The id is the length after the push: the first is report-1.
    reports.push({ uid, ...fields.data, log: await readLog(form.get('log_file')) });
    return { json: { ok: true, report_id: `report-${reports.length}` } };
  });

  return { reports };
}
