import { setTimeout as delay } from 'node:timers/promises';

const TIMEOUT_MS = 60_000;
const INTERVAL_MS = 25;

/** Asks until there is an answer. An error from `find` ends the wait. */
export async function waitFor<Found>(
  what: string,
  find: () => Found | Promise<Found>,
): Promise<Exclude<NonNullable<Found>, false>> {
  const deadline = Date.now() + TIMEOUT_MS;

  while (Date.now() < deadline) {
    const found = await find();
    if (isAnswer(found)) return found;
    await delay(INTERVAL_MS);
  }

  throw new Error(`Gave up waiting for ${what}`);
}

function isAnswer<Found>(found: Found): found is Exclude<NonNullable<Found>, false> {
  return found !== undefined && found !== null && found !== false;
}
