/*
 * Checks the names given to conflicted copies, with blank parts and at the limit of 200
 * characters.
 */
import { expect, it } from 'vitest';
import { buildConflictedCopyTitle } from './conflictedCopyTitle';

/**
 * Months count from 0, so 8 is September.
 */
const titleOf = (title: string, seat = 'Office Computer') =>
  buildConflictedCopyTitle(title, seat, new Date(2026, 8, 1));

const CLAUSE = '(conflicted copy — Office Computer, Sep 1)';

it('names the copy after its item, the seat and the day', () => {
  expect(titleOf(' Amazing Grace ')).toBe(`Amazing Grace ${CLAUSE}`);
  expect(titleOf('Amazing Grace', ' ')).toBe('Amazing Grace (conflicted copy — Sep 1)');
  expect(titleOf(' ')).toBe(CLAUSE);
});

it('fits the longest title that can be sent, and cuts the clause last', () => {
  // The clause and its leading space take 43 characters, which leaves 157 for the title.
  expect(titleOf('x'.repeat(300))).toBe(`${'x'.repeat(157)} ${CLAUSE}`);
  expect(titleOf('x', 's'.repeat(200))).toBe(`(conflicted copy — ${'s'.repeat(181)}`);
});
