/*
 * Checks which notice, if any, a person gets for a song, depending on their role, on whether the
 * song is in the cloud and on whether syncing is on.
 */
import { render, screen } from '@testing-library/react';
import { expect, it } from 'vitest';
import { useAccountStore } from '@/stores/account/accountStore';
import { readProfile } from '@/stores/account/teamDocuments';
import { useCloudSyncStatusStore } from '@/stores/sync/cloudSyncStatusStore';
import { LibraryRoleNotice } from './LibraryRoleNotice';

// The columns are the name of the case, the song's id, the role, whether syncing is on, and the
// words expected. Null words mean that no notice may appear.
it.each([
  ["a song of the church's", 'grace', 'operator', true, /won't keep what you change here/],
  ['a song that is only here', 'joy', 'operator', true, /this song stays on this computer/],
  ['a new song', null, 'operator', true, /this song stays on this computer/],
  ['a song, for an editor', 'grace', 'editor', true, null],
  ['a song while nothing syncs', 'grace', 'operator', false, null],
])('says what becomes of an edit of %s', (_what, localId, role, isSyncing, words) => {
  // The key has to match the `kind:localId` form that the notice looks up. The new song's null id
  // finds no entry, so it counts as not in the cloud, just like "joy".
  const songOf = (id: string, isInCloud: boolean) =>
    [`song:${id}`, { kind: 'song', localId: id, status: 'pending', isInCloud, lastError: null }] as const;
  useAccountStore.setState({ currentUser: readProfile('sam', { role }) });
  useCloudSyncStatusStore.setState({
    enabled: isSyncing,
    items: new Map([songOf('grace', true), songOf('joy', false)]),
  });

  render(<LibraryRoleNotice kind="song" localId={localId} />);
  if (words) expect(screen.getByRole('status').textContent).toMatch(words);
  else expect(screen.queryByRole('status')).toBeNull();
});
