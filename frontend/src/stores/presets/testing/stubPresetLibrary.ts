/*
 * Gives a test a preset library in memory and a freshly reset store that has listed it. Tests
 * change the returned files to alter what the library holds, and override the mocked bridge calls
 * to make them fail or overlap.
 */
import type { Result } from '@shared/bridge/contract';
import type { PresetDocument } from '@shared/presets/document';
import { inferPresetType } from '@shared/presets/library/migration';
import { onTestFinished, vi } from 'vitest';
import { usePresetStore } from '../presetStore';

export const REFUSED = { ok: false, success: false, error: 'Disk is full' } as const;
const DONE = { ok: true, success: true } as const;

/** Stands in for the main process with these presets, and gives the store its catalogue but no documents. */
export async function stubPresetLibrary(...documents: PresetDocument[]) {
  const files = new Map(documents.map((document) => [document.id, document]));
  const write = async (id: string, document: PresetDocument): Promise<Result<{ id: string }>> => {
    files.set(id, document);
    return { ...DONE, id };
  };
  const entryOf = (document: PresetDocument) => ({
    id: document.id,
    name: document.name,
    type: inferPresetType({ ...document }),
  });
  const bridge = {
    list: vi.fn(async () => ({ ...DONE, data: [...files.values()].map(entryOf) })),
    load: vi.fn(async (id: string) => (files.has(id) ? { ...DONE, preset: files.get(id) } : REFUSED)),
    save: (document: PresetDocument) => write(document.id, document),
    update: vi.fn(write),
    delete: vi.fn(async (id: string): Promise<Result> => (files.delete(id) ? DONE : REFUSED)),
  };

  vi.stubGlobal('appAPI', { preset: bridge, presets: bridge });
  // Ties the clean-up to the running test, so call this function from inside one.
  onTestFinished(() => void vi.unstubAllGlobals());

  // The store is shared by the tests of a file, so it is reset before the refresh fills it.
  // Preloading nothing keeps the count of loads at zero.
  usePresetStore.setState(usePresetStore.getInitialState());
  await usePresetStore.getState().refresh({ preloadCount: 0 });
  return { files, bridge };
}
