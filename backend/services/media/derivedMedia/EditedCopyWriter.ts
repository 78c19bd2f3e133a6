/*
 * Turns an edit request into a library item stored in a folder named after its recipe. A request
 * is first checked against its own recipe, then its source item is read, and then photo and video
 * meet in one write step that reuses a finished copy or publishes a new one. A photo arrives as
 * finished bytes, while a video starts with a placeholder file as its master and a pending video
 * block. Writes are grouped by recipe, so the recipe must be verified before it gets that far.
 */
import { dirname, join, parse } from 'node:path';
import type { DerivedPhotoRequest, DerivedVideoRequest, EditRequest } from '@shared/bridge/derivedMedia';
import { adjustRecipeId } from '@shared/media/adjust/adjustRecipe';
import { isNeutralAdjust, normalizeAdjustValues } from '@shared/media/adjust/adjustValues';
import { isDerivedVideoMasterPending, toDerivedMediaRef } from '@shared/media/derivedMedia';
import { extOf } from '@shared/media/extensions';
import { type ManifestPart, type MediaItemManifest, pendingVideoBlock } from '@shared/media/manifest';
import { sniffMediaKind } from '@shared/media/mediaByteSniff';
import type { MediaItem, MediaType } from '@shared/media/mediaItem';
import { isStoreOrigin } from '@shared/media/mediaOrigin';
import { createSingleFlight } from '@shared/utils/singleFlight';
import { notifyMediaImported } from '../../sync/mediaSyncHooks';
import { indexNewItem } from '../item/indexNewItem';
import { resolveExistingItemDir } from '../item/itemFolders';
import { type MediaItemInfo, readMediaItemInfo } from '../item/mediaItemInfo';
import { type MasterSource, publishMaster } from '../item/publishMaster';
import type { MediaLibrary } from '../mediaLibrary';
import { reuseOrClearDerivedFolder } from './derivedFolder';

/** The cloud takes no larger picture, so a larger copy could never reach another computer. */
const MAX_DERIVED_PHOTO_BYTES = 50 * 1024 ** 2;

/**
 * The extension comes from the content, since the request names none. After the sniff, a first
 * byte of 0xff means JPEG and 0x89 means PNG; other kinds of photo give undefined, which the
 * caller refuses.
 */
function photoExtForBytes(bytes: Uint8Array): 'jpg' | 'png' | undefined {
  if (sniffMediaKind(bytes) !== 'photo') return undefined;
  if (bytes[0] === 0xff) return 'jpg';

  return bytes[0] === 0x89 ? 'png' : undefined;
}

/** The file that `shown` plays now, so that the screen never steps back to an earlier edit. */
function pickPlaceholderFile(shown: MediaItemInfo): string {
  const proxy = shown.manifest?.parts.proxy720;
  const isUnfinished = isDerivedVideoMasterPending({
    type: shown.type,
    derivedFrom: shown.derivedFrom && toDerivedMediaRef(shown.derivedFrom),
    normalizeState: shown.video?.normalize.state,
  });

  // An unfinished edit with a 720 proxy gives that proxy's path in the item's own folder. A
  // finished item, or an unfinished one without a proxy, gives its master.
  return isUnfinished && proxy ? join(dirname(shown.originalPath), proxy.file) : shown.originalPath;
}

/**
 * The name keeps the source's stem but takes the master's extension: "Cross.jpg" stored as
 * `original.png` becomes "Cross.png". Of the origins, only a store origin is carried over.
 */
function manifestOfCopy(edit: EditRequest, source: MediaItemInfo, master: ManifestPart): MediaItemManifest {
  return {
    schemaVersion: 1,
    name: `${parse(source.name).name}.${extOf(master.file)}`,
    parts: { master },
    video: source.type === 'video' ? pendingVideoBlock(source.video) : undefined,
    display: source.manifest?.display,
    origin: isStoreOrigin(source.origin) ? source.origin : undefined,
    derivedFrom: {
      mediaId: edit.sourceMediaId,
      recipe: edit.recipe,
      adjust: normalizeAdjustValues(edit.adjust),
      ...(edit.localOnly && { localOnly: true }),
    },
  };
}

/** Keeps an Adjust edit as a hidden library item whose id is its recipe. The item that was edited is only read. */
export class EditedCopyWriter {
  /** A reused copy keeps its old date, so the date alone would not save it from the clean-up. */
  readonly usedRecipes = new Set<string>();

  /**
   * Keyed by recipe, so overlapping requests for one edit share a single write and its result.
   */
  private readonly writeOnce = createSingleFlight<MediaItem>();

  constructor(private readonly library: MediaLibrary) {}

  async createDerivedPhoto(request: DerivedPhotoRequest): Promise<MediaItem> {
    const { bytes, sourceMediaId } = request;
    await this.accept(request);

    const ext = photoExtForBytes(bytes);
    if (!ext) throw new Error('The edited photo is not a JPEG or PNG');
    if (bytes.length > MAX_DERIVED_PHOTO_BYTES) throw new Error('The edited photo is too large');

    const source = await this.requireItem(sourceMediaId, 'photo', 'The original photo is not in the library');
    return this.write(request, source, { ext, bytes });
  }

  async createDerivedVideo(request: DerivedVideoRequest): Promise<MediaItem> {
    const { sourceMediaId, placeholderMediaId } = request;
    await this.accept(request);

    const source = await this.requireItem(sourceMediaId, 'video', 'The original video is not in the library');
    const shown = await this.requireItem(
      placeholderMediaId,
      'video',
      'The video the element shows is not in the library',
    );

    const placeholder = pickPlaceholderFile(shown);
    // The extension follows the linked file and not the source: editing a `.mov` while an `.mp4`
    // proxy is shown gives an `.mp4` master.
    return this.write(request, source, { ext: extOf(placeholder), linkTo: placeholder });
  }

  /** The recipe becomes a folder name and must mean the same everywhere, so the page's word is not taken. */
  private async accept({ sourceMediaId, recipe, adjust }: EditRequest): Promise<void> {
    if (isNeutralAdjust(adjust)) throw new Error('Nothing to adjust');
    if (recipe !== (await adjustRecipeId(sourceMediaId, adjust)))
      throw new Error('The recipe does not match this edit');

    // Noted before the write, so a recipe is listed here whether its copy is new, reused or still
    // being made. Entries are not removed again.
    this.usedRecipes.add(recipe);
  }

  private async requireItem(id: string, type: MediaType, refusal: string): Promise<MediaItemInfo> {
    const itemDir = await resolveExistingItemDir(this.library.root, id);
    const info = await readMediaItemInfo(itemDir, id).catch(() => null);

    // Missing info and the wrong type end in the same refusal. An error from resolving the folder
    // is outside the catch and passes through unchanged.
    if (info?.type !== type) throw new Error(refusal);
    return info;
  }

  private write(edit: EditRequest, source: MediaItemInfo, master: MasterSource): Promise<MediaItem> {
    const { library } = this;
    const { recipe } = edit;

    return this.writeOnce(recipe, async () => {
      // This runs inside the single flight, so two requests for one recipe cannot both find the
      // place free. It throws if another kind of item holds the id.
      const existing = await reuseOrClearDerivedFolder(library, recipe);
      if (existing) return existing;

      await publishMaster(join(library.root, recipe), master, (part) => manifestOfCopy(edit, source, part));
      const item = await indexNewItem(library, recipe);

      // Sync is told last, once the master is published and the item indexed; a failure in either
      // step means no notice. A reused copy sends none.
      notifyMediaImported(recipe);
      return item;
    });
  }
}
