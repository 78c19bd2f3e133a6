import {
  cloudMediaKey,
  localMediaKey,
  type MediaFolderPlacement,
  type MediaFoldersSnapshot,
  parseMediaKey,
} from '@shared/mediaFolders/types';
import { ChangeListeners } from '@shared/utils/ChangeListeners';
import type { MediaFolderStore } from './MediaFolderStore';

/** Asked once for each placement, so it must answer from memory. */
export interface MediaIdLedger {
  mediaIdForLocal(localId: string): string | null;
  localIdForMedia(mediaId: string): string | null;
}

const EVERYTHING_IS_LOCAL: MediaIdLedger = { mediaIdForLocal: () => null, localIdForMedia: () => null };

/** Translates between the store's keys and the ids by which the page knows its cards. */
export class MediaFolderService {
  private readonly listeners = new ChangeListeners();
  private ledger = EVERYTHING_IS_LOCAL;

  constructor(readonly store: MediaFolderStore) {
    store.onChange(() => this.notifyChanged());
  }

  setLedger(ledger: MediaIdLedger | null): void {
    this.ledger = ledger ?? EVERYTHING_IS_LOCAL;
  }

  snapshot(): MediaFoldersSnapshot {
    const { folders, placements } = this.store.getState();

    const placed = [...placements].flatMap(([key, folderId]): MediaFolderPlacement[] => {
      const { kind, id } = parseMediaKey(key);
      if (kind === 'cloud') return [{ localId: this.ledger.localIdForMedia(id), mediaId: id, folderId }];

      // Just after its upload an item can hold both keys. The cloud key is the newer one.
      const mediaId = this.ledger.mediaIdForLocal(id);
      return mediaId && placements.has(cloudMediaKey(mediaId)) ? [] : [{ localId: id, mediaId, folderId }];
    });

    return { folders: [...folders], placements: placed };
  }

  /** Both keys of an item move together, or the stale one would put it back. */
  moveLocal(localIds: readonly string[], folderId: string | null): void {
    const { placements } = this.store.getState();

    const keys = localIds.flatMap((localId) => {
      const localKey = localMediaKey(localId);
      const mediaId = this.ledger.mediaIdForLocal(localId);
      if (mediaId === null) return [localKey];

      return placements.has(localKey) ? [cloudMediaKey(mediaId), localKey] : [cloudMediaKey(mediaId)];
    });

    this.store.moveMedia(keys, folderId);
  }

  /** Items that have lost their id in the cloud. Under their own, each finds its folder again when it is restored. */
  keepPlaces(unbound: Iterable<readonly [localId: string, mediaId: string]>): void {
    const { folders, placements } = this.store.getState();
    const kept = new Map(placements);

    for (const [localId, mediaId] of unbound) {
      const folderId = placements.get(cloudMediaKey(mediaId));
      if (folderId && !placements.has(localMediaKey(localId))) kept.set(localMediaKey(localId), folderId);
    }
    this.store.replaceState({ folders, placements: kept });
  }

  notifyChanged(): void {
    this.listeners.notify();
  }

  onChanged(listener: () => void): () => void {
    return this.listeners.add(listener);
  }
}
