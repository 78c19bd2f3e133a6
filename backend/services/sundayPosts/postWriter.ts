import { createApiClient } from '@backend/services/cloud/apiClient';
import { getCloudSettings } from '@backend/services/cloud/cloudSettings';
import { checkReply, type HttpFailure } from '@backend/services/cloud/httpResult';
import { getIdToken } from '@backend/services/cloud/tokenSource';
import { createLogger } from '@backend/utils/logger';
import {
  type RewriteRequest,
  rewriteReplySchema,
  type WeekRequest,
  type WrappedRequest,
  weekReplySchema,
  wrappedReplySchema,
} from '@cloud/postWriter';
import { isRecord } from '@shared/utils/isRecord';
import type { z } from 'zod';

const WRITING_TIMEOUT_MS = 110_000;
const WRAPPED_TIMEOUT_MS = 175_000;

const log = createLogger('PostWriter');
const client = createApiClient(() => getCloudSettings().smartFeaturesUrl);

export const designSocialPosts = (request: WeekRequest) =>
  ask('/design-social-posts', request, weekReplySchema, WRITING_TIMEOUT_MS);

export const rewriteSocialPost = (request: RewriteRequest) =>
  ask('/social-posts/rewrite', request, rewriteReplySchema, WRITING_TIMEOUT_MS);

export const designSocialWrapped = (request: WrappedRequest) =>
  ask('/social-posts/wrapped', request, wrappedReplySchema, WRAPPED_TIMEOUT_MS);

/** Asks once: a second try would have the writer write, and the church pay, again. */
async function ask<Reply>(path: string, request: object, schema: z.ZodType<Reply>, timeoutMs: number) {
  if (!(await getIdToken())) return refusal('signed_out');

  const result = checkReply(await client.post(path, request, { retry: false, timeoutMs }), schema);
  if (result.ok) return result.data;

  const { code, usage } = reasonOf(result);
  log.warn('The post writer did not answer', { path, status: result.status, code });
  return refusal(code, usage);
}

function reasonOf({ status, error }: HttpFailure): { code: string; usage?: unknown } {
  const detail = error.kind === 'http' && isRecord(error.detail) ? error.detail : {};
  const code = typeof detail.code === 'string' ? detail.code : error.kind;
  return { code: status === 401 ? 'signed_out' : code, usage: detail.usage };
}

function refusal(code: string, usage: unknown = null) {
  return { success: false as const, code, usage };
}
