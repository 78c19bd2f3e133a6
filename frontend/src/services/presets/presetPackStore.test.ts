/*
 * Runs the pack operations and the loading of packs against a stubbed bridge and checks the store,
 * local storage and the preset files afterwards. The stub has one preset with text bound to the
 * body tokens, main, and one without nodes, lower. Each test loads the packs first, because the
 * operations look them up in the store.
 */
import type { Result } from '@shared/bridge/contract';
import type { PresetPack } from '@shared/presets/packs/presetPack';
import { presetOf, textNode } from '@shared/presets/testing/presetOf';
import { beforeEach, expect, it, vi } from 'vitest';
import { getStreamVariantId } from '@/stores/presets/packTokens';
import { REFUSED, stubPresetLibrary } from '@/stores/presets/testing/stubPresetLibrary';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { hydrateFromBackend } from './packHydration';
import { presetPackStore } from './presetPackStore';

const DONE = { ok: true, success: true } as const;
const bound = textNode('slide-body', { tokenBinding: { bucket: 'body', linkedProperties: ['fontFamily'] } });
const pack = {
  id: 'pack',
  name: 'Advent',
  tokens: { body: { fontFamily: 'Lora' } },
  variants: { default: 'main' },
};
const slice = () => useUnifiedStore.getState().presetPacks;

async function stubPacks(stored: PresetPack[]) {
  const { bridge, files } = await stubPresetLibrary(
    presetOf([bound], { id: 'main' }),
    presetOf([], { id: 'lower' }),
  );
  const packBridge = Object.assign(bridge, {
    listPacks: async () => ({ ...DONE, packs: stored }),
    updatePack: async () => DONE,
    deletePack: async () => REFUSED,
    bulkSavePacks: vi.fn(async (packs: PresetPack[]): Promise<Result> => {
      stored.push(...packs);
      return DONE;
    }),
  });
  return { packBridge, files };
}

// A moved flag left by one test would keep another from moving its packs.
beforeEach(() => localStorage.clear());

it('moves the packs out of local storage only once the database has them', async () => {
  const { packBridge } = await stubPacks([]);
  localStorage.setItem(
    'preset-pack-store',
    JSON.stringify({ state: { packs: [{ ...pack, createdAt: '1970-01-01T00:00:01Z' }] } }),
  );
  // Holds for the first call alone. The second one reaches the stub and is saved.
  packBridge.bulkSavePacks.mockResolvedValueOnce(REFUSED);

  await hydrateFromBackend();
  expect(slice()).toMatchObject({ error: 'Migration failed', packs: [] });

  // Works only if the refused attempt left the record in local storage and did not set the flag.
  await hydrateFromBackend();
  expect(slice()).toMatchObject({ error: null, packs: [{ ...pack, createdAt: 1000 }] });
  expect(localStorage.getItem('preset-pack-store')).toBeNull();
});

it('reports a refused delete, and keeps the pack', async () => {
  await stubPacks([pack]);
  await hydrateFromBackend();

  // The stub refuses each delete, and the pack must still be on the page, as the store is changed
  // only after a yes.
  expect(await presetPackStore.deletePack('pack')).toEqual({ success: false, error: 'Disk is full' });
  expect(slice().packs).toHaveLength(1);
});

it('ties a stream variant to its pack and writes the tokens into the layouts that are drawn', async () => {
  const { files } = await stubPacks([pack]);
  await hydrateFromBackend();

  await presetPackStore.addVariantToPack('pack', 'stream', 'lower');
  expect(getStreamVariantId(files.get('lower'))).toBe('lower');

  // The pack now has two variants, but lower has no bound text to write into, so one preset is
  // counted.
  expect(await presetPackStore.propagateTokens('pack')).toEqual({ success: true, updatedCount: 1 });
  expect(files.get('main')?.layouts?.body?.mainNodes[0]?.fontFamily).toBe('Lora');
});
