import type { UnifiedPresetDatabase } from '@backend/db/presetDb/UnifiedPresetDatabase';
import type { MediaIndex } from '@backend/services/media/mediaIndex/MediaIndex';
import { isAppSuppliedOrigin } from '@shared/media/mediaOrigin';
import {
  type DefaultSlots,
  type PresetSlide,
  slideEffectivePresetId,
  slideUsesPreset,
} from '@shared/presets/library/effectivePreset';
import { presetAdjustedMediaRefs, presetLibraryMediaIds } from '@shared/store/presetMediaRefs';
import { isRecord } from '@shared/utils/isRecord';
import type { CloudCopyState } from '../../mediaSyncHooks';

interface Shown {
  /** Of the design's row, when the document was read. */
  modifiedAt: number;
  mediaIds: readonly string[];
  editedCopyIds: ReadonlySet<string>;
  packId: string | null;
}

/** What each design shows of the church's photos and videos. A document is read again only when it has changed. */
export class DesignMedia {
  private readonly lastRead = new Map<string, Shown>();
  /** The page keeps them, and tells of them. */
  defaults: DefaultSlots = { songDefaultPresetId: null, slideDefaultPresetId: null, scripturePresetId: null };

  constructor(
    private readonly presets: Pick<UnifiedPresetDatabase, 'rows' | 'files' | 'packs'>,
    private readonly index: Pick<MediaIndex, 'get'>,
    private readonly cloudCopyState: (recipe: string) => CloudCopyState,
  ) {}

  /** Answers for each slide of a service what its design shows, and nothing where an earlier slide has the same. */
  readerForService(): (slide: PresetSlide) => string[] {
    const state = { ...this.defaults, catalog: this.presets.rows.search() };
    const counted = new Set<string>();

    return (slide) => {
      const presetId = slideUsesPreset(slide) ? slideEffectivePresetId(slide, state) : null;
      if (!presetId || counted.has(presetId)) return [];

      counted.add(presetId);
      return this.idsOf(presetId);
    };
  }

  /** With those of the design that the stream shows in its place. */
  private idsOf(presetId: string): string[] {
    const design = this.read(presetId);
    if (!design) return [];

    const streamId = design.packId && this.presets.packs.getPresetPack(design.packId)?.variants?.stream;
    const stream = streamId ? this.read(streamId) : null;
    return [design, ...(stream ? [stream] : [])].flatMap(({ mediaIds, editedCopyIds }) =>
      mediaIds.filter((id) => this.isOfChurch(id, editedCopyIds)),
    );
  }

  private read(presetId: string): Shown | null {
    const row = this.presets.rows.getMetadata(presetId);
    // A store design brings its own files.
    if (!row || row.isDeleted || row.storeId) return null;

    const known = this.lastRead.get(presetId);
    if (known?.modifiedAt === row.modifiedAt) return known;

    const document = this.presets.files.loadPresetFile(presetId);
    const { packId } = isRecord(document?.packMembership) ? document.packMembership : {};
    const shown = {
      modifiedAt: row.modifiedAt,
      mediaIds: presetLibraryMediaIds(document),
      editedCopyIds: new Set(presetAdjustedMediaRefs(document).map(({ editedId }) => editedId)),
      packId: typeof packId === 'string' ? packId : null,
    };
    this.lastRead.set(presetId, shown);
    return shown;
  }

  /** Not what the program brings by itself, nor an edited copy that this computer makes from its original. */
  private isOfChurch(id: string, editedCopyIds: ReadonlySet<string>): boolean {
    const local = this.index.get(id);
    if (local) return !isAppSuppliedOrigin(local.origin);
    return !editedCopyIds.has(id) || this.cloudCopyState(id) !== 'absent';
  }
}
