import { timingSafeEqual } from 'node:crypto';
import type { BrowserReturn } from '@shared/bridge/account';

type RefusalReason = 'bad-method' | 'bad-path' | 'state-mismatch' | 'no-code';

type Judgement =
  | { accepted: BrowserReturn }
  | { refused: RefusalReason; status: 400 | 404 | 405; headers?: Record<string, string> };

const RETURN_PATH = '/callback';

/** Two texts that differ leave no trace of where they do in the time it takes to tell. */
function constantTimeEquals(left: string, right: string): boolean {
  const [a, b] = [Buffer.from(left), Buffer.from(right)];
  return a.length === b.length && timingSafeEqual(a, b);
}

/** Decides whether a request is the browser coming back from the sign-in that is waited for. */
export function judgeReturn(
  { method, url }: { method?: string; url?: string },
  expectedState: string,
): Judgement {
  if (method !== 'GET') return { refused: 'bad-method', status: 405, headers: { Allow: 'GET' } };

  const target = URL.parse(url ?? '', 'http://127.0.0.1');
  if (target?.pathname !== RETURN_PATH) return { refused: 'bad-path', status: 404 };

  const state = target.searchParams.get('state');
  if (!state || !constantTimeEquals(state, expectedState)) return { refused: 'state-mismatch', status: 400 };

  const code = target.searchParams.get('code');
  if (code) return { accepted: { state, code } };

  const error = target.searchParams.get('error');
  return error ? { accepted: { state, error } } : { refused: 'no-code', status: 400 };
}

export function returnAddress(port: number): string {
  // Never "localhost", which another program could answer for.
  return `http://127.0.0.1:${port}${RETURN_PATH}`;
}
