/*
 * Tests PresetService on a preset library in a temporary folder, so that files, index rows and
 * thumbnails can be compared after each operation. Several cases reach past the service into
 * `library.files` or `library.rows` to prepare a state or force a failure the service has to cope
 * with.
 */
import { globSync } from 'node:fs';
import { presetLibraryIn } from '@backend/db/presetDb/testing/presetLibraryIn';
import { tempFolder } from '@backend/testing/tempFolder';
import Database from 'better-sqlite3';
import sharp from 'sharp';
import { expect, it, vi } from 'vitest';
import { PresetService } from './PresetService';

async function openService() {
  const folder = tempFolder();
  const library = presetLibraryIn(folder);
  await library.initialize();
  return { folder, library, service: new PresetService(library) };
}

it('keeps file and row of the same save when saves overlap', async () => {
  const { service } = await openService();
  // The large description makes the first write slow. Without turns, the second save could
  // overtake it and leave the file of one beside the row of the other.
  const slow = { name: 'First', description: 'x'.repeat(2_000_000) };

  await Promise.all(
    [slow, { id: 'other', name: 'Second' }].map((preset) => service.save({ preset, existingId: 'a' })),
  );
  expect(service.load('a')).toMatchObject({ id: 'a', name: 'Second' });
  // The single use comes from the `load` just above; saving does not count as one.
  expect(service.list()).toMatchObject([{ id: 'a', name: 'Second', useCount: 1, thumbnailUpdatedAt: null }]);
});

it("gives a copy no part in its original's id on other computers", async () => {
  const { library, service } = await openService();
  const original = { id: 'here', sharedId: 'elsewhere' };
  // Written directly to file and row, because a first save through the service would drop the
  // `sharedId`, as it does for the copy below.
  await library.files.writePresetFile('here', original);
  library.rows.upsertMetadata('here', original);

  // 'here' has a stored version and keeps its `sharedId`; 'copy' has none, so the same field is
  // removed from it.
  for (const id of ['here', 'copy']) await service.save({ preset: { ...original, id } });
  expect(['here', 'copy'].map((id) => service.load(id)?.sharedId)).toEqual(['elsewhere', undefined]);
  expect(service.list()).toContainEqual(expect.objectContaining(original));
});

it('loads a preset whose use cannot be written down', async () => {
  const { folder, service } = await openService();
  const { id } = await service.save({ preset: { name: 'Sunday' } });

  // The trigger makes updates of existing rows fail, which hits the use counter while reading the
  // file still works.
  new Database(globSync(`${folder}/**/kesrin.db`)[0])
    .exec("CREATE TRIGGER refuse BEFORE UPDATE ON presets BEGIN SELECT RAISE(FAIL, 'disk is full'); END")
    .close();
  expect(service.load(id)?.name).toBe('Sunday');
});

it('refuses to change a store preset, but deletes it', async () => {
  const { library, service } = await openService();
  const { id } = await service.save({ preset: { name: 'Bought' } });
  // The store id is set on the row alone, which is where the service looks when it decides whether
  // a preset may be changed.
  library.rows.upsertMetadata(id, { name: 'Bought' }, { storeId: 'store-1' });

  await expect(service.save({ preset: { id, name: 'Mine' } })).rejects.toThrow('read-only');
  expect(service.load(id)?.name).toBe('Bought');

  await service.delete(id);
  expect(service.load(id)).toBeNull();
});

it("takes back a new preset's file when its row fails, but never an existing one's", async () => {
  const { library, service } = await openService();
  await service.save({ preset: { id: 'existing', name: 'Before' } });
  // Installed after the first save, so 'existing' has both a file and a row, while 'new' has
  // neither when the row write fails.
  vi.spyOn(library.rows, 'upsertMetadata').mockImplementation(() => {
    throw new Error('disk full');
  });

  for (const id of ['existing', 'new'])
    await expect(service.save({ preset: { id, name: 'After' } })).rejects.toThrow('disk full');
  expect(await library.files.listIds()).toEqual(['existing']);
  // The rejected save still leaves the edit in the file: only a file without an earlier row is
  // taken back.
  expect(library.files.loadPresetFile('existing')?.name).toBe('After');
});

it('makes a picture from the stage, and saves without one that is no picture', async () => {
  const { service } = await openService();
  const png = await sharp({ create: { width: 16, height: 9, channels: 3, background: 'teal' } })
    .png()
    .toBuffer();

  await service.save({
    preset: { id: 'good' },
    stageDataUrl: `data:image/png;base64,${png.toString('base64')}`,
  });
  await service.save({ preset: { id: 'bad' }, stageDataUrl: 'data:image/png;base64,AAAA' });
  expect(service.list().filter((entry) => entry.thumbnailUpdatedAt)).toMatchObject([{ id: 'good' }]);
  // Without a picture one is needed, but this preset has no nodes to draw it from.
  expect(service.checkThumbnail('bad')).toEqual({ needsRegen: true, canRegenerate: false });
});
