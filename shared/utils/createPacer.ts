import { sleep } from './sleep';

/**
 * For work in the main process that nobody waits for: a slide passes there several times on its way to the screens,
 * and may have to wait each time.
 */
export const BACKGROUND_SLICE_MS = 4;

/**
 * Await the result inside a long loop: every so often it gives other work a turn, so that no slide has to wait.
 * `restMs` answers how long it leaves the processor alone after each slice.
 */
export function createPacer(sliceMs = 20, restMs = () => 0): () => Promise<void> {
  let sliceStart = Date.now();

  return async () => {
    if (Math.abs(Date.now() - sliceStart) < sliceMs) return;
    await sleep(restMs());
    sliceStart = Date.now();
  };
}
