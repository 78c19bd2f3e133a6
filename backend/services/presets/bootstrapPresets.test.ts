/*
 * Runs bootstrapPresets on a preset library in a temporary folder, and checks the counts it
 * answers, the backup, the index rows and what is read on a second pass.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { presetLibraryIn } from '@backend/db/presetDb/testing/presetLibraryIn';
import { tempFolder } from '@backend/testing/tempFolder';
import { expect, it, vi } from 'vitest';
import { bootstrapPresets } from './bootstrapPresets';

const old = { name: 'Old', styles: [{ role: 'verse' }], ownNotes: 'keep me' };

it('backs up and migrates an old file, passes over a broken one, and then reads neither again', async () => {
  const library = presetLibraryIn(tempFolder(), { old, broken: 'not JSON' });

  // The broken file is dropped while scanning, before any migration, so it shows up under
  // sync.failed and not under errors.
  expect(await bootstrapPresets(library)).toMatchObject({
    migratedFromV1: 1,
    errors: 0,
    sync: { added: 1, failed: 1 },
  });
  expect(
    JSON.parse(readFileSync(join(library.userDataPath, 'presets_legacy', 'old_1.0.json'), 'utf8')),
  ).toEqual(old);
  expect(library.rows.search()).toMatchObject([{ id: 'old', name: 'Old', type: 'verse' }]);

  library.close();
  const read = vi.spyOn(library.files, 'read');
  await bootstrapPresets(library);
  expect(read).not.toHaveBeenCalledWith('old');
});

it('leaves the only copy alone when it cannot be backed up', async () => {
  const library = presetLibraryIn(tempFolder(), { old });
  // A plain file in the folder's place makes the backup write fail, and migratePreset then stops
  // before it rewrites the preset.
  writeFileSync(join(library.userDataPath, 'presets_legacy'), 'a file where the folder should be');

  expect(await bootstrapPresets(library)).toMatchObject({ migratedFromV1: 0, errors: 1 });
  expect(library.files.loadPresetFile('old')).toEqual(old);
});
