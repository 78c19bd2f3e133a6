/*
 * Brings the trash of media, slides and songs together under one handler, and runs maintenance
 * over all three at launch and at the quit. It depends on what earlier steps built and registers
 * nothing if either part is missing.
 */
import { join } from 'node:path';
import { restoreAllStaged, runLaunchPurge } from '@backend/services/recentlyDeleted/trashMaintenance';
import { createLogger } from '@backend/utils/logger';
import { RecentlyDeletedHandler } from '../handlers/RecentlyDeletedHandler';
import type { IPCRegistry } from '../IPCRegistry';
import type { IpcDependencies } from './dependencies';
import type { Libraries } from './libraryHandlers';
import type { MediaServices } from './mediaLibrary';

const logger = createLogger('IPCSetup');

export function registerDataLifecycleHandlers(
  registry: IPCRegistry,
  { paths, onQuit }: IpcDependencies,
  libraries: Libraries | null,
  media: MediaServices | null,
): void {
  // The log names one part only: when both are null, it mentions the song and slide libraries.
  if (!libraries || !media) {
    logger.error('IPC setup step skipped; an earlier step it needs failed', {
      step: 'data lifecycle handlers',
      missing: libraries ? 'media library' : 'song and slide libraries',
    });
    return;
  }

  const stores = { media: media.trash, slide: libraries.slides.trash, song: libraries.songs.trash };
  registry.register(
    new RecentlyDeletedHandler({
      stores,
      presetsDir: join(paths.userData, 'presets'),
      userDataPath: paths.userData,
      presence: media.presence,
    }),
  );
  // Added after the libraries' own closing step. Quit steps run last-added first, so this one
  // still finds them open.
  onQuit('open undo windows', () => restoreAllStaged(stores));

  // Removing gigabytes of expired video must not hold up the window.
  void runLaunchPurge(stores);
}
