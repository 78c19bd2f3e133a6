/*
 * Runs selectDeadOutputWindowsToClose on a table of facts laid over one base case. The clock is a
 * fixed number, so the limits can be hit exactly: 500 ms on screen is enough for a replacement,
 * 499 ms is not.
 */
import { expect, it } from 'vitest';
import { type DeadOutputFacts, selectDeadOutputWindowsToClose } from './deadOutputDecision';

const now = 1_000_000;
/**
 * Dead since 1000, so a load or report at 999 came just before the death and must not count.
 */
const dead = { id: 1, displayId: 7, deadSince: 1000, shownAt: 0 };
const replacement = (shownAt: number | null, displayId = 7) => ({
  id: 2,
  displayId,
  deadSince: null,
  shownAt,
});

it.each<[string, Partial<DeadOutputFacts>, number[]]>([
  ['a settled replacement', { outputs: [dead, replacement(now - 500)] }, [1]],
  ['a replacement that has only just shown', { outputs: [dead, replacement(now - 499)] }, []],
  ['a live output on another screen', { outputs: [dead, replacement(0, 8)] }, []],
  ['an output that is no longer wanted', { outputsReconnectedAt: now - 500 }, [1]],
  [
    'a replacement still on its way',
    { outputs: [dead, replacement(null)], outputsReconnectedAt: now - 500 },
    [],
  ],
  ['a report from before the death', { outputsReconnectedAt: 999 }, []],
  ['five minutes since the reload', { controlLoadedAt: now - 300_000 }, [1]],
  ['no reload since the death', { controlLoadedAt: 999 }, []],
  ['a quit', { controlLoadedAt: now - 300_000, isQuitting: true }, []],
])('with %s', (_, facts, closed) => {
  // The load 2000 ms ago is far short of the 300,000 ms limit, so the base case alone closes
  // nothing.
  const base = {
    outputs: [dead],
    controlLoadedAt: now - 2000,
    outputsReconnectedAt: null,
    isQuitting: false,
    now,
  };

  expect(selectDeadOutputWindowsToClose({ ...base, ...facts })).toEqual(closed);
});
