import { withTimeout } from '@shared/utils/withTimeout';

const PATIENCE_MS = 1000;

/**
 * Runs what one hand asks for in the order of its presses. A slide that doesn't come, as from a slow disk, holds up the
 * next press for no longer than this, so that the operator can go on or clear the screens.
 */
export function createTurns(): <Result>(step: () => Promise<Result>) => Promise<Result> {
  let turn: Promise<unknown> = Promise.resolve();

  return (step) => {
    const result = turn.then(step);
    turn = turn.then(() => withTimeout(result, PATIENCE_MS, { fallback: null })).catch(() => {});
    return result;
  };
}
