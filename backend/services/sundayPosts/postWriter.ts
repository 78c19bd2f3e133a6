/*
 * Sends three kinds of writing requests through one helper, each with its own path, reply schema
 * and time limit. Callers get either the parsed reply or a failure with `success: false`, a code
 * and the usage if it is known.
 */
import { askSmartFeatures } from '@backend/services/cloud/smartFeatures';
import {
  type RewriteRequest,
  rewriteReplySchema,
  type WeekRequest,
  type WrappedRequest,
  weekReplySchema,
  wrappedReplySchema,
} from '@cloud/postWriter';
import type { z } from 'zod';

const WRITING_TIMEOUT_MS = 110_000;
const WRAPPED_TIMEOUT_MS = 175_000;

export const designSocialPosts = (request: WeekRequest) =>
  ask('/design-social-posts', request, weekReplySchema, WRITING_TIMEOUT_MS);

export const rewriteSocialPost = (request: RewriteRequest) =>
  ask('/social-posts/rewrite', request, rewriteReplySchema, WRITING_TIMEOUT_MS);

export const designSocialWrapped = (request: WrappedRequest) =>
  ask('/social-posts/wrapped', request, wrappedReplySchema, WRAPPED_TIMEOUT_MS);

async function ask<Reply>(path: `/${string}`, request: object, schema: z.ZodType<Reply>, timeoutMs: number) {
  // `ok` speaks of the exchange, not of the writing: a parsed reply with `success: false` and the
  // code 'filtered' is returned unchanged.
  const result = await askSmartFeatures(path, request, schema, timeoutMs);
  if (result.ok) return result.data;

  const { kind, status, detail } = result;
  // The answer's own code is more exact than the kind, so it goes first. A refused sign-in
  // outranks both: 401 is 'signed_out' even with another code.
  const reason = typeof detail.code === 'string' ? detail.code : kind;
  const isSignedOut = kind === 'auth' || status === 401;
  return {
    success: false as const,
    code: isSignedOut ? 'signed_out' : reason,
    usage: detail.usage ?? null,
  };
}
