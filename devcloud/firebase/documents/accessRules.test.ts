/*
 * Checks `isAllowed` with reads and writes by several callers, and then compares the rule table
 * with the rules file it mirrors. The table cases go through a fresh `CloudState` filled by
 * `addChurches`, so membership comes from stored documents.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { addChurches } from '../../churches';
import { CloudState } from '../../state/CloudState';
import { ACCESS_RULES, isAllowed } from './accessRules';

/**
 * The cases below treat this seat as readable for `sam` and closed to `dana`, to `nobody` and to a
 * caller without a uid.
 */
const SEAT = 'teams/grace-chapel/seats/hall';

it.each([
  ['sam', 'users/sam', true, false],
  ['sam', 'users/ruth', false, false],
  ['sam', 'users/sam/settings/preferences', true, true],
  ['sam', 'teams/grace-chapel', true, false],
  ['sam', SEAT, true, false],
  ['sam', `${SEAT}/timeline/item`, true, false],
  ['sam', `${SEAT}/liveTimeline/items`, true, true],
  ['sam', `${SEAT}/secrets/hash-key`, false, false],
  ['dana', SEAT, false, false],
  ['dana', `${SEAT}/liveTimeline/items`, false, false],
  ['nobody', SEAT, false, false],
  [null, SEAT, false, false],
])('lets %s read %s: %s, and write it: %s', (uid, path, mayRead, mayWrite) => {
  const state = new CloudState(Date.now);
  addChurches(state);

  expect(isAllowed(state.documents, uid, 'read', path)).toBe(mayRead);
  expect(isAllowed(state.documents, uid, 'write', path)).toBe(mayWrite);
});

it('follows the reference rules', () => {
  const reference = readFileSync(join(import.meta.dirname, '../../../cloud/firestore.rules'), 'utf8');
  // Takes the path, the actions and the condition's name from the first `allow` after each
  // `match`. The comparison is of arrays, so both lists must also keep the same order.
  const allowed = [...reference.matchAll(/match \/(\S+) \{\s+allow ([a-z, ]+): if (\w+)/g)].map(
    ([, path, actions, audience]) => ({ path, canWrite: actions?.includes('write'), audience }),
  );

  expect(allowed).toEqual(
    ACCESS_RULES.map(({ path, read, write }) => ({
      path,
      canWrite: write !== 'nobody',
      audience: read === 'self' ? 'isUser' : 'isMember',
    })),
  );
});
