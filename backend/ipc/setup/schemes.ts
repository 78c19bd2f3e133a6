import { dirname } from 'node:path';
import { UnifiedPresetDatabase } from '../../db/presetDb/UnifiedPresetDatabase';
import { createAppProtocolHandler } from '../../protocols/appProtocol';
import { createMediaProtocolHandler } from '../../protocols/mediaProtocol';
import { createThumbnailProtocolHandler } from '../../protocols/thumbnailProtocol';
import type { IpcDependencies } from './dependencies';

/**
 * Every scheme that a page asks for, in a step of its own: the first page may never know of one that is registered after its
 * load has begun, and the outputs need them even when a library cannot be set up.
 */
export function registerSchemes({ shell: { schemes, network }, paths, pagePolicy }: IpcDependencies): void {
  const pagesFolder = dirname(pagePolicy.mainIndexPath);

  schemes.handle('media', createMediaProtocolHandler(paths.userData, pagePolicy.devServerOrigin));
  schemes.handle('app', createAppProtocolHandler(paths.userData, pagesFolder, network));
  schemes.handle('thumbnail', createThumbnailProtocolHandler(UnifiedPresetDatabase.getInstance()));
}
