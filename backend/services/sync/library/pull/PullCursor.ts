import type { LibrarySyncStateDb } from '../../ledger/LibrarySyncStateDb';

export const CURSOR_KEY = 'lastSeenTeamRevision';

/** How far this computer has read the church's library. */
export class PullCursor {
  /**
   * Of the manifest that was last applied whole. It names no team, so it must not outlive a start of the engine.
   */
  etag: string | null = null;

  constructor(private readonly state: LibrarySyncStateDb) {}

  get revision(): number {
    return Number(this.state.getKv(CURSOR_KEY)) || 0;
  }

  /** Only once all up to this revision has landed: what the cursor has passed is not listed again. */
  commit(revision: number, etag: string | null): void {
    this.state.setKv(CURSOR_KEY, String(revision));
    this.etag = etag;
  }
}
