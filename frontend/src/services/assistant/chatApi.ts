import { ASSISTANT_PATH } from '@cloud/assistant';
import { errorFields } from '@shared/utils/errorName';
import type { z } from 'zod';
import { idToken, webPage } from '@/services/account/webApi';
import { createRendererLogger } from '@/utils/logger';

interface ChatRequest {
  body?: object;
  headers?: Record<string, string>;
  signal?: AbortSignal;
}

const logger = createRendererLogger('Wrenna');

/** The token of whoever is signed in, or null when it cannot be had. */
export function chatToken(): Promise<string | null> {
  return idToken().catch(() => null);
}

export function requestChat(
  method: 'GET' | 'POST',
  path: string,
  token: string,
  { body, headers, signal }: ChatRequest = {},
): Promise<Response> {
  return fetch(webPage(ASSISTANT_PATH + path), {
    method,
    headers: {
      Authorization: `Bearer ${token}`,
      ...(method === 'POST' && { 'Content-Type': 'application/json' }),
      ...headers,
    },
    body: body && JSON.stringify(body),
    signal,
  });
}

interface ChatCall<Schema extends z.ZodType> {
  method?: 'GET' | 'POST';
  body?: object;
  answer: Schema;
  limitMs?: number;
  /** The answer says what became of it whatever its status. */
  anyStatus?: boolean;
}

const CALL_LIMIT_MS = 20_000;

/** For what the chat can do without: a failure is only logged, and answers null. */
export async function askChat<Schema extends z.ZodType>(
  path: string,
  { method = 'POST', body, answer, limitMs = CALL_LIMIT_MS, anyStatus }: ChatCall<Schema>,
): Promise<z.output<Schema> | null> {
  const token = await chatToken();
  if (!token) return null;

  try {
    const response = await requestChat(method, path, token, { body, signal: AbortSignal.timeout(limitMs) });
    if (response.ok || anyStatus) return answer.parse(await response.json());
    logger.warn('chat request rejected', { path, status: response.status });
  } catch (error) {
    logger.warn('chat request threw', { path, ...errorFields(error) });
  }
  return null;
}

/** Answers whether the service took it. */
export async function tellChat(path: string, body: object, limitMs = CALL_LIMIT_MS): Promise<boolean> {
  const token = await chatToken();
  if (!token) return false;

  const request = requestChat('POST', path, token, { body, signal: AbortSignal.timeout(limitMs) });
  const response = await request.catch(() => null);
  if (!response?.ok) logger.warn('chat request rejected', { path, status: response?.status });
  return response?.ok ?? false;
}
