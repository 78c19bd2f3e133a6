import { isRecord } from '@shared/utils/isRecord';

/** Answers the signed-in user's ID token, or null when nobody is signed in; with `forceRefresh`, a new one. */
export type TokenProvider = (forceRefresh: boolean) => Promise<string | null>;

/** How far this computer's clock may differ from the server's. */
const CLOCK_SKEW_MS = 60_000;
const FALLBACK_LIFETIME_MS = 50 * 60_000;

let provider: TokenProvider | null = null;
let cached: { token: string; expiresAt: number } | null = null;
let refreshing: Promise<string | null> | null = null;

/** Installs the one place that tokens come from. What the last one gave, or is still getting, no longer counts. */
export function setTokenProvider(next: TokenProvider | null): void {
  provider = next;
  refreshing = null;
  clearCachedToken();
}

export function clearCachedToken(): void {
  cached = null;
}

/** The current ID token, or null when nobody is signed in. Callers at the same time share one refresh. */
export async function getIdToken(forceRefresh = false): Promise<string | null> {
  if (!provider) return null;

  if (!forceRefresh && cached && !hasRunOut(cached)) return cached.token;

  refreshing ??= refresh(provider, forceRefresh);
  return refreshing;
}

/** For a socket, which a token that has run out does not open. A request is tried again with a new one. */
export async function getLastingIdToken(): Promise<string | null> {
  const token = await getIdToken();
  return cached && hasRunOut(cached) ? getIdToken(true) : token;
}

async function refresh(ask: TokenProvider, forceRefresh: boolean): Promise<string | null> {
  const startedAt = Date.now();

  try {
    const token = (await ask(forceRefresh)) || null;
    if (ask === provider) {
      cached = token ? { token, expiresAt: readExpiry(token) ?? startedAt + FALLBACK_LIFETIME_MS } : null;
    }
    return token;
  } finally {
    if (ask === provider) refreshing = null;
  }
}

function hasRunOut({ expiresAt }: { expiresAt: number }): boolean {
  return expiresAt - CLOCK_SKEW_MS <= Date.now();
}

function readExpiry(token: string): number | undefined {
  const seconds = readClaims(token).exp;
  return typeof seconds === 'number' && seconds !== 0 ? seconds * 1000 : undefined;
}

/** Whom the token is for. */
export function userIdOf(token: string): string | undefined {
  const userId = readClaims(token).sub;
  return typeof userId === 'string' ? userId : undefined;
}

/** The token comes from our own sign-in and opens nothing here, so its signature is not checked. */
function readClaims(token: string): Record<string, unknown> {
  try {
    const claims: unknown = JSON.parse(Buffer.from(token.split('.')[1] ?? '', 'base64url').toString());
    return isRecord(claims) ? claims : {};
  } catch {
    return {};
  }
}
