/*
 * Declares four groups of channels for presets, their groups, the older plural names and packs,
 * all built from one set of schemas and reply types. The older names have channels of their own
 * but share `Loaded`, `Listed`, `Found` and `Purged` with the newer ones, so a change to one of
 * these types reaches both. Arguments are described by schemas that run, whereas the reply types
 * exist only at compile time.
 */
import { z } from 'zod';
import type { PresetDocument } from '../presets/document';
import type { PresetCollection, PresetGroup } from '../presets/library/presetGroup';
import type {
  BulkResult,
  CatalogEntry,
  PresetMetadata,
  PresetStats,
} from '../presets/library/presetMetadata';
import type { PresetPack } from '../presets/packs/presetPack';
import { invoke, type Result, recordOf } from './contract';

/** A preset as its file holds it, which may be of any age. `normalizeLoadedPreset` makes it drawable. */
export type StoredPreset = Record<string, unknown>;

/**
 * The reply to a save under either set of names. `thumbnailPath` may be missing, so a caller must
 * not count on a picture.
 */
export interface SavedPreset {
  id: string;
  filePath: string;
  thumbnailPath?: string;
}

/**
 * The counts of one cache. The reply that uses it carries hits and misses only as totals beside
 * the two caches.
 */
interface CacheCounts {
  entries: number;
  size: number;
  hitRate: number;
}

/**
 * `metadata` can be null although the preset itself was loaded, so the two must be checked apart.
 */
type Loaded = Result<{ preset: StoredPreset; metadata: PresetMetadata | null }>;
type Listed = Result<{ data: CatalogEntry[] }>;
type Found = Result<{ data: PresetMetadata[] }>;
type Purged = Result<{ deletedCount: number }>;

/**
 * Accepts every string, the empty one included; `packId` below adds the check for that.
 */
const id = z.string();
/**
 * Sets no least or greatest length, so an empty list passes.
 */
const ids = z.array(id);
/** `stageDataUrl` is a picture of the editor's stage, from which the thumbnail is made. */
const document = recordOf<Omit<PresetDocument, 'id'> & { id?: string; stageDataUrl?: string }>();
/**
 * Adding and removing take both ids in one object, so they cannot be swapped by position as two
 * string arguments could.
 */
const membership = z.object({ groupId: id, presetId: id });
/**
 * `partial` makes each field optional, so an update can name just what changes: `{ name: 'Hymns'
 * }` passes, and so does `{}`. A `parentId` of null is a value of its own and differs from leaving
 * the field out. `position` must be whole, so 1.5 is refused. Creation uses the same schema, which
 * means that it does not insist on a name either.
 */
const groupFields = z
  .object({
    id,
    name: z.string(),
    color: z.string(),
    icon: z.string(),
    parentId: id.nullable(),
    position: z.int(),
  })
  .partial();

/**
 * `loadMany` answers its presets by key with the counts `loaded` and `requested` beside them, so a
 * caller can compare the two instead of taking the map to be complete.
 */
export const presetChannels = {
  save: invoke(
    'preset:save',
    z.object({ preset: document, stageDataUrl: z.string().optional(), existingId: id.optional() }),
  ).returns<Result<SavedPreset>>(),
  load: invoke('preset:load', id).returns<Loaded>(),
  loadMany: invoke('preset:loadMany', ids).returns<
    Result<{ presets: Record<string, StoredPreset>; loaded: number; requested: number }>
  >(),
  list: invoke('preset:list').returns<Listed>(),
  search: invoke('preset:search', z.string()).returns<Found>(),
  stats: invoke('preset:stats').returns<Result<{ data: PresetStats }>>(),
  /** Keeps the preset for thirty days. For the program's own clean-ups: the operator's delete is for good. */
  trash: invoke('preset:trash', id).returns<Result>(),
  delete: invoke('preset:delete', id).returns<Result>(),
  restore: invoke('preset:restore', id).returns<Result>(),
  bulkDelete: invoke('preset:bulkDelete', ids).returns<Result<BulkResult>>(),
  bulkRestore: invoke('preset:bulkRestore', ids).returns<Result<BulkResult>>(),
  purgeAll: invoke('preset:purgeAll').returns<Purged>(),
  clearThumbnails: invoke('preset:clearThumbnails').returns<Result<{ cleared: true }>>(),
};

