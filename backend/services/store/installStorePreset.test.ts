/*
 * Runs whole installs through the store service against a simulated cloud and looks at what is
 * left in the preset files, the rows and the media library. Each test builds its own computer with
 * `storeComputer`, changes the catalog, the cloud or the local files, and then installs. Together
 * they hold the install to its main promise: a design arrives complete, or what was there before
 * stays.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { setTokenProvider } from '@backend/services/cloud/tokenSource';
import { readManifest } from '@backend/services/media/item/mediaPackage';
import { writeFiles } from '@backend/testing/writeFiles';
import { storeMediaIdOf } from '@devcloud/store/designs/storeMedia';
import { storeObjectKey } from '@devcloud/store/StoreCatalog';
import { presetLibraryMediaIds } from '@shared/store/presetMediaRefs';
import { expect, test, vi } from 'vitest';
import { storeComputer } from './testing/storeComputer';

type Computer = Awaited<ReturnType<typeof storeComputer>>;

const DOWNLOAD = 'POST /api/v1/store/presets/{id}/download';

// The two installs start in the same tick, so the second has to join the first: both get the same
// answer, yet the store is asked for the download once.
test('a design arrives whole with its video, and two clicks fetch it once', async () => {
  const { store, presets, media, countRequests, listMedia } = await storeComputer();
  const video = storeMediaIdOf('drifting-light');
  // An older picture with another extension. It has to be gone afterwards, or it could be found
  // before the new png.
  writeFiles(presets.files.thumbnailsDir, { 'drifting-light.jpg': 'of the version before' });

  const installs = await Promise.all([store.install('drifting-light'), store.install('drifting-light')]);

  expect(installs).toEqual(Array(2).fill({ ok: true, localPresetId: 'drifting-light' }));
  expect([countRequests('/download'), countRequests('/storage/')]).toEqual([1, 2]);
  expect(presetLibraryMediaIds(presets.files.loadPresetFile('drifting-light'))).toEqual([video]);
  expect(await readManifest(join(media.root, video))).toMatchObject({
    origin: 'store',
    video: { normalize: { state: 'done' } },
  });
  expect(presets.rows.getMetadata('drifting-light')).toMatchObject({
    storeId: 'drifting-light',
    type: 'song',
  });
  expect(readdirSync(presets.files.thumbnailsDir)).toEqual(['drifting-light.png']);

  // Another design over the same video needs no second copy.
  expect(await store.install('embers')).toMatchObject({ ok: true });
  // One request more than the two before: the shared video is already in the library, so its
  // package is not fetched again.
  expect(countRequests('/storage/')).toBe(3);
  // Paths without a slash are the top level of the library, so this also shows that no staging
  // folder stays behind.
  expect(listMedia().filter((path) => !path.includes('/'))).toEqual([video]);
});

// Each row names the failure to expect and the way to cause it. Three different causes end in
// "integrity", which is why the title also carries the row's index.
test.each<[string, (computer: Computer) => unknown]>([
  [
    'integrity',
    ({ cloud, catalog }) => {
      // Only one of the packages is spoiled. An install that imported each package as it came
      // could leave the other in the library, whereas all of them must be verified before the
      // first import.
      const [, second] = [...(catalog.find('four-seasons')?.packages.values() ?? [])];
      // The key stays and the bytes change, so the download succeeds but its hash no longer
      // matches.
      cloud.services.storage.keep(storeObjectKey(second?.sha256 ?? ''), [Buffer.from('another file')]);
    },
  ],
  [
    'integrity',
    ({ catalog }) => catalog.revise('four-seasons', () => ({ id: 'x', name: 'No preset', nodes: [] })),
  ],
  [
    'integrity',
    ({ cloud, catalog }) =>
      cloud.services.storage.keep(storeObjectKey(catalog.find('four-seasons')?.sha256 ?? ''), [
        Buffer.from('{}'),
      ]),
  ],
  [
    'uncovered_media',
    ({ catalog }) =>
      catalog.revise('four-seasons', (preset) => ({
        ...preset,
        nodes: preset.nodes.map((node) => ({ ...node, src: 'https://tracker.example/media/abc/x.jpg' })),
      })),
  ],
  ['download', ({ cloud }) => cloud.faults.add('GET /storage/{key+}', { instead: { status: 503 } })],
  ['not_found', ({ catalog }) => catalog.withdraw('four-seasons')],
  ['signed_out', () => setTokenProvider(async () => null)],
  ['forbidden', ({ cloud }) => cloud.faults.add(DOWNLOAD, { instead: { status: 403 } })],
  ['server', ({ cloud }) => cloud.faults.add(DOWNLOAD, { instead: { json: { id: 'another' } } })],
  ['network', ({ cloud }) => cloud.goAway()],
])('an install that ends with "%s" leaves nothing (%#)', async (failure, spoil) => {
  const computer = await storeComputer();
  spoil(computer);

  expect(await computer.store.install('four-seasons')).toEqual({ ok: false, failure });
  // Both checks are needed: media is imported before the design is committed, so an empty preset
  // list alone would not show that the library is untouched.
  expect(computer.listMedia()).toEqual([]);
  expect(await computer.presets.files.listIds()).toEqual([]);
});

test("a design is of the store's kind, and as old as its first install", async () => {
  const { store, presets, catalog } = await storeComputer();
  // The preset itself claims another category and an old creation date. Neither may survive: the
  // category comes from the record's content type and the date from the first install.
  catalog.revise('morning-linen', (preset) => ({ ...preset, category: 'slide', createdAt: '2020-01-01' }));
  await store.install('morning-linen');
  const first = presets.rows.getMetadata('morning-linen');
  expect(first?.type).toBe(catalog.find('morning-linen')?.entry.contentType);
  expect(first?.createdAt).toBeGreaterThan(Date.parse('2026-01-01'));

  await store.install('morning-linen');
  expect(presets.rows.getMetadata('morning-linen')?.createdAt).toBe(first?.createdAt);
  // The row holds the time as a number and the file as text, so the text is parsed before the two
  // are compared.
  expect(Date.parse(String(presets.files.loadPresetFile('morning-linen')?.createdAt))).toBe(first?.createdAt);
});

test('a design whose row cannot be written is as it was before', async () => {
  const { store, presets, catalog } = await storeComputer();
  await store.install('morning-linen');
  const before = presets.files.loadPresetFile('morning-linen');
  // Without a change to the design, a file that was not put back would look the same as one that
  // was.
  catalog.revise('morning-linen', (preset) => ({ ...preset, canvasBackground: '#123456' }));

  vi.spyOn(presets.rows, 'upsertMetadata').mockImplementation(() => {
    throw new Error('disk full');
  });
  // The two ids take the two ways of undoing: `morning-linen` had a file, which is written back,
  // and `plain-black` had none, so its new file is deleted.
  for (const id of ['morning-linen', 'plain-black'])
    expect(await store.install(id)).toEqual({ ok: false, failure: 'write' });

  // `modifiedAt` is left open because putting the file back is a write of its own.
  expect(presets.files.loadPresetFile('morning-linen')).toMatchObject({
    ...before,
    modifiedAt: expect.anything(),
  });
  expect(await presets.files.listIds()).toEqual(['morning-linen']);
});

test("a design never takes the place of one of the church's own", async () => {
  const { store, presets } = await storeComputer();
  // This file carries no `storeOrigin`, so the commit takes it for the church's own and declines,
  // which the install reports as "write".
  await presets.files.writePresetFile('plain-black', { name: 'Ours' });

  expect(await store.install('plain-black')).toEqual({ ok: false, failure: 'write' });
  expect(presets.files.loadPresetFile('plain-black')).toMatchObject({ name: 'Ours' });
});

test('an index that was lost still knows what came from the store', async () => {
  const { store, presets } = await storeComputer();
  await store.install('plain-black');
  // Only the row goes. The file keeps its `storeOrigin`, from which the sync can rebuild the link
  // to the store.
  presets.rows.remove(['plain-black']);

  await presets.syncFromFileSystemOnce();
  // The version comes back from the file, but the content hash was kept in the row alone, so it is
  // null after the rebuild.
  expect(presets.rows.getInstalledStorePresets().get('plain-black')).toMatchObject({
    contentHash: null,
    version: 1,
  });
});
