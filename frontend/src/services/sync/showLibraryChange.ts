/*
 * Turns one change broadcast into operator messages and library refreshes. Each problem the
 * broadcast names gets its own notice, so one call may show several. After that, each changed kind
 * is looked up in a table of refresh functions, which run side by side without being awaited.
 */
import type { LibraryBodyKind } from '@cloud/sync/limits';
import type { LibraryChangedPayload } from '@shared/sync/library';
import { countOf } from '@shared/utils/countOf';
import { refreshPresetsWhenFree } from '@/services/presets/refreshPresetsWhenFree';
import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { notify } from '@/stores/notifications/notify';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('libraryChangedListener');

/**
 * Typed as a Record over the kinds, so a new kind doesn't compile until it has a refresh here.
 * Presets go through a function that waits while a show is running.
 */
const REFRESH: Record<LibraryBodyKind, () => Promise<unknown>> = {
  song: () => SongLibraryClient.refresh(),
  slide: () => SlideLibraryClient.refresh(),
  preset: refreshPresetsWhenFree,
};

const FOLDERS_REFUSED = {
  limit: 'Your church has reached the limit for folders. Your folders stay on this computer.',
  other: 'Your folders stay on this computer. Try again after your next change.',
};

/** Reads again what sync has changed on disk, and tells the operator what it could not do. */
export function showLibraryChange(change: LibraryChangedPayload): void {
  const {
    kinds,
    roleRefusedCount = 0,
    copyrightRemovedCount: removed = 0,
    isDiskFull,
    foldersRefused,
  } = change;

  if (removed > 0) {
    // With 1 removed, the message reads "An item was removed" and speaks of "The copy"; from 2 up,
    // countOf words the number and the rest turns plural.
    const [items, were, copies] =
      removed === 1 ? ['An item', 'was', 'copy'] : [countOf(removed, 'item'), 'were', 'copies'];
    notify.info(`${items} ${were} removed from Cloud Library after a copyright complaint.`, {
      id: 'sync-copyright-removed',
      description: `The ${copies} on this computer ${were} not changed.`,
    });
  }
  if (roleRefusedCount > 0) {
    notify.warning("Some changes weren't saved to Cloud Library.", {
      id: 'sync-role-refused',
      description: "Your role can't make them. Ask your church's owner.",
    });
  }
  if (isDiskFull) {
    notify.error("There's no room for some of your church's photos and videos.", {
      id: 'sync-disk-full',
      description: 'Free some space on this computer. They will then come by themselves.',
    });
  }
  if (foldersRefused) {
    notify.warning("Your folders couldn't sync with your church.", {
      id: 'sync-folders-refused',
      description: FOLDERS_REFUSED[foldersRefused],
    });
  }

  for (const kind of kinds) {
    // The catch belongs to a single kind, so a rejected song refresh is logged and the slides and
    // presets are still read.
    REFRESH[kind]().catch((error: unknown) =>
      logger.error('Failed to refresh a library kind after a change broadcast', { kind, error }),
    );
  }
}
