/*
 * Checks how a renderer name becomes a graphics tier, how a machine's figures become a profile and
 * memory budgets, and how the resource budget admits videos and tunes itself. The budget tests
 * build their own manager on a fixed mid profile and hand `autoTune` its time, so neither the real
 * device nor the clock plays a part.
 */
import { describe, expect, test } from 'vitest';
import { gpuTierOf, profileFor } from './deviceDetection';
import { memoryBudgetsForRam } from './memoryBudgets';
import { ResourceBudgetManager } from './resourceBudgetManager';

const WORKSTATION = { memory: 16, cores: 8, gpuTier: 'high' } as const;
const IDLE = {
  videoLoadTime: 0,
  memoryUsage: 0,
  frameRate: 0,
  hasFrameRate: false,
  cacheHitRate: 0,
  suspenseWaitTime: 0,
};
/**
 * Two bad signs at once, the least that makes the budget step down.
 */
const SLOW = { ...IDLE, videoLoadTime: 4000, suspenseWaitTime: 4000 };

test.each([
  ['Intel(R) UHD Graphics 620', 'low'],
  ['Intel(R) Iris(R) Xe Graphics', 'mid'],
  ['Intel Arc A770', 'mid'],
  ['NVIDIA GeForce GTX 1060', 'high'],
  ['AMD Radeon RX 580', 'mid'],
  ['Apple M2', 'high'],
  ['Radeon Pro 560X', 'low'],
])('%s is a %s graphics card', (renderer, tier) => {
  expect(gpuTierOf(renderer)).toBe(tier);
});

test('the weakest part of a machine sets its profile', () => {
  expect(profileFor({ ...WORKSTATION, cores: 4 }).tier).toBe('mid');
  // 15% of 1 GB is 153 MB, raised to 300; 8 GB gives 1228; 32 GB would give 4915, cut to 2400.
  expect([1, 8, 32].map((ramGB) => memoryBudgetsForRam(ramGB).mediaMaxMB)).toEqual([300, 1228, 2400]);
});

describe('the media budget', () => {
  const midRangeBudget = () => new ResourceBudgetManager(() => profileFor({ ...WORKSTATION, cores: 4 }));

  test('refuses preloads past its limits, but never the frame about to be shown', () => {
    const budget = midRangeBudget();
    budget.registerVideo('large', 950);
    // 950 + 50 fills the 1000 MB exactly, which is still allowed.
    expect([budget.canLoadVideo(1, 50), budget.canLoadVideo(1, 60)]).toEqual([true, false]);

    // Seven small videos and the large one reach the mid limit of 8.
    for (let count = 1; count < 8; count += 1) budget.registerVideo(`small-${count}`, 1);
    expect([budget.canLoadVideo(1, 1), budget.canLoadVideo(0, 500)]).toEqual([false, true]);
  });

  test('steps down on two bad signs, cools off, and climbs back after three good checks', () => {
    const budget = midRangeBudget();
    // At 5 s the budget steps down and cools off until 35 s, so the check at 10 s changes nothing.
    // The third good check, at 25 s, steps up and restarts the count.
    const checks = [{ ...IDLE, videoLoadTime: 4000 }, SLOW, SLOW, IDLE, IDLE, IDLE, IDLE];

    expect(checks.map((metrics, index) => budget.autoTune(metrics, index * 5000))).toEqual([
      'none',
      'downgrade',
      'none',
      'none',
      'none',
      'upgrade',
      'none',
    ]);
    // Videos go from 8 to 7 and back, but memory from 1000 to 750 to 937.5: a rise of a quarter
    // doesn't undo a cut of a quarter.
    expect(budget.getBudget()).toMatchObject({ maxActiveVideos: 8, maxMemoryMB: 937.5 });

    // The cool-off ends at exactly this time, and memory above 0.9 turns the step into an
    // emergency.
    expect(budget.autoTune({ ...SLOW, memoryUsage: 0.95 }, 35_000)).toBe('emergency');
    expect(budget.getBudget()).toMatchObject({ maxActiveVideos: 3, preloadDistance: 1 });
  });
});
