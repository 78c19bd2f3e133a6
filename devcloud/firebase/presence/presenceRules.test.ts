/*
 * Checks the presence rules on a tree with one record, owned by `ann`, for members of its team and
 * for callers outside it.
 */
import { expect, it } from 'vitest';
import { PresenceTree } from '../../state/PresenceTree';
import { mayRead, mayWrite } from './presenceRules';

const OWN = 'presence/grace/hall/c1';

it("shows a church its own devices, and lets a person change only their own device's record", () => {
  const tree = new PresenceTree();
  tree.set(OWN, { userId: 'ann' });
  const ann = { sub: 'ann', teamId: 'grace' };
  const ben = { sub: 'ben', teamId: 'grace' };

  expect(mayRead(ben, 'presence/grace/hall')).toBe(true);
  expect(mayWrite(ann, tree, OWN, null)).toBe(true);
  expect(mayWrite(ben, tree, OWN, null)).toBe(false);
  // Nothing is stored at this path, so it is the new value, naming someone else, that gets
  // refused.
  expect(mayWrite(ben, tree, 'presence/grace/hall/c2', { userId: 'ann' })).toBe(false);
  expect(mayWrite(ann, tree, 'presence/grace/hall', null)).toBe(false);

  for (const caller of [null, { sub: 'ann' }, { sub: 'ann', teamId: 'hope' }]) {
    expect(mayRead(caller, 'presence/grace/hall')).toBe(false);
    expect(mayWrite(caller, tree, OWN, null)).toBe(false);
  }
});
