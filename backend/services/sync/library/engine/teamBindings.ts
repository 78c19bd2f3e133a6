import type { OutboxQueue } from '@backend/services/outbox/OutboxQueue';
import type { LibrarySyncStateDb } from '../../ledger/LibrarySyncStateDb';
import { isRemovedRow } from '../../ledger/librarySyncRow';
import { FOLDERS_BASE_KEY, type FolderSync } from '../folders/FolderSync';
import { MERGE_DONE_KEY } from '../pull/initialMerge';
import { LABEL_KEYS } from '../pull/labels';
import { CURSOR_KEY } from '../pull/PullCursor';
import type { LibraryOutboxOp } from './EngineContext';
import { allStateRows } from './localChanges';

const TEAM_KEY = 'libraryTeamId';

interface TeamData {
  state: LibrarySyncStateDb;
  outbox: OutboxQueue<LibraryOutboxOp>;
  folders?: FolderSync;
}

/** The church whose library this computer was last in step with. */
export function boundTeam(state: LibrarySyncStateDb): string | undefined {
  return state.getKv(TEAM_KEY) || undefined;
}

/**
 * Makes sure that the ledger speaks of this team. A computer that changes church keeps all its items; they are offered to
 * the new one as if sync had just been turned on. Signing out changes nothing, so that work which waits can still go up.
 */
export function bindToTeam(data: TeamData, teamId: string): void {
  const boundTo = boundTeam(data.state);
  if (boundTo === teamId) return;

  if (boundTo) forgetTeamBindings(data);
  data.state.setKv(TEAM_KEY, teamId);
}

function forgetTeamBindings({ state, outbox, folders }: TeamData): void {
  outbox.purgeAll();
  folders?.forgetTeam();
  state.setKv(CURSOR_KEY, '0');
  for (const key of [MERGE_DONE_KEY, ...Object.values(LABEL_KEYS), FOLDERS_BASE_KEY]) state.setKv(key, '');

  for (const row of allStateRows({ state })) {
    // What support took down must not go up to another church either.
    if (isRemovedRow(row)) {
      const unbound = { itemId: null, serverRevision: 0, teamRevision: 0, updatedAt: Date.now() };
      state.upsert({ ...row, ...unbound });
    } else {
      state.deleteByLocalId(row.kind, row.localId);
    }
  }
}
