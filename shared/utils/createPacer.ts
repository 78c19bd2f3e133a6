import { sleep } from './sleep';

/**
 * For work in the main process that nobody waits for: a slide passes there several times on its way to the screens,
 * and may have to wait each time.
 */
export const BACKGROUND_SLICE_MS = 4;

/** Await the result inside a long loop: every so often it gives other work a turn, so that no slide has to wait. */
export function createPacer(sliceMs = 20): () => Promise<void> {
  let sliceStart = Date.now();

  return async () => {
    if (Math.abs(Date.now() - sliceStart) < sliceMs) return;
    await sleep(0);
    sliceStart = Date.now();
  };
}
