import { UnifiedPresetDatabase } from '@backend/db/presetDb/UnifiedPresetDatabase';
import { bootstrapPresets } from '@backend/services/presets/bootstrapPresets';
import { PresetPackHandler } from '../handlers/PresetPackHandler';
import { UnifiedPresetHandler } from '../handlers/UnifiedPresetHandler';
import type { IPCRegistry } from '../IPCRegistry';
import type { IpcDependencies } from './dependencies';
import { createStepRunner } from './guards';

/** The channels are served even when the library cannot be opened: they then answer with that error. */
export async function registerPresetHandlers(
  registry: IPCRegistry,
  { onQuit, sessionEnd }: IpcDependencies,
): Promise<void> {
  const library = UnifiedPresetDatabase.getInstance();
  onQuit('preset library', () => library.close());
  registry.register(new UnifiedPresetHandler(library));
  registry.register(new PresetPackHandler(library));

  await createStepRunner(sessionEnd)('preset library', () => bootstrapPresets(library));

  // A second try for a library that did not open, or for files that could not be indexed.
  await library.initialize();
  await library.syncFromFileSystemOnce();
}
