/*
 * Registers the handlers that convert videos, keep edited copies and move media packages, all
 * working on the library that was set up before. Each is built inside its own guarded step, and
 * what they need from the preset and timeline databases is passed as functions, read when a
 * handler asks.
 */
import { UnifiedPresetDatabase } from '../../db/presetDb/UnifiedPresetDatabase';
import { TimelineDatabase } from '../../db/timelineDb/TimelineDatabase';
import type { CopyUsers } from '../../services/media/derivedMedia/EditedCopyUpkeep';
import { clearPackageSandboxes } from '../../services/media/packages/importPackageFile';
import { serviceMediaIds } from '../../services/sync/media/engine/pinnedMedia';
import { DerivedMediaHandler } from '../handlers/media/DerivedMediaHandler';
import { MediaNormalizeHandler } from '../handlers/media/MediaNormalizeHandler';
import { MediaPackageHandler } from '../handlers/media/MediaPackageHandler';
import type { IPCRegistry } from '../IPCRegistry';
import type { IpcDependencies } from './dependencies';
import { registerGuarded } from './guards';
import type { MediaServices } from './mediaLibrary';

// Each throws while its database is not open, so nothing is ever deleted for want of a reader.
const COPY_USERS: CopyUsers = {
  getPresetDocuments: () => UnifiedPresetDatabase.getInstance().getAllUserPresetDocuments(),
  getEveryPresetDocument: () => UnifiedPresetDatabase.getInstance().getEveryPresetDocument(),
  getTimelineSlides: () => [...TimelineDatabase.getInstance().loadTimeline().slides.values()],
};

/** None without a timeline: the videos are converted all the same. */
function readServiceMediaIds(): string[] {
  try {
    // The reader given here finds nothing behind a design, so only ids that come from the timeline
    // itself are listed. Media sync passes a real reader for the same call.
    return serviceMediaIds(TimelineDatabase.getInstance().loadTimeline(), () => []);
  } catch {
    return [];
  }
}

export async function registerMediaProcessingHandlers(
  registry: IPCRegistry,
  deps: IpcDependencies,
  { library }: MediaServices,
): Promise<void> {
  registerGuarded(
    registry,
    'video normalize',
    () => new MediaNormalizeHandler(library, deps.getMainWindow, readServiceMediaIds),
  );
  registerGuarded(registry, 'edited copies', () => new DerivedMediaHandler(library, COPY_USERS));

  // Awaited before the package channels exist, so that no import asked for by a page can be using
  // a sandbox while the old ones are cleared.
  await clearPackageSandboxes(library);
  registerGuarded(registry, 'media packages', () => new MediaPackageHandler(library, deps));
}
