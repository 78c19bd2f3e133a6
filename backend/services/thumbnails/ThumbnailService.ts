import { readdir, stat, unlink } from 'node:fs/promises';
import { join } from 'node:path';
import type { UnifiedPresetDatabase } from '@backend/db/presetDb/UnifiedPresetDatabase';
import { createLogger } from '@backend/utils/logger';
import { runMigrationOnce } from '@backend/utils/runMigrationOnce';
import { writeFileAtomic } from '@backend/utils/writeFileAtomic';
import type { StillOptions, StoredPicture } from '@shared/bridge/thumbnails';
import { PROJECTOR_CANVAS_SIZE } from '@shared/presets/canvas';
import { isPresetFileId } from '@shared/presets/document';
import { buildClipMediaUrl, CLIP_VARIANT, getThumbnailProtocolUrl } from '@shared/thumbnails/addresses';
import type { CaptureRequest, ClipFileEntry } from '@shared/thumbnails/capture';
import { errorFields } from '@shared/utils/errorName';
import pLimit from 'p-limit';
import { encodePicture, THUMBNAIL_SIZE } from './encodePicture';
import type { OvenWindow } from './oven/OvenWindow';
import {
  deleteThumbnailFiles,
  findThumbnailFile,
  getThumbnailPathFor,
  readThumbnailUpdatedAt,
  THUMBNAIL_EXTENSIONS,
} from './thumbnailFiles';

const THUMBNAIL_SCALE = THUMBNAIL_SIZE.width / PROJECTOR_CANVAS_SIZE.width;
const CLIP_SUFFIX = `.${CLIP_VARIANT}.mp4`;
const VARIANT_FILE = new RegExp(`^([^.]+)\\.([a-z0-9-]{1,32})\\.(?:${THUMBNAIL_EXTENSIONS.join('|')})$`);

const log = createLogger('ThumbnailService');

type Subject = Pick<CaptureRequest, 'presetId' | 'presetData' | 'content'>;

/** Has the oven take the presets' pictures and clips, and keeps them. The folder is the only record. */
export class ThumbnailService {
  /** Files are put in place in the order in which they were drawn. */
  private readonly inTurn = pLimit(1);
  /** Counts each preset's pictures that followed an edit. */
  private readonly saveGenerations = new Map<string, number>();
  private readonly folder: string;

  constructor(
    private readonly library: UnifiedPresetDatabase,
    private readonly oven: Pick<OvenWindow, 'capture' | 'captureClip'>,
  ) {
    this.folder = library.files.thumbnailsDir;
  }

  /** The first generation of text-free backgrounds was taken before the page had finished drawing. */
  async retireLegacyBackgrounds(): Promise<void> {
    await runMigrationOnce(this.library.userDataPath, 'thumbnail-legacy-bg-v1', () =>
      deleteThumbnailFiles(this.folder, (name) => name.match(VARIANT_FILE)?.[2]?.startsWith('bg-') ?? false),
    );
  }

  async captureThumbnail(subject: Subject, options: StillOptions = {}): Promise<StoredPicture> {
    const { presetId } = subject;
    const { variant, reuseExisting, contentChanged } = options;

    const existing = variant && reuseExisting ? this.describe(presetId, variant) : null;
    if (existing && existing.thumbnailUpdatedAt >= (this.savedAt(presetId) ?? 0)) return existing;

    const refuseIfStale = this.watchForNewerSave(presetId, variant);
    const { png } = await this.oven.capture({ ...subject, ...PROJECTOR_CANVAS_SIZE }, THUMBNAIL_SCALE);

    return this.inTurn(async () => {
      const jpeg = await encodePicture(png, THUMBNAIL_SIZE);
      refuseIfStale();

      const picture = await this.write(presetId, 'jpg', variant, jpeg);
      if (variant) return picture;

      this.recordPath(presetId, picture.thumbnailPath);
      if (contentChanged) await this.invalidateContentVariants(presetId);
      return picture;
    });
  }

  async captureClip(subject: Subject): Promise<StoredPicture> {
    const refuseIfStale = this.watchForNewerSave(subject.presetId, CLIP_VARIANT);
    const { bytes } = await this.oven.captureClip({ ...subject, ...PROJECTOR_CANVAS_SIZE });

    return this.inTurn(() => {
      refuseIfStale();
      return this.write(subject.presetId, 'mp4', CLIP_VARIANT, bytes);
    });
  }

  getClipUrl(presetId: string): string | null {
    return this.describe(presetId, CLIP_VARIANT)?.url ?? null;
  }

  async listClipFiles(): Promise<ClipFileEntry[]> {
    const names = await readdir(this.folder).catch(() => []);

    const entries = names
      .filter((name) => name.endsWith(CLIP_SUFFIX))
      .map(async (name) => {
        const stats = await stat(join(this.folder, name)).catch(() => null);
        return stats
          ? { presetId: name.slice(0, -CLIP_SUFFIX.length), bytes: stats.size, mtimeMs: stats.mtimeMs }
          : [];
      });
    return (await Promise.all(entries)).flat();
  }

  async deleteClipFile(presetId: string): Promise<boolean> {
    if (!isPresetFileId(presetId)) return false;

    return unlink(getThumbnailPathFor(this.folder, presetId, 'mp4', CLIP_VARIANT)).then(
      () => true,
      () => false,
    );
  }

  private async invalidateContentVariants(presetId: string): Promise<void> {
    this.saveGenerations.set(presetId, (this.saveGenerations.get(presetId) ?? 0) + 1);
    await deleteThumbnailFiles(this.folder, (name) => name.match(VARIANT_FILE)?.[1] === presetId);
  }

  /**
   * Gives a check that throws once the preset has been saved again or deleted. A picture of the older
   * design would otherwise be the newer file, and pass for fresh.
   */
  private watchForNewerSave(presetId: string, variant: string | undefined): () => void {
    const stamp = () => `${this.savedAt(presetId)}/${variant && this.saveGenerations.get(presetId)}`;
    const before = stamp();

    return () => {
      if (stamp() !== before) throw new Error(variant ? 'stale variant capture' : 'stale capture');
    };
  }

  /** None for a built-in preset. */
  private savedAt(presetId: string): number | undefined {
    return this.library.rows.getMetadata(presetId)?.modifiedAt;
  }

  private async write(presetId: string, extension: string, variant: string | undefined, bytes: Uint8Array) {
    await writeFileAtomic(getThumbnailPathFor(this.folder, presetId, extension, variant), bytes);

    const picture = this.describe(presetId, variant);
    if (!picture) throw new Error('The picture was removed as it was saved');
    return picture;
  }

  private describe(presetId: string, variant: string | undefined): StoredPicture | null {
    const thumbnailPath = findThumbnailFile(this.folder, presetId, variant);
    const timestamp = readThumbnailUpdatedAt(this.folder, presetId, variant);
    if (thumbnailPath === null || timestamp === null) return null;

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
      log.warn('Could not record the thumbnail path', errorFields(error));
    }
  }
}
