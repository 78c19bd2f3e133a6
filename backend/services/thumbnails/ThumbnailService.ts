/*
 * Turns a preset's design into files in the thumbnails folder: a main picture, background variants
 * and a clip. A capture notes the state of the preset, lets the oven draw, then waits its turn to
 * check that state again and write. Drawing happens outside the turn, so a slow page does not
 * block writes or clean-ups. An edit raises the preset's generation and deletes its variants,
 * which also defeats variants still being drawn. Addresses and times are read back from disk after
 * each write.
 */
import { readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { UnifiedPresetDatabase } from '@backend/db/presetDb/UnifiedPresetDatabase';
import { removeWithRetry } from '@backend/utils/files/renameWithRetry';
import { writeFileAtomic } from '@backend/utils/files/writeFileAtomic';
import { createLogger } from '@backend/utils/logger';
import { runMigrationOnce } from '@backend/utils/runMigrationOnce';
import type { StillOptions, StoredPicture } from '@shared/bridge/thumbnails';
import { PROJECTOR_CANVAS_SIZE } from '@shared/presets/canvas';
import { isPresetFileId } from '@shared/presets/document';
import { buildClipMediaUrl, CLIP_VARIANT, getThumbnailProtocolUrl } from '@shared/thumbnails/addresses';
import type { CaptureRequest, ClipFileEntry } from '@shared/thumbnails/capture';
import { isPresetThumbnailStale } from '@shared/thumbnails/staleness';
import { errorFields } from '@shared/utils/errorName';
import pLimit from 'p-limit';
import { encodePicture } from './encodePicture';
import type { OvenWindow } from './oven/OvenWindow';
import {
  deleteLegacyVariantFiles,
  deleteVariantFiles,
  findThumbnailFile,
  getThumbnailPathFor,
  readThumbnailUpdatedAt,
} from './thumbnailFiles';

/**
 * Must keep the shape of the projector canvas, because `encodePicture` stretches to whatever size
 * it is given.
 */
const THUMBNAIL_SIZE = { width: 640, height: 360 };
const CLIP_SUFFIX = `.${CLIP_VARIANT}.mp4`;

const log = createLogger('ThumbnailService');

/**
 * The caller's share of a request. The canvas size is added here, just before the oven is called.
 */
export type CaptureSubject = Pick<CaptureRequest, 'presetId' | 'presetData' | 'content'>;

/** Drawing at the picture's own size is a third of the work, but would make the grain of a texture coarse. */
function scaleFor({ presetData: { nodes } }: CaptureSubject): number {
  // A design without a list of nodes counts as having no texture.
  const hasTexture = Array.isArray(nodes) && nodes.some((node) => node.texture);
  return hasTexture ? 1 : THUMBNAIL_SIZE.width / PROJECTOR_CANVAS_SIZE.width;
}

/** Has the oven take the presets' pictures and clips, and keeps them. The folder is the only record. */
export class ThumbnailService {
  /** Files are put in place in the order in which they were drawn. */
  private readonly inTurn = pLimit(1);
  /** Counts each preset's pictures that followed an edit. */
  private readonly saveGenerations = new Map<string, number>();
  /**
   * Shared by stills, clips and clean-ups, so file names alone tell them apart.
   */
  private readonly folder: string;

  constructor(
    private readonly library: UnifiedPresetDatabase,
    private readonly oven: Pick<OvenWindow, 'capture' | 'captureClip'>,
  ) {
    this.folder = library.files.thumbnailsDir;
  }

  async initialize(): Promise<void> {
    // Clears backgrounds named in the old way, such as `hymn.bg-lyrics.jpg`, and hands the
    // migration the deletion's `complete` flag.
    const retire = async () => (await deleteLegacyVariantFiles(this.folder)).complete;
    await runMigrationOnce(this.library.userDataPath, 'thumbnail-legacy-bg-v1', retire);
  }

  /**
   * Draws, encodes and stores one still. Rejects when the oven fails, or when the preset has
   * changed since the drawing began.
   */
  async captureThumbnail(subject: CaptureSubject, options: StillOptions = {}): Promise<StoredPicture> {
    const { presetId } = subject;
    const { variant, reuseExisting, contentChanged } = options;

    // Reuse is for variants only: a main picture is drawn again even when `reuseExisting` is set.
    const existing = variant && reuseExisting ? this.describe(presetId, variant) : null;
    if (existing && !isPresetThumbnailStale({ ...existing, modifiedAt: this.savedAt(presetId) }))
      return existing;

    // Must come before the oven is called, or a save made during the drawing would go unnoticed.
    const refuseIfStale = this.watchForNewerSave(presetId, variant);
    const { png } = await this.oven.capture({ ...subject, ...PROJECTOR_CANVAS_SIZE }, scaleFor(subject));

    return this.inTurn(async () => {
      const jpeg = await encodePicture(png, THUMBNAIL_SIZE);
      // Checked after the encoding, since a save can arrive during that wait as well.
      refuseIfStale();

      const picture = await this.write(presetId, 'jpg', variant, jpeg);
      // The database holds the path of the main picture only.
      if (variant) return picture;

      this.recordPath(presetId, picture.thumbnailPath);
      if (contentChanged) {
        // A variant drawn from the old content may be waiting for its turn, and the new generation
        // makes its check fail. Do not await `invalidateContentVariants` here: it queues for a
        // turn of its own, and this one would never end.
        this.bumpSaveGeneration(presetId);
        await deleteVariantFiles(this.folder, presetId);
      }
      return picture;
    });
  }

  /**
   * Like a still, but the page's bytes are stored as they come. A clip is a variant, so an edit's
   * new generation refuses it too.
   */
  async captureClip(subject: CaptureSubject): Promise<StoredPicture> {
    const refuseIfStale = this.watchForNewerSave(subject.presetId, CLIP_VARIANT);
    const { bytes, durationMs } = await this.oven.captureClip({ ...subject, ...PROJECTOR_CANVAS_SIZE });

    return this.inTurn(async () => {
      refuseIfStale();

      const clip = await this.write(subject.presetId, 'mp4', CLIP_VARIANT, bytes);
      log.info('Preview clip captured', { presetId: subject.presetId, bytes: bytes.length, durationMs });
      return clip;
    });
  }

  /**
   * Null when there is no clip. An existing clip is given even if the preset has been saved since.
   */
  getClipUrl(presetId: string): string | null {
    return this.describe(presetId, CLIP_VARIANT)?.url ?? null;
  }

  async listClipFiles(): Promise<ClipFileEntry[]> {
    // A folder that is missing or cannot be read counts as empty.
    const names = await readdir(this.folder).catch(() => []);

    const entries = names
      .filter((name) => name.endsWith(CLIP_SUFFIX))
      .map(async (name) => {
        // A clip deleted between the listing and this call yields an empty list, which `flat` then
        // drops.
        const stats = await stat(join(this.folder, name)).catch(() => null);
        return stats
          ? { presetId: name.slice(0, -CLIP_SUFFIX.length), bytes: stats.size, mtimeMs: stats.mtimeMs }
          : [];
      });
    return (await Promise.all(entries)).flat();
  }

  /**
   * True once the removal has succeeded, false for a malformed id or a failed removal. It never
   * rejects.
   */
  async deleteClipFile(presetId: string): Promise<boolean> {
    // The id becomes part of a path, so it is checked before one is built.
    if (!isPresetFileId(presetId)) return false;

    return removeWithRetry(getThumbnailPathFor(this.folder, presetId, 'mp4', CLIP_VARIANT), {}).then(
      () => true,
      () => false,
    );
  }

  /** For content that has changed without a new picture. Answers how many files have been deleted. */
  invalidateContentVariants(presetId: string): Promise<number> {
    // Counted at once rather than in turn, so that variants already waiting ahead of the deletion
    // are refused as well.
    this.bumpSaveGeneration(presetId);
    // In turn, so that a variant that is just being written goes too.
    return this.inTurn(() => deleteVariantFiles(this.folder, presetId));
  }

  private bumpSaveGeneration(presetId: string): void {
    // A preset without an entry goes to 1. The counts live in memory only, which is enough, as
    // they are compared only within one capture.
    this.saveGenerations.set(presetId, (this.saveGenerations.get(presetId) ?? 0) + 1);
  }

  /**
   * Gives a check that throws once the preset has been saved again or deleted. A picture of the older
   * design would otherwise be the newer file, and pass for fresh.
   */
  private watchForNewerSave(presetId: string, variant: string | undefined): () => void {
    // A background begun at save time 1700 has the stamp `1700/undefined`, and `1700/1` after an
    // edit. For a main picture the second half is always `undefined`, so only a new save or a
    // deletion, which empties the first half, can refuse it.
    const stamp = () => `${this.savedAt(presetId)}/${variant && this.saveGenerations.get(presetId)}`;
    const before = stamp();

    return () => {
      if (stamp() === before) return;

      const refusal =
        variant === CLIP_VARIANT ? 'Refused a stale clip capture' : 'Refused a stale variant capture';
      if (variant) log.info(refusal, { presetId, variant });
      throw new Error(variant ? 'stale variant capture' : 'stale capture');
    };
  }

  /** None for a built-in preset. */
  private savedAt(presetId: string): number | undefined {
    return this.library.rows.getMetadata(presetId)?.modifiedAt;
  }

  private async write(presetId: string, extension: string, variant: string | undefined, bytes: Uint8Array) {
    await writeFileAtomic(getThumbnailPathFor(this.folder, presetId, extension, variant), bytes);

    const picture = this.describe(presetId, variant);
    // `describe` looks at the disk again, so a file deleted right after the write shows up here.
    if (!picture) throw new Error('The picture was removed as it was saved');
    return picture;
  }

  private describe(presetId: string, variant: string | undefined): StoredPicture | null {
    const thumbnailPath = findThumbnailFile(this.folder, presetId, variant);
    const timestamp = readThumbnailUpdatedAt(this.folder, presetId, variant);
    if (thumbnailPath === null || timestamp === null) return null;

    // The file's time is part of the address, so a replaced picture gets a new one. Clips are
    // served under another scheme than stills.
    const url =
      variant === CLIP_VARIANT
        ? buildClipMediaUrl(presetId, timestamp)
        : getThumbnailProtocolUrl(presetId, { variant, timestamp });
    return { thumbnailPath, url, thumbnailUpdatedAt: timestamp };
  }

  private recordPath(presetId: string, path: string): void {
    try {
      this.library.rows.setThumbnailPath(presetId, path);
    } catch (error) {
      // The picture is already on disk, so a failed row does not fail the capture.
      log.warn('Could not record the thumbnail path', errorFields(error));
    }
  }
}
