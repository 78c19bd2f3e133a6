import type { z } from 'zod';

type HttpError =
  | { kind: 'network' | 'timeout' | 'aborted' | 'parse'; message: string }
  | {
      kind: 'http';
      message: string;
      status: number;
      /** How long the server asks to be left alone. */
      retryAfterMs?: number;
      /** What the server says of the reason, where its body has our services' form. */
      detail?: unknown;
    };

export interface HttpFailure {
  ok: false;
  /** Only when a response arrived. */
  status?: number;
  error: HttpError;
  /** Whether the same request may succeed later. */
  retryable: boolean;
}

interface HttpSuccess<Data = unknown> {
  ok: true;
  status: number;
  /** The JSON body; undefined where there was none. */
  data: Data;
  headers: Headers;
}

export type HttpResult<Data = unknown> = HttpSuccess<Data> | HttpFailure;

/** Takes a success only when its body has the shape that its caller needs. */
export function checkReply<Data>(result: HttpResult, schema: z.ZodType<Data>): HttpResult<Data> {
  if (!result.ok) return result;

  const reply = schema.safeParse(result.data);
  if (reply.success) return { ...result, data: reply.data };

  const error = { kind: 'parse', message: 'unexpected response body' } as const;
  return { ok: false, status: result.status, error, retryable: false };
}
