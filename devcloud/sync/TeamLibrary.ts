/*
 * Holds one church's shared library in memory and decides what becomes of a push. Songs, decks and
 * presets live here, media in a TeamMedia that draws its numbers from the same team revision
 * counter, so one manifest can order both. A write or deletion gives its row the next team
 * revision; a client asks for the rows above the revision it knows and then pulls the bodies by
 * id. Labels and folders have revisions of their own, and all three numbers together form the
 * ETag. Deleted items stay as tombstones until they are purged.
 */
import { randomUUID } from 'node:crypto';
import type {
  LibraryLabels,
  LibraryManifestPage,
  LibraryPullAnswer,
  LibraryPushItem,
  LibraryPushResult,
} from '@cloud/sync/library';
import { LIBRARY_SCHEMA_VERSION } from '@cloud/sync/limits';
import { applyFolderOps } from '@shared/mediaFolders/applyOps';
import {
  type CloudFolderState,
  EMPTY_CLOUD_FOLDER_STATE,
  MEDIA_FOLDER_LIMITS,
  type MediaFolderOp,
} from '@shared/mediaFolders/types';
import { type CloudFolderList, cloudStateToWire } from '@shared/mediaFolders/wire';
import { Refusal } from '../frame/answers';
import { isHashOf } from './SyncRules';
import { TeamMedia } from './TeamMedia';

/**
 * 524,288 bytes of UTF-8, not characters: 300,000 letters of two bytes each are already too many.
 * A body of exactly this size still passes.
 */
const MAX_BODY_BYTES = 512 * 1024;

interface LibraryItem
  extends Pick<LibraryPushItem, 'kind' | 'bodyVersion' | 'body' | 'contentHash' | 'title'> {
  itemId: string;
  /** By these a first push of the same item from another computer finds it. A conflicted copy has none. */
  matchKeys: readonly string[];
  /**
   * Taken from each stored push, whereas the match keys of the first push stay.
   */
  conflictOf: string | null;
  /**
   * Counts the writes to this item and is what a push must name as its base. A deletion leaves it
   * alone.
   */
  revision: number;
  /**
   * The library's counter at the last change of this item, deletion included.
   */
  teamRevision: number;
  /**
   * Null while the item is live, otherwise an ISO time.
   */
  deletedAt: string | null;
  removedReason?: 'copyright';
}

/** One church's songs, slide decks, presets and media, with their labels and folders. */
export class TeamLibrary {
  /** How many items one page of the manifest has. */
  pageSize = 100;
  readonly media: TeamMedia;
  readonly #items = new Map<string, LibraryItem>();
  /**
   * Successful pushes by push id. Other outcomes are not kept, so a push that met a conflict or
   * full storage is judged afresh when it is sent again under the same id.
   */
  readonly #results = new Map<string, LibraryPushResult>();
  readonly #now: () => number;
  /**
   * Shared with the media and only ever raised, so no two rows carry the same number.
   */
  #teamRevision = 0;
  /** Tombstones up to this revision are gone, so a client that is older must compare everything. */
  #purgedUpTo = 0;
  #labels: LibraryLabels = { labelsRevision: 0, labels: [], assignments: [] };
  #folders: CloudFolderState = EMPTY_CLOUD_FOLDER_STATE;
  #foldersRevision = 0;