/**
 * `update` takes the group's id as its own argument, although the fields may carry an `id` as
 * well.
 */
export const presetGroupChannels = {
  create: invoke('preset:group:create', groupFields).returns<Result<{ data: PresetGroup }>>(),
  update: invoke('preset:group:update', id, groupFields).returns<Result>(),
  delete: invoke('preset:group:delete', id).returns<Result>(),
  list: invoke('preset:group:list').returns<Result<{ data: PresetGroup[] }>>(),
  addPreset: invoke('preset:group:add', membership).returns<Result>(),
  removePreset: invoke('preset:group:remove', membership).returns<Result>(),
};

/** The older, plural names. Collections are the top-level groups. */
export const legacyPresetChannels = {
  save: invoke('presets:save', document, id.optional()).returns<Result<SavedPreset>>(),
  /** The document is the whole new content of the preset. */
  update: invoke('presets:update', id, document).returns<Result<SavedPreset & { isUpdate: true }>>(),
  load: invoke('presets:load', id).returns<Loaded>(),
  list: invoke('presets:list').returns<Listed>(),
  listWithMetadata: invoke('presets:listWithMetadata').returns<Listed>(),
  search: invoke('presets:search', z.string()).returns<Found>(),
  delete: invoke('presets:delete', id).returns<Result>(),
  permanentDelete: invoke('presets:deletePermanently', id).returns<Result>(),
  restore: invoke('presets:restore', id).returns<Result>(),
  purgeAll: invoke('presets:purgeAll').returns<Purged>(),
  checkThumbnail: invoke('presets:checkThumbnail', id).returns<
    Result<{ needsRegen: boolean; canRegenerate: boolean }>
  >(),
  getCacheStats:
    invoke('presets:getCacheStats').returns<
      Result<{
        /**
         * The two caches are counted apart, and the totals stand beside them.
         */
        stats: {
          nodesCache: CacheCounts;
          thumbnailCache: CacheCounts;
          totalHits: number;
          totalMisses: number;
        };
      }>
    >(),
  listCollections: invoke('presets:listCollections').returns<Result<{ collections: PresetCollection[] }>>(),
  createCollection: invoke(
    'presets:createCollection',
    groupFields.omit({ id: true, position: true }),
  ).returns<Result<{ collectionId: string }>>(),
  updateCollection: invoke('presets:updateCollection', id, groupFields).returns<Result>(),
  deleteCollection: invoke('presets:deleteCollection', id).returns<Result>(),
};

const pack = recordOf<PresetPack>();
/**
 * `Boolean('')` is false, so an empty id is refused with this message, while a value that is no
 * string already fails in `id`.
 */
const packId = id.refine(Boolean, 'Invalid input: packId is required');

/**
 * `bulkSavePacks` checks in two steps: the first refuses whatever is not an array with a message
 * of its own, and `pipe` then hands the array on to have each pack checked. An empty array passes
 * both.
 */
export const presetPackChannels = {
  listPacks: invoke('presets:listPacks').returns<Result<{ packs: PresetPack[] }>>(),
  createPack: invoke('presets:createPack', pack).returns<Result>(),
  updatePack: invoke('presets:updatePack', packId, recordOf<Partial<PresetPack>>()).returns<Result>(),
  deletePack: invoke('presets:deletePack', packId).returns<Result>(),
  loadPack: invoke('presets:loadPack', packId).returns<Result<{ pack: PresetPack }>>(),
  /** Stores all of the packs or none. */
  bulkSavePacks: invoke(
    'presets:bulkSavePacks',
    z.custom<PresetPack[]>(Array.isArray, 'Invalid input: packs must be an array').pipe(z.array(pack)),
  ).returns<Result<{ count: number }>>(),
};
