const RECONNECT_BASE_MS = 500;
const RECONNECT_CAP_MS = 30_000;
const RECONNECT_MAX_ATTEMPTS = 12;

/** A random wait, so that after an outage the computers don't all come back at once. Attempts count from 0. */
export function reconnectDelayMs(attempt: number, random: () => number = Math.random): number {
  return random() * Math.min(RECONNECT_CAP_MS, RECONNECT_BASE_MS * 2 ** attempt);
}

export function hasExhaustedReconnects(attempt: number): boolean {
  return attempt >= RECONNECT_MAX_ATTEMPTS;
}
