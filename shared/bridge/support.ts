import { z } from 'zod';
import { invoke } from './contract';

/** What support must know of a computer and of the program on it. */
export interface Diagnostics {
  appVersion: string;
  platform: string;
  osVersion: string;
  arch: string;
  /** These two are empty where the host has none. */
  shellVersion: string;
  shellRuntimeVersion: string;
  locale: string;
  timestamp: number;
  /** The run before this one, when it did not end in order: when it began, and the version that runs now. */
  lastCrash: { startTime: number; version: string } | null;
  /** In the words of the host. */
  gpu: { videoDecode: string; gpuCompositing: string } | null;
}

const EMPTY_REPORT = { description: '', sessionId: null, recentRendererLogs: [] };

/** What only the page knows. The main process adds the rest. */
const problemReportSchema = z
  .object({
    description: z.string().catch(''),
    sessionId: z.string().nullable().catch(null),
    recentRendererLogs: z.array(z.string()).catch([]),
  })
  .catch(EMPTY_REPORT);

export type ProblemReport = z.output<typeof problemReportSchema>;

type SubmitError =
  | 'empty-description'
  | 'not-signed-in'
  | 'too-large'
  | 'invalid'
  | 'rate-limited'
  | `http-${number}`
  | 'bad-response'
  | 'network';

export type SubmitReportResult = { ok: true; reportId?: string } | { ok: false; error: SubmitError };

export const supportChannels = {
  getDiagnostics: invoke('support:get-diagnostics').returns<Diagnostics>(),
  submitReport: invoke('support:submit-report', problemReportSchema).returns<SubmitReportResult>(),
};
