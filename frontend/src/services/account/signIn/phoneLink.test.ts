/*
 * Runs the phone link against a scripted service under fake timers, and checks how each series of
 * answers ends and how long the polling waits.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startPhoneLink } from './phoneLink';

vi.mock('@/services/cloud/cloudClient', () => ({
  getCloudAuth: async () => ({ signInWithCustomToken: async (token: string) => ({ uid: token }) }),
}));

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('appAPI', {
    system: { getDeviceLabel: async () => '' },
    update: { getVersion: async () => '1.0.0' },
  });
});
afterEach(() => vi.useRealTimers());

const APPROVED = () => Response.json({ customToken: 'ruth' });
const answer = (status: number) => () => new Response(null, { status });
const failure = () => {
  throw new TypeError('Failed to fetch');
};

/** Has the service answer each poll with the next of these, and the last one from then on. */
async function pollFor(answers: Array<() => Response>) {
  const polledAt: number[] = [];
  vi.stubGlobal('fetch', async (url: string) => {
    if (url.endsWith('/start')) return Response.json({ code: 'c', codeDisplay: 'ABCD', qrPayload: 'q' });
    polledAt.push(Date.now());
    // The last answer is never taken off the list, so a single one repeats until the link ends.
    return (answers.length > 1 ? answers.shift() : answers[0])?.();
  });

  const link = await startPhoneLink(new AbortController().signal);
  // Both endings become plain strings here, before the clock moves, so that a rejection already
  // has its handler.
  const outcome = link
    .signIn(() => {})
    .then(
      ({ uid }) => uid,
      ({ kind }) => kind,
    );
  // Has to outlast the code's lifetime, or the "expired" row would never end.
  await vi.advanceTimersByTimeAsync(11 * 60_000);
  return { outcome: await outcome, polledAt };
}

// The second row has four failures, a pending answer, then four more. The pending answer sets the
// count back to zero, so the limit of five is not reached.
test.each([
  ['ruth', [answer(202), answer(202), APPROVED]],
  [
    'ruth',
    [failure, answer(500), failure, failure, answer(202), failure, answer(502), failure, failure, APPROVED],
  ],
  ['exchange-failed', [failure]],
  ['exchange-failed', [answer(404)]],
  ['exchange-failed', [() => Response.json({})]],
  ['expired', [answer(202)]],
] as const)('ends with %s, case %#', async (expected, answers) => {
  expect((await pollFor([...answers])).outcome).toBe(expected);
});

test('leaves a busy service alone for ten seconds', async () => {
  const { polledAt } = await pollFor([answer(429), APPROVED]);
  expect((polledAt[1] ?? 0) - (polledAt[0] ?? 0)).toBe(10_000);
});
