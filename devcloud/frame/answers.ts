import type { ServerResponse } from 'node:http';

/** What a route answers. Nothing at all is a 204. */
export interface Answer {
  status?: number;
  headers?: Record<string, string>;
  json?: unknown;
  bytes?: Uint8Array | string;
  /** Takes the open response over, to send it in its own time. */
  write?(response: ServerResponse): void;
}

/** Thrown by a route to refuse its request. The body is `{detail: {code, ...more}}`. */
export class Refusal extends Error {
  readonly answer: Answer;

  constructor(status: number, code: string, more: Record<string, unknown> = {}) {
    super(`${status} ${code}`);
    this.answer = { status, json: { detail: { code, ...more } } };
  }
}

export function send(response: ServerResponse, { status, headers, json, bytes, write }: Answer): void {
  // A caller need not wait for an answer that takes long.
  if (response.destroyed) return;

  const hasBody = json !== undefined || bytes !== undefined || write !== undefined;
  if (json !== undefined) response.setHeader('Content-Type', 'application/json');
  response.writeHead(status ?? (hasBody ? 200 : 204), headers);

  if (write) write(response);
  else response.end(json === undefined ? bytes : JSON.stringify(json));
}
