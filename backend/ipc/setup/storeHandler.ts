import { UnifiedPresetDatabase } from '@backend/db/presetDb/UnifiedPresetDatabase';
import { StoreService } from '@backend/services/store/StoreService';
import { StoreHandler } from '../handlers/StoreHandler';
import type { IPCRegistry } from '../IPCRegistry';
import type { IpcDependencies } from './dependencies';
import type { MediaServices } from './mediaLibrary';

/** A design is installed whole, with its media, so without the media library there is no store. */
export function registerStoreHandler(
  registry: IPCRegistry,
  { paths, isShowUnderWay }: IpcDependencies,
  { library: media }: MediaServices,
): void {
  const target = { presets: UnifiedPresetDatabase.getInstance(), media };
  registry.register(new StoreHandler(new StoreService(target, paths.userData, isShowUnderWay)));
}
