/*
 * Loads, lists, searches, saves, trashes, deletes and groups presets for the page. Requests go
 * either to a PresetService built over the library or straight to the library's rows and groups.
 * Where an old and a current channel mean the same, one callback is registered under both names,
 * so the two cannot drift apart. Older channels whose arguments or replies differ get a small
 * adapter that reshapes the data around the same call.
 */
import type { UnifiedPresetDatabase } from '@backend/db/presetDb/UnifiedPresetDatabase';
import { PresetService } from '@backend/services/presets/PresetService';
import {
  presetChannels as channels,
  presetGroupChannels as groupChannels,
  legacyPresetChannels as legacy,
  type StoredPreset,
} from '@shared/bridge/preset';
import type { PresetCollection, PresetGroup } from '@shared/presets/library/presetGroup';
import { BaseHandler } from '../BaseHandler';

const NO_IDS = 'No preset IDs provided';

/** Nothing is cached on this side; the channel remains for those who ask. */
const NO_COUNTS = { entries: 0, size: 0, hitRate: 0 };
const CACHE_STATS = { nodesCache: NO_COUNTS, thumbnailCache: NO_COUNTS, totalHits: 0, totalMisses: 0 };

/**
 * Turns a group into the shape the older collection channels return: children are dropped,
 * modifiedAt becomes updatedAt, and both times become ISO strings. A createdAt of 0, for example,
 * comes out as 1970-01-01T00:00:00.000Z. A time that Date cannot read makes toISOString throw,
 * which would fail the whole list and not just one entry.
 */
function toCollection({ children, createdAt, modifiedAt, ...group }: PresetGroup): PresetCollection {
  return {
    ...group,
    type: 'collection',
    createdAt: new Date(createdAt).toISOString(),
    updatedAt: new Date(modifiedAt).toISOString(),
  };
}

/** Serves presets and their groups, under the current channel names and the older ones. */
export class UnifiedPresetHandler extends BaseHandler {
  private readonly service: PresetService;

  constructor(private readonly library: UnifiedPresetDatabase) {
    super();
    // The service works on the same library that the handlers read directly, so both routes see
    // one set of presets.
    this.service = new PresetService(library);
  }

  getName() {
    return 'UnifiedPresetHandler';
  }

  getHandlers() {
    return [...this.reading(), ...this.saving(), ...this.deleting(), ...this.grouping()];
  }

  private reading() {
    const { library, service } = this;

    // Each list of channels is mapped to one handler per name. A new alias belongs in the list,
    // not in a copied handler.
    return [
      ...[channels.load, legacy.load].map((channel) =>
        this.wrapHandler(channel, (_event, id) => {
          const preset = service.load(id);
          return preset
            ? this.success({ preset, metadata: library.rows.getMetadata(id) })
            : this.failure('Preset not found');
        }),
      ),
      this.wrapHandler(channels.loadMany, (_event, ids) => {
        // Presets that are not found are left out without failing the request, and the Map keeps a
        // repeated id once. For the ids a, a and b with b missing, loaded is 1 and requested is 3,
        // so a difference between the two does not prove that a preset is missing.
        const found = new Map<string, StoredPreset>();
        for (const id of ids) {
          const preset = service.load(id);
          if (preset) found.set(id, preset);
        }
        return this.success({
          presets: Object.fromEntries(found),
          loaded: found.size,
          requested: ids.length,
        });
      }),
      ...[channels.list, legacy.list, legacy.listWithMetadata].map((channel) =>
        this.wrapHandler(channel, () => this.success({ data: service.list() })),
      ),
      ...[channels.search, legacy.search].map((channel) =>
        this.wrapHandler(channel, (_event, searchQuery) =>
          this.success({ data: library.rows.search({ searchQuery }) }),
        ),
      ),
      this.wrapHandler(channels.stats, () => this.success({ data: library.rows.getStats() })),
      this.wrapHandler(legacy.getCacheStats, () => this.success({ stats: CACHE_STATS })),
      this.wrapHandler(legacy.checkThumbnail, (_event, id) => this.success(service.checkThumbnail(id))),
    ];
  }

