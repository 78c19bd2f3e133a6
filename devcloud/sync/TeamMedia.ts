/*
 * Keeps the records of one church's media: the master file's hash and size, its renditions, and
 * how it is displayed. Records are replaced rather than altered, and each replacement takes the
 * next number from the counter that the owner passes in, so changes show up in the library's
 * manifest. Deleting leaves a tombstone, which lookups treat as absent but the manifest still
 * lists until the deleted records are forgotten.
 */
import { randomUUID } from 'node:crypto';
import type { MediaDisplayRequest, MediaManifestItem, MediaUploadRequest } from '@cloud/sync/media';
import { Refusal } from '../frame/answers';

export type Rendition = 'thumb' | 'proxy';

interface StoredRendition {
  sha256: string;
  byteSize: number;
}

type DerivedFrom = MediaManifestItem['media']['derivedFrom'];

interface MediaRecord {
  itemId: string;
  /**
   * The client's own id for the file, by which a second upload of it is recognised.
   */
  localId: string;
  title: string;
  /**
   * The SHA-256 of the master file, which also forms part of its key in the storage.
   */
  contentHash: string;
  byteSize: number;
  kind: MediaUploadRequest['kind'];
  mime: string;
  derivedFrom: DerivedFrom;
  /**
   * Null means that it was never set, which is different from a rotation of 0.
   */
  rotation: number | null;
  aspectBehavior: string | null;
  /**
   * Absent until the rendition has been uploaded and checked.
   */
  thumb?: StoredRendition;
  proxy?: StoredRendition;
  deletedAt: string | null;
  removedReason?: 'copyright';
  teamRevision: number;
}

export type NewMedia = Omit<MediaUploadRequest, 'teamId'> & { derivedFrom?: DerivedFrom };

/** What a church's photos and videos are. Their bytes lie in the object storage. */
export class TeamMedia {
  readonly #records = new Map<string, MediaRecord>();
  readonly #nextRevision: () => number;
  readonly #now: () => number;

  constructor(nextRevision: () => number, now: () => number) {
    this.#nextRevision = nextRevision;
    this.#now = now;
  }

  /** Live items, for tests to look at. */
  list(): MediaRecord[] {
    return [...this.#records.values()].filter(({ deletedAt }) => !deletedAt);
  }

  get usedBytes(): number {
    // Live records count with their master and both renditions. A master of 500 bytes with a thumb
    // of 20 and no proxy uses 520; a deleted record uses nothing.
    const sizes = this.list().flatMap(({ byteSize, thumb, proxy }) => [
      byteSize,
      thumb?.byteSize ?? 0,
      proxy?.byteSize ?? 0,
    ]);
    return sizes.reduce((sum, size) => sum + size, 0);
  }

  manifestRows(): (MediaManifestItem & { kind: 'media'; teamRevision: number })[] {
    // Deleted records are included so that clients hear of the deletion. Renditions appear as a
    // flag and a hash.
    return [...this.#records.values()].map(({ itemId, title, contentHash, byteSize, ...record }) => ({
      itemId,
      kind: 'media',
      title,
      contentHash,
      byteSize,
      deletedAt: record.deletedAt,
      removedReason: record.removedReason,
      teamRevision: record.teamRevision,
      media: {
        localId: record.localId,
        mime: record.mime,
        kind: record.kind,
        hasThumb: record.thumb !== undefined,
        thumbSha256: record.thumb?.sha256,
        hasProxy: record.proxy !== undefined,
        proxySha256: record.proxy?.sha256,
        rotation: record.rotation,
        aspectBehavior: record.aspectBehavior,
        derivedFrom: record.derivedFrom,
      },
    }));
  }

  find(itemId: string): MediaRecord {
    const record = this.#records.get(itemId);
    // Unknown and deleted media get the same refusal. Methods that change a record rely on this.
    if (!record || record.deletedAt) throw new Refusal(404, 'MEDIA_NOT_FOUND');
    return record;
  }

  /** Another computer may have converted the same file in its own way; one copy serves all. */
  findSame({ localId }: Pick<NewMedia, 'localId'>): MediaRecord | undefined {
    return this.list().find((record) => record.localId === localId);
  }

  isRemoved(sha256: string): boolean {
    return this.#records
      .values()
      .some(({ removedReason, contentHash }) => removedReason === 'copyright' && contentHash === sha256);
  }

  add({ name, sha256, size, derivedFrom = null, ...media }: NewMedia): string {
    const itemId = randomUUID();
    // The renamed and fixed fields come after the spread, so they win over anything of the same
    // name in the upload.
    this.#records.set(itemId, {
      ...media,
      itemId,
      title: name,
      contentHash: sha256,
      byteSize: size,
      derivedFrom,
      rotation: null,
      aspectBehavior: null,
      deletedAt: null,
      teamRevision: this.#nextRevision(),
    });
    return itemId;
  }

  addRendition(itemId: string, rendition: Rendition, stored: StoredRendition): void {
    // The rendition's name is also the name of the record's field. A later one of the same kind
    // replaces the earlier.
    this.#change(itemId, { [rendition]: stored });
  }

  changeDisplay(itemId: string, { name, onlyIfUnset, rotation, aspectBehavior }: MediaDisplayRequest) {
    const record = this.find(itemId);
    // With onlyIfUnset, a stored rotation of 90 stays although 180 is sent, while a stored null
    // becomes 180. A stored 0 counts as set.
    const keeps = (stored: unknown) => onlyIfUnset && stored !== null;

    this.#change(itemId, {
      rotation: keeps(record.rotation) ? record.rotation : (rotation ?? record.rotation),
      aspectBehavior: keeps(record.aspectBehavior)
        ? record.aspectBehavior
        : (aspectBehavior ?? record.aspectBehavior),
      title: onlyIfUnset ? record.title : (name ?? record.title),
    });
    // Looked up again, because the change has put a new object in the map and the one above is out
    // of date.
    return this.find(itemId);
  }

  /** Deleting what is gone already changes nothing. */
  delete(itemId: string, removedReason?: 'copyright'): void {
    const record = this.#records.get(itemId);
    // Tested here rather than through find, which would refuse with a 404 where this has to do
    // nothing.
    if (!record || record.deletedAt) return;
    this.#change(itemId, { deletedAt: new Date(this.#now()).toISOString(), removedReason });
  }

  forgetDeleted(): void {
    for (const { itemId, deletedAt } of this.#records.values()) if (deletedAt) this.#records.delete(itemId);
  }

  #change(itemId: string, changes: Partial<MediaRecord>): void {
    // The lookup runs before the next revision is taken, so a change to missing media throws
    // without using up a number.
    this.#records.set(itemId, { ...this.find(itemId), ...changes, teamRevision: this.#nextRevision() });
  }
}
