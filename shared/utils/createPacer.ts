import { sleep } from './sleep';

const SLICE_MS = 20;

/** Await the result inside a long loop: every so often it gives other work a turn, so that no slide has to wait. */
export function createPacer(): () => Promise<void> {
  let sliceStart = Date.now();

  return async () => {
    if (Math.abs(Date.now() - sliceStart) < SLICE_MS) return;
    await sleep(0);
    sliceStart = Date.now();
  };
}