  private saving() {
    const { library, service } = this;

    // All three ways of saving end in service.save. The older channels carry stageDataUrl inside
    // the preset, so it is taken out first and passed beside it. They also differ in argument
    // order: save takes the preset and then an optional id, update takes the id first. In update,
    // isUpdate is set after the spread, so it is true whatever the service returned.
    return [
      this.wrapHandler(channels.save, async (_event, request) => this.success(await service.save(request))),
      this.wrapHandler(legacy.save, async (_event, { stageDataUrl, ...preset }, existingId) =>
        this.success(await service.save({ preset, stageDataUrl, existingId })),
      ),
      this.wrapHandler(legacy.update, async (_event, existingId, { stageDataUrl, ...preset }) =>
        this.success({
          ...(await service.save({ preset, stageDataUrl, existingId })),
          isUpdate: true as const,
        }),
      ),
      this.wrapHandler(channels.clearThumbnails, () => {
        library.rows.clearAllThumbnailMetadata();
        return this.success({ cleared: true as const });
      }),
    ];
  }

  private deleting() {
    const { library, service } = this;

    // The delete channel and both of its older names do the same thing through the service.
    // Trashing and restoring a single preset skip the service and hand the rows a list of one id.
    // The bulk channels refuse an empty list with NO_IDS, so the page is not told of a success in
    // which nothing was done.
    return [
      ...[channels.delete, legacy.delete, legacy.permanentDelete].map((channel) =>
        this.command(channel, (id) => service.delete(id)),
      ),
      this.command(channels.trash, (id) => library.rows.softDelete([id])),
      ...[channels.restore, legacy.restore].map((channel) =>
        this.command(channel, (id) => library.rows.restore([id])),
      ),
      ...[channels.purgeAll, legacy.purgeAll].map((channel) =>
        this.wrapHandler(channel, async () => this.success(await service.purgeAll())),
      ),
      this.wrapHandler(channels.bulkDelete, async (_event, ids) =>
        ids.length > 0 ? this.success(await service.deleteMany(ids)) : this.failure(NO_IDS),
      ),
      this.wrapHandler(channels.bulkRestore, (_event, ids) => {
        if (ids.length === 0) return this.failure(NO_IDS);

        // The counts are taken from the request: three ids give successCount 3 and errorCount 0.
        // If restore throws, this reply is never built.
        library.rows.restore(ids);
        return this.success({ successCount: ids.length, errorCount: 0 });
      }),
    ];
  }

  private grouping() {
    const { library } = this;

    // Both generations of channels work on library.groups, so a collection made through the old
    // names is an ordinary group. Only the replies differ: the old list passes through
    // toCollection, and the old create returns just the new id instead of the whole group.
    return [
      this.wrapHandler(groupChannels.list, () => this.success({ data: library.groups.getGroups() })),
      this.wrapHandler(groupChannels.create, (_event, fields) =>
        this.success({ data: library.groups.createGroup(fields) }),
      ),
      ...[groupChannels.update, legacy.updateCollection].map((channel) =>
        this.command(channel, (id, fields) => library.groups.updateGroup(id, fields)),
      ),
      ...[groupChannels.delete, legacy.deleteCollection].map((channel) =>
        this.command(channel, (id) => library.groups.deleteGroup(id)),
      ),
      this.command(groupChannels.addPreset, ({ presetId, groupId }) =>
        library.groups.addPresetToGroup(presetId, groupId),
      ),
      this.command(groupChannels.removePreset, ({ presetId, groupId }) =>
        library.groups.removePresetFromGroup(presetId, groupId),
      ),
      this.wrapHandler(legacy.listCollections, () =>
        this.success({ collections: library.groups.getGroups().map(toCollection) }),
      ),
      this.wrapHandler(legacy.createCollection, (_event, fields) =>
        this.success({ collectionId: library.groups.createGroup(fields).id }),
      ),
    ];
  }
}
