/*
 * Moves library items into, through and out of the trash, and tells sync what became final. A call
 * names a kind, whose store makes the transition and reports which ids went through; only those
 * ids are announced. Graduating announces deletions and restoring announces changes, while
 * staging, unstaging and purging stay local. Listing, usage and emptying gather results over the
 * stores, and two further calls look up media in the presets.
 */
import { NOTHING_COMING } from '@backend/services/media/access/cloudSupply';
import type { PresenceSources } from '@backend/services/media/access/mediaFilePresence';
import { findMissingMedia, findPresetsUsingMedia } from '@backend/services/media/trash/presetMediaUsage';
import type { TrashStores } from '@backend/services/recentlyDeleted/trashMaintenance';
import { notifyLibraryItemChanged, notifyLibraryItemDeleted } from '@backend/services/sync/libraryChanges';
import { notifyMediaDeleted, notifyMediaLost, notifyMediaMoved } from '@backend/services/sync/mediaSyncHooks';
import { createLogger } from '@backend/utils/logger';
import { trashChannels } from '@shared/bridge/trash';
import { LIBRARY_KINDS, type LibraryKind } from '@shared/trash/trashTypes';
import { BaseHandler } from '../BaseHandler';
import type { HandlerEntry } from '../handlerEntry';
import { MAIN_WINDOW_ONLY } from '../handlerEntry';

const logger = createLogger('RecentlyDeleted');

/**
 * Each name is both a key of trashChannels and a method of every store, so a new transition has to
 * exist under the same name in both.
 */
const TRANSITIONS = ['stage', 'unstage', 'graduate', 'restore', 'purge'] as const;

interface RecentlyDeletedDeps {
  stores: TrashStores;
  presetsDir: string;
  userDataPath: string;
  presence?: PresenceSources;
}

/** Routes each trash call to the store of its kind. The undo window is timed by the page, not here. */
export class RecentlyDeletedHandler extends BaseHandler {
  protected override readonly options = MAIN_WINDOW_ONLY;

  constructor(private readonly deps: RecentlyDeletedDeps) {
    super();
  }

  getName(): string {
    return 'RecentlyDeletedHandler';
  }

  getHandlers(): HandlerEntry[] {
    const { stores, presetsDir, userDataPath, presence } = this.deps;
    const { media, slide, song } = stores;

    return [
      ...TRANSITIONS.map((transition) =>
        this.wrapHandler(trashChannels[transition], async (_event, kind, ids) => {
          // Ids that failed come back beside those that went through, and success stays true
          // either way. A caller has to read failed to learn of them.
          const result = await stores[kind][transition](ids);
          if (transition === 'graduate') await this.announceDeleted(kind, result.ok);
          if (transition === 'restore') announceRestored(kind, result.ok);
          return { success: true, ...result };
        }),
      ),

      this.wrapHandler(trashChannels.list, async (_event, kind) => {
        const listings = await Promise.all(kindsOf(kind).map((each) => stores[each].listDeleted()));
        // Each store lists its own items, so the merged list is sorted again by time of deletion,
        // newest first.
        return this.success({ items: listings.flat().sort((a, b) => b.deletedAt - a.deletedAt) });
      }),

      this.wrapHandler(trashChannels.counts, async () =>
        this.success({
          counts: {
            media: (await media.listDeleted()).length,
            slide: slide.countDeleted(),
            song: song.countDeleted(),
          },
        }),
      ),

      this.wrapHandler(trashChannels.usage, async () =>
        this.success({ bytes: (await media.usageBytes()) + slide.usageBytes() + song.usageBytes() }),
      ),

      this.wrapHandler(trashChannels.emptyAll, (_event, kind) => this.emptyAll(kindsOf(kind))),

      this.wrapHandler(trashChannels.presetsUsingMedia, async (_event, relPaths) =>
        this.success({ usage: await findPresetsUsingMedia(presetsDir, relPaths) }),
      ),

      this.wrapHandler(
        trashChannels.presetsMissingAssets,
        async (_event, fileRelPaths = [], countsComing = false) => {
          // With countsComing a photo still on its way from the cloud counts as missing, because
          // the cloud is made to promise nothing. The other presence sources stay in use.
          const sources = countsComing && presence ? { ...presence, cloud: () => NOTHING_COMING } : presence;
          return this.success(await findMissingMedia(presetsDir, userDataPath, fileRelPaths, sources));
        },
      ),
    ];
  }

  /** Only once the undo window has passed: a delete in the cloud is final for an id. */
  private async announceDeleted(kind: LibraryKind, ids: string[]): Promise<void> {
    const { media } = this.deps.stores;

    // For media the order of the questions matters. An id that is back in the library is skipped
    // before its trash copy is looked at, or a photo imported again would be deleted in the cloud.
    // Of the rest, one whose file the trash keeps is announced as deleted, and one without it as
    // lost.
    for (const id of ids) {
      if (kind !== 'media') notifyLibraryItemDeleted(kind, id);
      else if (await media.isBack(id)) continue;
      else if (await media.keeps(id)) notifyMediaDeleted(id);
      else {
        // It had lost its file here, and the cloud's copy may be the last one. What is left of it would pass for a deleted
        // item, which is never fetched again by itself.
        await media.purge([id]);
        notifyMediaLost(id);
      }
    }
  }

  /**
   * Only the media store reports items it could not delete; the slide and song stores return a
   * plain count. With 3 deleted and 2 left behind the reply is a failure reading 2 of 5, although
   * the 3 are gone.
   */
  private async emptyAll(kinds: readonly LibraryKind[]) {
    let emptied = 0;
    let stayed = 0;

    for (const kind of kinds) {
      if (kind === 'media') {
        const { ok, failed } = await this.deps.stores.media.emptyAll();
        emptied += ok.length;
        stayed += failed.length;
      } else {
        emptied += this.deps.stores[kind].emptyAll();
      }
    }
    logger.info('Recently Deleted emptied', { count: emptied });

    return stayed > 0
      ? this.failure(`${stayed} of ${emptied + stayed} items could not be deleted`)
      : this.success({ emptied });
  }
}

function kindsOf(kind: LibraryKind | null | undefined): readonly LibraryKind[] {
  // No kind means all kinds, which is how the page asks for the whole trash.
  return kind ? [kind] : LIBRARY_KINDS;
}

function announceRestored(kind: LibraryKind, ids: string[]): void {
  // Media gets one general notice without ids, whereas songs and slides are announced one by one.
  if (kind === 'media') notifyMediaMoved();
  else for (const id of ids) notifyLibraryItemChanged(kind, id);
}
