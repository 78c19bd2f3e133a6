import { createLogger } from '@backend/utils/logger';
import type { OwedDerivedCopies } from '@shared/bridge/derivedMedia';
import { isHiddenFromChurch } from '@shared/media/mediaOrigin';
import { presetLibraryMediaIds } from '@shared/store/presetMediaRefs';
import { cloudDerivedCopyState, notifyMediaDeleted } from '../../sync/mediaSyncHooks';
import { MediaItemMutationService } from '../MediaItemMutationService';
import type { MediaLibrary } from '../mediaLibrary';
import { findUnusedHiddenIds, listOwedDerivedCopies, presetsUsingMedia } from './derivedMaintenance';

const log = createLogger('DerivedMedia');

/** Everything that can show an edited copy. */
export interface CopyUsers {
  getPresetDocuments(): { id?: unknown }[];
  /** With those in Recently Deleted, since restoring a design must bring back its edit. */
  getEveryPresetDocument(): { documents: unknown[]; complete: boolean };
  getTimelineSlides(): unknown[];
}

/** Keeps edited copies, and what came with store designs, in step with the designs and slides that show them. */
export class EditedCopyUpkeep {
  /** A page that is reloaded in the middle of a service asks again, and must not lose what has been shown. */
  private readonly shownThisRun = new Set<string>();

  constructor(
    private readonly library: MediaLibrary,
    private readonly users: CopyUsers,
    private readonly usedThisRun: ReadonlySet<string>,
    private readonly runStartedAt = performance.timeOrigin,
  ) {}

  listOwed(): OwedDerivedCopies {
    const { index } = this.library;
    if (!index) return { owed: [], waitingForCloudList: false };

    return listOwedDerivedCopies({
      presets: this.users.getPresetDocuments(),
      hasLocalItem: (id) => index.get(id)?.broken === false,
      cloudState: cloudDerivedCopyState,
    });
  }

  presetsUsing(mediaIds: readonly string[]): string[] {
    return presetsUsingMedia(this.users.getPresetDocuments(), mediaIds);
  }

  /** Answers the ids that were deleted. */
  async removeUnused(): Promise<string[]> {
    const changes = new MediaItemMutationService(this.library);
    const removed: string[] = [];

    for (const id of this.findUnused()) {
      // The editor may take a copy up again while those before it are being deleted.
      if (!this.usedThisRun.has(id) && (await changes.deleteMedia(id, notifyMediaDeleted))) removed.push(id);
    }

    if (removed.length > 0) log.info('Removed media of designs that nothing uses', { count: removed.length });
    return removed;
  }

  private findUnused(): string[] {
    const rows = this.library.index?.getAll().filter(isHiddenFromChurch) ?? [];
    if (rows.length === 0) return [];

    const presets = this.users.getEveryPresetDocument();
    if (!presets.complete) {
      log.once('derived-cleanup-skipped', 'warn', 'Edited copy cleanup skipped: a preset could not be read');
      return [];
    }

    const documents = [...presets.documents, ...this.users.getTimelineSlides()];
    for (const id of presetLibraryMediaIds(documents)) this.shownThisRun.add(id);
    return findUnusedHiddenIds({
      rows,
      createdBefore: this.runStartedAt,
      used: this.shownThisRun.union(this.usedThisRun),
    });
  }
}
