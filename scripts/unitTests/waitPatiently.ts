import { setDefaultAutoSelectFamilyAttemptTimeout } from 'node:net';
import { vi } from 'vitest';
import { PATIENCE_MS } from './patience';

// Of themselves these give up after a second, which a busy machine can take over a few files.
const { waitFor, waitUntil } = vi;
vi.waitFor = (callback, options) => waitFor(callback, patient(options));
vi.waitUntil = (callback, options) => waitUntil(callback, patient(options));

// And where "localhost" has two addresses, a connection to the first is left after a quarter of a second.
setDefaultAutoSelectFamilyAttemptTimeout(PATIENCE_MS);

function patient<Options extends object>(options: number | Options | undefined) {
  return typeof options === 'number' ? options : { timeout: PATIENCE_MS, ...options };
}
