import { z } from 'zod';

/**
 * `POST` by whoever is signed in, as `multipart/form-data`: the fields below, and where there is a log, its text as the
 * file `log_file`, gzipped. A report that is too long is refused with a 413.
 */
export const PROBLEM_REPORT_PATH = '/api/report';
export const MAX_PROBLEM_REPORT_BYTES = 3 * 1024 ** 2;

export const problemReportFieldsSchema = z.object({
  description: z.string().min(1),
  source: z.literal('desktop'),
  app_version: z.string(),
  platform: z.string(),
  install_id: z.uuid(),
  /** Of the page's run, by which its telemetry events are found; empty where there is none. */
  session_id: z.string(),
  /** The last lines that both processes logged. */
  recent_logs: z.string(),
  /** How sync stands, as JSON: ids, counts and codes. */
  sync: z.string(),
});
export type ProblemReportFields = z.infer<typeof problemReportFieldsSchema>;

export const problemReportReplySchema = z.object({ ok: z.literal(true), report_id: z.string().optional() });
