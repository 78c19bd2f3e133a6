/*
 * Checks that the gate holds a page's calls until the readiness question settles or the time limit
 * passes, then performs them in their original order. A stub messaging records each channel it
 * gets, and the test settles the question by hand.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { gateBridgeUntilHandlersReady, HANDLERS_READY_CHANNEL } from './handlersReadyGate';

// The gate sets its time limit as soon as it is created, so the fake clock must be in place before
// that.
beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

function gatedPage() {
  const question = Promise.withResolvers<boolean>();
  const received: string[] = [];

  const gated = gateBridgeUntilHandlersReady({
    invoke(channel) {
      if (channel === HANDLERS_READY_CHANNEL) return question.promise;

      received.push(channel);
      return Promise.resolve(`answer ${channel}`);
    },
    send(channel) {
      if (channel === 'uncopyable') throw new Error('Cannot be copied');
      received.push(channel);
    },
    on: () => () => {},
  });
  return { gated, question, received };
}

it.each(['an answer', 'a refusal', 'the cap'])(
  'holds calls, then releases them in order at %s',
  async (cause) => {
    const { gated, question, received } = gatedPage();
    const first = gated.invoke('a');
    gated.send('b');
    const last = gated.invoke('c');

    // One millisecond short of the default limit of 30,000, so the single millisecond added below
    // is what opens the gate in the third case.
    await vi.advanceTimersByTimeAsync(29_999);
    expect(received).toEqual([]);

    if (cause === 'an answer') question.resolve(true);
    else if (cause === 'a refusal') question.reject(new Error('No handler'));
    else vi.advanceTimersByTime(1);

    expect(await Promise.all([first, last])).toEqual(['answer a', 'answer c']);
    gated.send('d');
    expect(received).toEqual(['a', 'b', 'c', 'd']);
  },
);

it('does not lose the failure of a held send, nor the calls behind it', async () => {
  const { gated, question } = gatedPage();
  gated.send('uncopyable');
  const behind = gated.invoke('a');
  question.resolve(true);

  expect(await behind).toBe('answer a');
  // Opening the gate cleared its time limit, so the timer left to run is the one that throws the
  // held send's error again.
  expect(() => vi.runAllTimers()).toThrow('Cannot be copied');
});
