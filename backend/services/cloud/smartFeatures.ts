import { isRecord } from '@shared/utils/isRecord';
import type { z } from 'zod';
import { createLogger } from '../../utils/logger';
import { createApiClient } from './apiClient';
import { getCloudSettings } from './cloudSettings';
import { checkReply, type HttpFailure } from './httpResult';
import { getCurrentToken } from './idTokenBridge';
import { getIdToken } from './tokenSource';

/** The service may take a minute to design slides. */
const REQUEST_TIMEOUT_MS = 75_000;
const PRE_WARM_TIMEOUT_MS = 10_000;

const log = createLogger('SmartFeatures');
const client = createApiClient(() => getCloudSettings().smartFeaturesUrl);

export interface SmartFeaturesFailure {
  ok: false;
  /** "auth" while nobody is signed in: nothing was sent. */
  kind: HttpFailure['error']['kind'] | 'auth';
  message: string;
  status?: number;
  /** What the service says of the reason. */
  detail: Record<string, unknown>;
}

const SIGNED_OUT: SmartFeaturesFailure = {
  ok: false,
  kind: 'auth',
  message: 'Smart features require a signed-in session (no ID token cached)',
  detail: {},
};

/** Whether there is a service, and somebody signed in to ask it. */
export function areSmartFeaturesReady(): boolean {
  return Boolean(getCloudSettings().smartFeaturesUrl && getCurrentToken());
}

/** Asks the service once: sent again, a request would have it do its costly work twice. Never rejects. */
export async function askSmartFeatures<Reply>(
  path: `/${string}`,
  body: object,
  schema: z.ZodType<Reply>,
  timeoutMs = REQUEST_TIMEOUT_MS,
): Promise<{ ok: true; data: Reply } | SmartFeaturesFailure> {
  if (!(await getIdToken())) return SIGNED_OUT;

  const result = checkReply(await client.post(path, body, { retry: false, timeoutMs }), schema);
  if (result.ok) return { ok: true, data: result.data };

  const { status, error } = result;
  const detail = error.kind === 'http' && isRecord(error.detail) ? error.detail : {};
  log.warn('The smart-features service did not answer', { path, kind: error.kind, status });
  return {
    ok: false,
    kind: error.kind,
    message: status === undefined ? error.message : `HTTP ${status}: ${error.message}`,
    status,
    detail,
  };
}

/** Wakes a service that may be asleep, so that its first real answer is quick. */
export function preWarmSmartFeatures(): void {
  void client.get('/health', { skipAuth: true, retry: false, timeoutMs: PRE_WARM_TIMEOUT_MS });
}
