/*
 * Runs the restore against a preset library in memory through three starts in a row: with the
 * stage displays absent, with all of them in order, and with one damaged. Each start builds on
 * what the last one left, so their order matters.
 */
import type { PresetDocument } from '@shared/presets/document';
import { expect, test, vi } from 'vitest';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { restoreCanonicalConfidencePresets } from './confidencePresetSeeding';

function stubLibrary(...presets: PresetDocument[]) {
  const files = new Map(presets.map((preset) => [preset.id, preset]));
  const saved: string[] = [];
  const trashed: string[] = [];

  const load = async (id: string) => ({ success: files.has(id), preset: files.get(id) });
  const list = async () => ({ success: true, data: [...files.values()] });

  async function save(preset: PresetDocument) {
    // Saves as a library would: JSON drops members without a value, and a date is added. The
    // second start shows that neither counts as a difference.
    files.set(preset.id, { ...JSON.parse(JSON.stringify(preset)), modifiedAt: 'now' });
    saved.push(preset.id);
    return { success: true };
  }

  async function trash(id: string) {
    trashed.push(id);
    return { success: files.delete(id) };
  }

  vi.stubGlobal('appAPI', { presets: { load, list, save }, preset: { load, list, trash } });

  async function start() {
    await usePresetStore.getState().refresh();
    await restoreCanonicalConfidencePresets();
    // Emptied on the way out, so that each start reports only its own writes.
    return { saved: saved.splice(0), trashed: trashed.splice(0) };
  }

  return { files, start };
}

test('each start restores the stage displays, and touches nothing that is in order', async () => {
  const { files, start } = stubLibrary(
    { id: 'own-stage', name: 'Ours', category: 'confidence', nodes: [] },
    { id: 'own-slide', name: 'Notices', category: 'slide', nodes: [] },
  );

  expect(await start()).toMatchObject({ saved: { length: 5 }, trashed: ['own-stage'] });
  expect(useUnifiedStore.getState().settings.confidenceMonitor).toMatchObject({
    presetMapping: { song: 'default-confidence-song' },
    defaultPresetId: 'default-confidence-verse',
  });

  expect(await start()).toEqual({ saved: [], trashed: [] });

  // Changes the stored preset in place. One node fewer is enough to have it saved again, and it
  // alone.
  files.get('default-confidence-song')?.nodes.pop();
  expect(await start()).toEqual({ saved: ['default-confidence-song'], trashed: [] });
});
