/*
 * Checks that without cloud settings both database getters still resolve, to objects with silent
 * listeners and refused calls, while the sign-in getter itself rejects.
 */
import { expect, it, vi } from 'vitest';
import { getCloudAuth, getCloudDb, getPresenceDb } from './cloudClient';

it('hears nothing and refuses calls where no cloud is set', async () => {
  vi.stubGlobal('appAPI', {});
  const onPayload = vi.fn();
  const db = await getCloudDb();
  const presence = await getPresenceDb();

  // The trailing call runs the clean-up, so each watch must return one.
  db.watchDocument('teams/t1', { onPayload, onError: onPayload })();
  presence.watchValue('presence/t1', onPayload, onPayload)();
  expect(onPayload).not.toHaveBeenCalled();

  const refusal = { code: 'failed-precondition' };
  await expect(db.readDocument('teams/t1')).rejects.toMatchObject(refusal);
  await expect(presence.remove('presence/t1')).rejects.toMatchObject(refusal);
  await expect(getCloudAuth()).rejects.toThrow('not set up');
});
