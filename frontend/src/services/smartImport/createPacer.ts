import { sleep } from '@shared/utils/sleep';

const SLICE_MS = 20;

/** Await the result inside a long loop: every so often it gives the page a turn, so that no slide has to wait. */
export function createPacer(): () => Promise<void> {
  let sliceStart = performance.now();

  return async () => {
    if (performance.now() - sliceStart < SLICE_MS) return;
    await sleep(0);
    sliceStart = performance.now();
  };
}
