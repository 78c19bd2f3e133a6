/*
 * Runs the store service against a simulated computer and cloud, from fetching the catalogue to
 * installing, refreshing and repairing designs. Each test gets its own set from `storeComputer`,
 * shapes what the store holds or how it fails, and then runs one or more passes of `syncLibrary`.
 * Besides the results, many tests count requests, since a needless download would not show in the
 * result.
 */
import { readdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { storeMediaIdOf } from '@devcloud/store/designs/storeMedia';
import { storeObjectKey } from '@devcloud/store/StoreCatalog';
import { DAY_MS } from '@shared/utils/durations';
import { expect, onTestFinished, test, vi } from 'vitest';
import { storeComputer } from './testing/storeComputer';

const MANIFEST = 'GET /api/v1/store/manifest';
const CATALOG = 'GET /api/v1/store/presets';

test('the catalogue outlasts the store, and only a list counts as one', async () => {
  const { cloud, media, store, catalog } = await storeComputer();
  const fetched = await store.fetchCatalog();
  expect(fetched).toMatchObject({ isCurrent: true, entries: { length: catalog.list().length } });

  // JSON that is no list, an error status and a body that is no JSON. Each must leave the kept
  // entries in place and admit that they are not current.
  for (const instead of [
    { json: { message: 'maintenance' } },
    { status: 500 },
    { bytes: '<html>' },
  ] as const) {
    const lift = cloud.faults.add(CATALOG, { instead });
    expect(await store.fetchCatalog()).toEqual({ entries: fetched.entries, isCurrent: false });
    lift();
  }
  expect(await store.fetchCatalog()).toEqual(fetched);
  // The copy outlived the three bad answers together with its tag, so the store only had to
  // confirm it.
  expect(cloud.requests.at(-1)?.status).toBe(304);

  // "Not modified" is no answer for a copy that is torn.
  writeFileSync(join(media.userData, 'store-catalog.json'), '[{"id":');
  expect(await store.fetchCatalog()).toEqual(fetched);

  // An empty list is still a list, so it replaces the copy instead of falling back to it.
  cloud.faults.add(CATALOG, { instead: { json: [] }, times: 1 });
  expect(await store.fetchCatalog()).toEqual({ entries: [], isCurrent: true });
});

test('what a person collects arrives once, for each person', async () => {
  const { cloud, store, becomeUser, presets } = await storeComputer();
  const { collect } = cloud.services.store;
  collect('ruth', 'morning-linen');
  collect('ruth', 'long-gone');
  collect('sam', 'plain-word');

  // The design that can't be had counts as skipped, not as an error, and the pass succeeds.
  expect(await store.syncLibrary()).toMatchObject({ success: true, downloaded: 1, skipped: 1, errors: [] });
  expect(await store.syncLibrary()).toMatchObject({ downloaded: 0 });

  // Collected before the first person's last pass.
  becomeUser('operator');
  // `plain-word` was collected before the first person's passes. One progress mark shared by both
  // people would miss it.
  expect(await store.syncLibrary()).toMatchObject({ downloaded: 1 });
  expect([...presets.rows.getInstalledStorePresets().keys()].sort()).toEqual(['morning-linen', 'plain-word']);
});

test('a failed install is asked for again', async () => {
  const { cloud, store } = await storeComputer();
  cloud.services.store.collect('ruth', 'harvest-evening');
  // Only the first storage request fails. `FailedInstalls` does not note a `download` failure, so
  // the next pass may try at once.
  cloud.faults.add('GET /storage/{key+}', { instead: { status: 503 }, times: 1 });

  expect(await store.syncLibrary()).toMatchObject({ downloaded: 0, errors: ['harvest-evening: download'] });
  expect(await store.syncLibrary()).toMatchObject({ downloaded: 1, errors: [] });
});

test('a version that cannot be installed is left alone for a day, unless the operator asks for it', async () => {
  const { cloud, store, catalog, countRequests } = await storeComputer();
  const [video] = [...(catalog.find('drifting-light')?.packages.values() ?? [])];
  // Other bytes under the package's own key no longer match its hash, which gives `integrity`, a
  // failure that is remembered.
  cloud.services.storage.keep(storeObjectKey(video?.sha256 ?? ''), [Buffer.from('another file')]);
  cloud.services.store.collect('ruth', 'drifting-light');

  for (let pass = 0; pass < 3; pass++)
    expect((await store.syncLibrary()).errors).toEqual(['drifting-light: integrity']);
  // All three passes report the error, but only the first one downloads.
  expect(countRequests('/download')).toBe(1);
  // A direct install does not heed the remembered failure, which brings the count to 2.
  expect(await store.install('drifting-light')).toEqual({ ok: false, failure: 'integrity' });
  expect(countRequests('/download')).toBe(2);

  // The failure is remembered for one version only, so the revised design is tried at once. The
  // second pass adds no request: 2 + 1 = 3.
  catalog.revise('drifting-light', (preset) => ({ ...preset, canvasBackground: '#123456' }));
  await store.syncLibrary();
  await store.syncLibrary();
  expect(countRequests('/download')).toBe(3);

  // A failure counts as recent only while it is less than `DAY_MS` old, so exactly one day is
  // enough.
  vi.setSystemTime(Date.now() + DAY_MS);
  // Registered as a hook so that the clock is put back even if an expectation below fails.
  onTestFinished(() => void vi.useRealTimers());
  await store.syncLibrary();
  expect(countRequests('/download')).toBeGreaterThan(3);
});

test('a show holds back what neither its service nor the operator asks for, until it is over', async () => {
  const { cloud, store, show, countRequests } = await storeComputer();
  cloud.services.store.collect('ruth', 'morning-linen');
  cloud.services.store.collect('ruth', 'harvest-evening');

  show.isUnderWay = true;
  // Holding back is reported as `stopped`, and not as an error.
  expect(await store.syncLibrary()).toMatchObject({ downloaded: 0, stopped: true, errors: [] });
  expect(await store.install('plain-black')).toMatchObject({ ok: true });
  const named = ['plain-black', 'plain-word', 'our-own'];
  // `plain-black` is installed already, so of the three names only `plain-word` is downloaded,
  // although nobody collected it. The two collected designs go on waiting.
  expect(await store.syncLibrary(named)).toMatchObject({ downloaded: 1, stopped: true, errors: [] });
  expect([...store.getInstalled().keys()].sort()).toEqual(['plain-black', 'plain-word']);
  expect(countRequests('/download')).toBe(2);

  show.isUnderWay = false;
  expect(await store.syncLibrary()).toMatchObject({ downloaded: 2 });
});

test('a design that is deleted while its new version arrives stays deleted', async () => {
  const { cloud, store, catalog, presets, countRequests } = await storeComputer();
  await store.install('morning-linen');
  catalog.revise('morning-linen', (preset) => ({ ...preset, canvasBackground: '#123456' }));

  const deleted = Promise.withResolvers<void>();
  // Holds the storage reply back until the promise is resolved, which keeps the pass in
  // mid-download.
  cloud.faults.add('GET /storage/{key+}', { until: deleted.promise });
  const asked = countRequests('/storage/');
  const pass = store.syncLibrary();
  // One more storage request proves that the download has begun. Without this wait, the deletion
  // could come before it and the test would miss the overlap.
  await vi.waitFor(() => expect(countRequests('/storage/')).toBe(asked + 1));
  presets.rows.softDelete(['morning-linen']);
  deleted.resolve();

  expect(await pass).toMatchObject({ success: true, refreshed: 0 });
  expect(store.getInstalled().size).toBe(0);
});

test('installed designs follow the store, and mend themselves', async () => {
  const { cloud, store, catalog, presets, media, countRequests } = await storeComputer();
  const statusOf = (id: string) => presets.rows.getInstalledStorePresets().get(id)?.status;
  // Each of the three meets a different fate below: one is revised, one loses its media and one is
  // withdrawn.
  for (const id of ['morning-linen', 'harvest-evening', 'plain-black']) await store.install(id);

  const asked = countRequests('/download');
  expect(await store.syncLibrary()).toMatchObject({ refreshed: 0, repaired: 0, flagged: 0 });
  expect(countRequests('/download')).toBe(asked);

  // Kept from before the withdrawal, so that the same design can be published again at the end.
  const plainBlack = catalog.find('plain-black');
  catalog.revise('morning-linen', (preset) => ({ ...preset, canvasBackground: '#123456' }));
  catalog.withdraw('plain-black');
  rmSync(join(media.root, storeMediaIdOf('harvest')), { recursive: true });

  // A manifest that can't be used says nothing of what the store has, so no design may be flagged
  // as gone. The `repaired: 1` further down shows that mending waited too.
  for (const instead of [{ status: 500 }, { json: {} }] as const) {
    const lift = cloud.faults.add(MANIFEST, { instead });
    expect(await store.syncLibrary()).toMatchObject({ success: true, refreshed: 0, flagged: 0 });
    expect(await store.findUpdates()).toEqual([]);
    lift();
  }
  // Only the revised design is an update; the withdrawn one is not listed.
  expect(await store.findUpdates()).toMatchObject([{ storeId: 'morning-linen', latestVersion: 2 }]);

  expect(await store.syncLibrary()).toMatchObject({ refreshed: 1, repaired: 1, flagged: 1 });
  expect(presets.files.loadPresetFile('morning-linen')?.canvasBackground).toBe('#123456');
  expect(readdirSync(join(media.root, storeMediaIdOf('harvest')))).toContain('original.jpg');
  // A withdrawn design is marked, but its preset file stays loadable.
  expect([statusOf('plain-black'), presets.files.loadPresetFile('plain-black')?.name]).toEqual([
    'gone',
    'Plain Black',
  ]);

  if (plainBlack) catalog.publish(plainBlack);
  await store.syncLibrary();
  // Once the store has the design again, the next pass clears the mark.
  expect(statusOf('plain-black')).toBeNull();
});
