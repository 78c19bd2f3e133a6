/*
 * Runs the simulated church on a new team library for each seed, and shows the log when faults are
 * found.
 */
import { expect, it } from 'vitest';
import { TeamLibrary } from '../../../../devcloud/sync/TeamLibrary';
import { simulateChurch } from './testing/simulateChurch';

it.each([1, 2, 3])('brings three computers together without losing a word (seed %i)', async (seed) => {
  const log: string[] = [];
  const { faults } = await simulateChurch(seed, new TeamLibrary(Date.now), (line) => log.push(line));
  expect(faults, log.join('\n')).toEqual([]);
});
