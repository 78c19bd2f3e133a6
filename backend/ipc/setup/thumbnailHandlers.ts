/*
 * Builds the thumbnail service on the shared preset database and one oven window, and registers a
 * handler for each. Both handlers and the service share that oven, so a single stop at quit ends
 * it for all of them.
 */
import { UnifiedPresetDatabase } from '@backend/db/presetDb/UnifiedPresetDatabase';
import { OvenWindow } from '@backend/services/thumbnails/oven/OvenWindow';
import { ThumbnailService } from '@backend/services/thumbnails/ThumbnailService';
import { OvenHandler } from '../handlers/OvenHandler';
import { ThumbnailHandler } from '../handlers/ThumbnailHandler';
import type { IPCRegistry } from '../IPCRegistry';
import type { IpcDependencies } from './dependencies';

/** Makes no window: the oven opens one for its first capture. */
export async function registerThumbnailHandlers(
  registry: IPCRegistry,
  deps: IpcDependencies,
): Promise<ThumbnailService> {
  const library = UnifiedPresetDatabase.getInstance();
  const oven = new OvenWindow(deps);
  const thumbnails = new ThumbnailService(library, oven);

  // Registered before the awaited initialize, so the oven is stopped at quit even if that rejects.
  deps.onQuit('thumbnail oven', () => oven.stop());
  registry.register(new OvenHandler(oven));
  registry.register(new ThumbnailHandler(thumbnails, oven, deps));

  await thumbnails.initialize();
  return thumbnails;
}
