import { ALL_LIBRARY_SYNC_ROW_STATES } from '../../ledger/librarySyncRow';
import type { MediaTransport } from '../../transport/mediaEndpoints';
import type { MediaData } from './MediaContext';

const TEAM_KEY = 'mediaTeamId';

/** Makes sure that what is stored speaks of this church. All files stay, and are offered to the new one. */
export function bindMediaToTeam(data: MediaData, transport: MediaTransport, teamId: string): void {
  const boundTo = data.state.getKv(TEAM_KEY);
  if (boundTo === teamId) return;

  if (boundTo) forgetTeamBindings(data, transport, boundTo);
  data.state.setKv(TEAM_KEY, teamId);
}

function forgetTeamBindings(data: MediaData, transport: MediaTransport, oldTeamId: string): void {
  const { state, outbox, displayOutbox, sessions } = data;
  outbox.purgeAll();
  displayOutbox.purgeAll();

  for (const localId of sessions.list()) {
    const session = sessions.read(localId);
    // Only a courtesy: the server ends what nobody goes on with.
    if (session)
      void transport.abortMediaUpload({ teamId: oldTeamId, uploadSessionId: session.uploadSessionId });
    void sessions.forget(localId);
  }

  for (const row of ALL_LIBRARY_SYNC_ROW_STATES.flatMap((each) => state.listByState(each))) {
    if (row.kind !== 'media') continue;
    // What support took down must not go up to another church either.
    if (row.state === 'removed') state.upsert({ ...row, itemId: null, updatedAt: Date.now() });
    else state.deleteByLocalId('media', row.localId);
  }
}
