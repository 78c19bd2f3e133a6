import type { LibraryItemSyncStatus } from '@shared/sync/library';
import { render, screen } from '@testing-library/react';
import { expect, it } from 'vitest';
import { useAccountStore } from '@/stores/account/accountStore';
import { readProfile } from '@/stores/account/teamDocuments';
import { useCloudSyncStatusStore } from '@/stores/sync/cloudSyncStatusStore';
import { LibraryRoleNotice } from './LibraryRoleNotice';

it.each<[string, string, LibraryItemSyncStatus | null, boolean, RegExp | null]>([
  ['a song of the church', 'operator', 'synced', true, /won't keep what you change here/],
  ['a song that is only here', 'operator', 'role_refused', true, /this song stays on this computer/],
  ['a new song', 'operator', null, true, /this song stays on this computer/],
  ['a song, for an editor', 'editor', 'synced', true, null],
  ['a song while nothing syncs', 'operator', 'synced', false, null],
])('says what becomes of an edit of %s', (_what, role, status, isSyncing, words) => {
  const item = status && { kind: 'song', localId: 'grace', status, lastError: null };
  useAccountStore.setState({ currentUser: readProfile('sam', { role }) });
  useCloudSyncStatusStore.setState({ enabled: isSyncing, items: new Map(item && [['song:grace', item]]) });

  render(<LibraryRoleNotice kind="song" localId={status && 'grace'} />);
  if (words) expect(screen.getByRole('status').textContent).toMatch(words);
  else expect(screen.queryByRole('status')).toBeNull();
});