  constructor(now: () => number) {
    this.#now = now;
    // The media get the counter as a function, because a second counter would produce equal
    // revisions and the manifest's cursor could skip rows.
    this.media = new TeamMedia(() => ++this.#teamRevision, now);
  }

  get revisions() {
    return {
      teamLibraryRevision: this.#teamRevision,
      labelsRevision: this.#labels.labelsRevision,
      foldersRevision: this.#foldersRevision,
    };
  }

  get etag(): string {
    // The quotes belong to the ETag's value. Revisions 12, 3 and 4 give "12-3-4", in the order in
    // which the getter lists them.
    return `"${Object.values(this.revisions).join('-')}"`;
  }

  get labels(): LibraryLabels {
    return this.#labels;
  }

  set labels({ labels, assignments }: Omit<LibraryLabels, 'labelsRevision'>) {
    // Labels and assignments are replaced as a whole. Any revision in the assigned value is
    // ignored; the next one is counted here.
    this.#labels = { labels, assignments, labelsRevision: this.#labels.labelsRevision + 1 };
  }

  /** Live items, for tests to look at. */
  list(): LibraryItem[] {
    return [...this.#items.values()].filter(({ deletedAt }) => !deletedAt);
  }

  /** `cursor` is the team revision at which the page before ended. */
  manifest(since: number, cursor: number): LibraryManifestPage {
    // Tombstones are included, since this is how other computers learn of a deletion. With 250
    // changed rows numbered 1 to 250, the first page ends at 100 and returns that as cursor, the
    // second ends at 200, and the third has 50 rows and no cursor.
    const changed = [...this.#items.values().map(manifestRowOf), ...this.media.manifestRows()]
      .filter(({ teamRevision }) => teamRevision > Math.max(since, cursor))
      .sort((a, b) => a.teamRevision - b.teamRevision);
    const page = changed.slice(0, this.pageSize);

    return {
      items: page,
      ...this.revisions,
      fullResyncRequired: since > 0 && since < this.#purgedUpTo,
      nextCursor: changed.length > page.length ? String(page.at(-1)?.teamRevision) : undefined,
    };
  }

  pull(ids: readonly string[]): LibraryPullAnswer {
    const answer: LibraryPullAnswer = { items: [], missing: [] };

    for (const itemId of ids) {
      const item = this.#items.get(itemId);
      if (!item || item.deletedAt) {
        // A tombstone is told apart from an id that was never here or has been purged.
        const code = item ? 'tombstoned' : 'unknown';
        answer.missing.push({ itemId, code, removedReason: item?.removedReason });
        continue;
      }
      // Match keys and deletion fields stay on this side; the rest of the item goes out.
      const { matchKeys: _matchKeys, deletedAt: _deletedAt, removedReason: _reason, ...pulled } = item;
      answer.items.push({ ...pulled, schemaVersion: LIBRARY_SCHEMA_VERSION });
    }
    return answer;
  }

  push(item: LibraryPushItem, isFull: boolean): LibraryPushResult {
    const { pushId } = item;
    // A repeat is answered like the first time, whatever has been written since.
    const earlier = this.#results.get(pushId);
    if (earlier) return earlier;

    const result = { pushId, ...this.#write(item, isFull) };
    if (result.status === 'ok') this.#results.set(pushId, result);
    return result;
  }

  /** Deleting what is gone already changes nothing. */
  delete(itemId: string, removedReason?: 'copyright'): void {
    const item = this.#items.get(itemId);
    if (!item || item.deletedAt) return;

    // The row is kept with a new team revision so that the manifest reports the deletion to
    // clients that still have the item.
    this.#teamRevision += 1;
    const deletedAt = new Date(this.#now()).toISOString();
    this.#items.set(itemId, { ...item, deletedAt, removedReason, teamRevision: this.#teamRevision });
  }

  /** Forgets the deleted items, as the server does after 90 days. */
  purgeTombstones(): void {
    for (const { itemId, deletedAt } of this.#items.values()) if (deletedAt) this.#items.delete(itemId);
    this.media.forgetDeleted();
    // Set to the current revision, which is at least as high as that of each tombstone just
    // dropped.
    this.#purgedUpTo = this.#teamRevision;
  }

  folders(): CloudFolderList {
    return cloudStateToWire(this.#folders, this.#foldersRevision);
  }

  changeFolders(ops: readonly MediaFolderOp[]): CloudFolderList {
    const changed = applyFolderOps(this.#folders, ops);
    const { maxFolders, maxPlacements } = MEDIA_FOLDER_LIMITS;
    // The limits are checked on the outcome of all operations together, before it is stored, so a
    // refused batch leaves the stored state and its revision unchanged.
    if (changed.folders.length > maxFolders || changed.placements.size > maxPlacements) {
      throw new Refusal(422, 'FOLDER_LIMIT');
    }

    this.#folders = changed;
    this.#foldersRevision += 1;
    return this.folders();
  }

  #write(push: LibraryPushItem, isFull: boolean): Omit<LibraryPushResult, 'pushId'> {
    const { body, contentHash, kind, conflictOf, matchKeys = [] } = push;
    // A push with an id means exactly that item. Without one, a live item of the same kind may be
    // found by its match keys, and the push is then handled as a change to it.
    const existing = push.itemId ? this.#items.get(push.itemId) : this.#findTwin(kind, matchKeys);
    const itemId = push.itemId ?? existing?.itemId ?? randomUUID();

    if (Buffer.byteLength(body) > MAX_BODY_BYTES) return { status: 'too_large', itemId };
    if (!isHashOf(contentHash, body)) return { status: 'invalid', itemId, code: 'CONTENT_HASH_MISMATCH' };
    if (this.#isRemoved(contentHash)) return { status: 'invalid', itemId, code: 'ITEM_REMOVED_COPYRIGHT' };
    // An id that is unknown here gets the same answer as a deleted one, so a client cannot create
    // an item under an id of its own.
    if (push.itemId && (!existing || existing.deletedAt)) return { status: 'deleted', itemId };

    // Equal content comes before the revision check: two computers that made the same change do
    // not conflict, even if one names an old base.
    if (existing?.contentHash === contentHash) {
      const { revision, teamRevision } = existing;
      return { status: 'noop', itemId, revision, teamRevision, contentHash };
    }
    // With the stored item at revision 3, a push based on 3 becomes 4, while one based on 2 is a
    // conflict and gets the current hash and revision back.
    if (existing && existing.revision !== push.baseRevision) {
      const { contentHash: currentHash, revision } = existing;
      return { status: 'conflict', itemId, current: { contentHash: currentHash, revision } };
    }
    // Checked last, so full storage stops only pushes that would really write.
    if (isFull) return { status: 'storage_full', itemId };

    this.#teamRevision += 1;
    const revision = (existing?.revision ?? 0) + 1;
    this.#items.set(itemId, {
      itemId,
      kind,
      bodyVersion: push.bodyVersion,
      body,
      contentHash,
      title: push.title,
      matchKeys: existing?.matchKeys ?? matchKeys,
      conflictOf,
      revision,
      teamRevision: this.#teamRevision,
      deletedAt: null,
    });
    return { status: 'ok', itemId, revision, teamRevision: this.#teamRevision, contentHash };
  }

  /** The keys come strongest first. */
  #findTwin(kind: string, matchKeys: readonly string[]): LibraryItem | undefined {
    const candidates = this.list().filter((item) => item.kind === kind);
    // The keys form the outer loop, so a match on a stronger key wins over an item that was stored
    // earlier but matches only a weaker one.
    for (const key of matchKeys) {
      const twin = candidates.find((item) => item.matchKeys.includes(key));
      if (twin) return twin;
    }
  }

  #isRemoved(contentHash: string): boolean {
    // Goes through all items rather than the live ones, because a removed item is a tombstone.
    return [...this.#items.values()].some(
      (item) => item.removedReason === 'copyright' && item.contentHash === contentHash,
    );
  }
}

/**
 * Leaves out the body, which clients fetch by id once they see a changed hash.
 */
function manifestRowOf({ itemId, kind, contentHash, deletedAt, removedReason, teamRevision }: LibraryItem) {
  return { itemId, kind, contentHash, deletedAt, removedReason, teamRevision };
}
