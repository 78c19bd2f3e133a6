import type { MediaIdLedger } from '@backend/services/media/mediaFolders/MediaFolderService';
import { ChangeListeners } from '@shared/utils/ChangeListeners';
import type { LibrarySyncStateDb } from '../../ledger/LibrarySyncStateDb';

const REFRESH_DELAY_MS = 250;

/** Which media of this computer are which in the cloud, kept in memory because every placement asks. */
export class MediaFolderLedger implements MediaIdLedger {
  private mediaIds = new Map<string, string>();
  private localIds = new Map<string, string>();
  private refreshTimer: NodeJS.Timeout | undefined;
  private isStopped = false;
  private readonly listeners = new ChangeListeners();

  constructor(
    private readonly state: LibrarySyncStateDb,
    /** Is told which files have lost their id in the cloud since they were deleted, here or there. */
    private readonly keepPlaces?: (unbound: [localId: string, mediaId: string][]) => void,
  ) {}

  mediaIdForLocal(localId: string): string | null {
    return this.mediaIds.get(localId) ?? null;
  }

  localIdForMedia(mediaId: string): string | null {
    return this.localIds.get(mediaId) ?? null;
  }

  /** Reads the ledger again, and tells when a file has gained, lost or changed its id in the cloud. */
  refresh(): void {
    const mediaIds = new Map(
      this.state
        .listStandings()
        .flatMap(({ kind, localId, itemId }) => (kind === 'media' && itemId ? [[localId, itemId]] : [])),
    );
    const isSame = ([localId, mediaId]: [string, string]) => this.mediaIds.get(localId) === mediaId;
    if (mediaIds.size === this.mediaIds.size && mediaIds.entries().every(isSame)) return;

    const unbound = [...this.mediaIds].filter(
      ([localId, mediaId]) => mediaIds.get(localId) !== mediaId && !this.isOnlyMissingHere(localId),
    );
    if (unbound.length > 0) this.keepPlaces?.(unbound);

    this.mediaIds = mediaIds;
    this.localIds = new Map(mediaIds.entries().map(([localId, mediaId]) => [mediaId, localId]));
    this.listeners.notify();
  }

  /** The cloud still has such a file and knows its place, which may change until it is here again. */
  private isOnlyMissingHere(localId: string): boolean {
    return !this.state.getByLocalId('media', localId) && !this.state.wasDeleted('media', localId);
  }

  /** For changes that come many at a time. */
  refreshSoon(): void {
    if (this.isStopped) return;

    this.refreshTimer ??= setTimeout(() => {
      this.refreshTimer = undefined;
      this.refresh();
    }, REFRESH_DELAY_MS).unref();
  }

  /** Reads nothing more by itself, since the databases are about to close. */
  stop(): void {
    this.isStopped = true;
    clearTimeout(this.refreshTimer);
  }

  onChanged(listener: () => void): () => void {
    return this.listeners.add(listener);
  }
}
