/*
 * Takes requests from the control link, runs them through the live command runner in turn, and
 * sends back a result for each command that was run in time. A request passes from handle through
 * the turns to run, and its result leaves through answer. A count of waiting requests limits the
 * backlog, and a stopped flag silences what is still queued or running.
 */
import type { ControlLinkAnswer, ControlLinkRequest } from '@shared/bridge/controlLink';
import type { ControlAction, ControlResult } from '@shared/controlLink/protocol';
import { errorName } from '@shared/utils/errorName';
import { createTurns } from '@/services/commands/createTurns';
import { runLiveCommand } from '@/services/commands/runLiveCommand';
import { createRendererLogger } from '@/utils/logger';

/**
 * Counts requests that have not started yet. The running one has already left the count, so 17 can
 * be in hand at once.
 */
const MAX_WAITING = 16;
const LOG_WINDOW_MS = 30_000;

const logger = createRendererLogger('ControlLink');

async function runControlAction(action: ControlAction): Promise<ControlResult> {
  try {
    return await runLiveCommand(action, 'number' in action ? { number: action.number } : {});
  } catch (error) {
    // A throw becomes a result of its own, so the controller still gets an answer and the next
    // turn is not affected.
    const details = { kind: action.kind, error: errorName(error) };
    logger.throttle('command', LOG_WINDOW_MS, 'warn', 'Control link command failed', details);
    return { kind: 'failed' };
  }
}

/** Runs the controllers' commands one at a time, in the order they came. */
export function createControlLinkCommandQueue(
  sendResult: (answer: ControlLinkAnswer) => void,
  afterCommand: () => void,
) {
  const inTurn = createTurns();
  let waiting = 0;
  let stopped = false;

  function answer(requestId: string, result: ControlResult): void {
    // Catches failures of both callbacks, so neither can reach the caller of handle or reject the
    // turn.
    try {
      sendResult({ requestId, result });
      afterCommand();
    } catch (error) {
      logger.throttle('answer', LOG_WINDOW_MS, 'warn', 'Control link could not answer', errorName(error));
    }
  }

  async function run({ requestId, action, deadline }: ControlLinkRequest): Promise<void> {
    // Must come before the early return, or skipped requests would hold their places for good and
    // the queue would end up always busy.
    waiting--;
    // A request that is past its deadline is dropped without an answer.
    if (stopped || Date.now() > deadline) return;

    const result = await runControlAction(action);
    // Stopping does not interrupt a command that is under way. It only withholds the answer.
    if (!stopped) answer(requestId, result);
  }

  return {
    handle(request: ControlLinkRequest): void {
      if (waiting >= MAX_WAITING) {
        answer(request.requestId, { kind: 'busy' });
        return;
      }

      waiting++;
      void inTurn(() => run(request));
    },

    stop(): void {
      stopped = true;
    },
  };
}
