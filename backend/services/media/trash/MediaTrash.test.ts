/*
 * Drives MediaTrash over real folders and checks both its answers and what is left on disk. Each
 * test builds its own library through setUp, which can also place an item straight into Recently
 * Deleted with a chosen time of deletion, so that retention is tested without waiting. The tests
 * go from single moves, through missing folders and occupied targets, to the purges.
 */
import { existsSync, readdirSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { writeFiles } from '@backend/testing/writeFiles';
import { RETENTION_MS } from '@shared/config/recentlyDeletedRetention';
import { describe, expect, it } from 'vitest';
import { testLibrary } from '../testing/testLibrary';
import { MediaTrash } from './MediaTrash';

const NOW = Date.now();

function setUp() {
  const library = testLibrary();
  const trash = new MediaTrash(library.root);
  trash.ensureDirs();

  const putDeleted = (id: string, deletedAt: number, origin?: 'store') => {
    // An undefined origin is dropped by JSON.stringify, so the manifest then has none. With
    // 'store' the item is one that listDeleted hides.
    library.putItem(`.recently-deleted/${id}`, 'original.jpg', { origin });
    writeFiles(library.root, { [`.recently-deleted/${id}/deleted.json`]: JSON.stringify({ deletedAt }) });
  };

  return {
    ...library,
    trash,
    putDeleted,
    // Read from the disk, so that hidden items and leftovers show up as well.
    deletedIds: () => readdirSync(join(library.root, '.recently-deleted')),
  };
}

it('takes an item through every state and back, whole, and lets each step be repeated', async () => {
  const { root, trash, putItem } = setUp();
  putItem('a');

  // The second call of each step finds no source, but the item is already at the target, and that
  // counts as done.
  for (const step of ['stage', 'unstage', 'stage', 'graduate'] as const) {
    expect([await trash[step](['a']), await trash[step](['a'])]).toEqual(
      Array(2).fill({ ok: ['a'], failed: [] }),
    );
  }
  expect(await trash.listDeleted()).toMatchObject([
    {
      kind: 'media',
      id: 'a',
      mediaType: 'photo',
      sizeBytes: await trash.usageBytes(),
      thumbRelPath: 'media-library/.recently-deleted/a/thumb4.webp',
    },
  ]);

  await trash.restore(['a']);
  // The deleted.json that graduate wrote is gone again after the restore.
  expect(readdirSync(join(root, 'a'))).toEqual(['item.json', 'original.jpg', 'thumb4.webp']);
});

it('judges every id of a long batch, and follows no link out of the library', async () => {
  const { root, userData, trash, putItem } = setUp();
  const ids = Array.from({ length: 250 }, (_, position) => `item${position}`);
  for (const id of ids) putItem(id);
  writeFiles(userData, { 'outside/original.jpg': '' });
  symlinkSync(join(userData, 'outside'), join(root, 'link'), 'junction');

  // '../outside' fails the check of the id before any path is built from it. 'link' passes that
  // check but is not accepted as an item folder.
  expect(await trash.stage([...ids, '../outside', 'link'])).toEqual({
    ok: ids,
    failed: [
      { id: '../outside', error: 'Invalid media id' },
      { id: 'link', error: 'Item not found' },
    ],
  });
  expect(trash.restoreAllStagedSync()).toBe(250);
});

it('lets go of an item whose folder was removed by hand, unless the whole library is gone', async () => {
  const { root, trash } = setUp();

  // No folder was ever made for 'a', so each step only notes that it is gone. Restore makes no
  // such allowance, since there must be something to bring back.
  for (const step of ['stage', 'unstage', 'stage', 'graduate'] as const)
    expect(await trash[step](['a'])).toEqual({ ok: ['a'], failed: [] });
  expect((await trash.restore(['a'])).ok).toEqual([]);

  // With the root itself missing, an absent folder no longer proves that the item was removed.
  rmSync(root, { recursive: true });
  expect((await trash.stage(['a'])).ok).toEqual([]);
});

it('gives up the source only to a target that holds a master', async () => {
  const { root, trash, putItem, putDeleted, deletedIds } = setUp();
  putDeleted('twin', NOW);
  putItem('twin', 'original.png');
  putDeleted('shell', NOW);
  writeFiles(root, { 'shell/item.json': '{}' });

  // 'twin' already has a master in the library, so the deleted one is dropped. 'shell' has only a
  // manifest there, so it is removed and the deleted item takes its place.
  expect((await trash.restore(['twin', 'shell'])).ok).toEqual(['twin', 'shell']);

  expect(['twin/original.png', 'shell/original.jpg'].map((path) => existsSync(join(root, path)))).toEqual([
    true,
    true,
  ]);
  expect(deletedIds()).toEqual([]);
});

describe('the retention purge', () => {
  it('never takes a fresh delete for an old one', async () => {
    const { root, trash, putItem, putDeleted, deletedIds } = setUp();
    putItem('stray');
    writeFiles(root, { 'stray/deleted.json': '{"deletedAt":1}' });
    putItem('again');
    putDeleted('again', 1);

    // 'stray' brings along an old marker, which graduate overwrites before the move. 'again' meets
    // an older self in Recently Deleted, whose marker is renewed before the staged folder is
    // removed. Otherwise the purge would take both.
    await trash.stage(['stray', 'again']);
    await trash.graduate(['stray', 'again']);
    await trash.purgeExpired();

    expect(deletedIds()).toEqual(['again', 'stray']);
  });

  it('removes everything past the window, hidden items too', async () => {
    const { trash, putDeleted, deletedIds } = setUp();
    // One millisecond past the window is expired, while 'edge', exactly at the window, is not.
    for (let position = 0; position < 250; position++)
      putDeleted(`old${position}`, NOW - RETENTION_MS - 1, 'store');
    putDeleted('edge', NOW - RETENTION_MS);

    expect(await trash.listDeleted()).toHaveLength(1);
    expect((await trash.purgeExpired(NOW)).purged).toBe(250);
    expect(deletedIds()).toEqual(['edge']);
  });

  it('removes the oldest items only above the cap, for which the newest does not count', async () => {
    const { trash, putDeleted, deletedIds } = setUp();
    // The position in the list serves as the age in milliseconds: 0, 1 and 2.
    for (const [age, id] of ['newest', 'second', 'oldest'].entries()) putDeleted(id, NOW - age);
    // The three ids are equally long, so the manifests and with them the folders have the same
    // size, and a third of the total is exact.
    const itemBytes = (await trash.usageBytes()) / 3;

    // 'second' and 'oldest' together make 2 × itemBytes, which is not above the cap. With a cap
    // one byte lower, 'oldest' is the one that exceeds it.
    expect(await trash.purgeExpired(NOW, 2 * itemBytes)).toEqual({ purged: 0, freedBytes: 0 });
    expect(await trash.purgeExpired(NOW, 2 * itemBytes - 1)).toEqual({ purged: 1, freedBytes: itemBytes });
    // Later than 'newest', but hidden, so it does not earn the exemption. With a cap of 0 it goes,
    // along with 'second'.
    putDeleted('hidden', NOW + 1, 'store');
    await trash.purgeExpired(NOW, 0);
    expect(deletedIds()).toEqual(['newest']);
  });
});

it('empties hidden items and leftovers, and never a live item', async () => {
  const { root, trash, putItem, putDeleted, deletedIds } = setUp();
  putItem('live');
  putDeleted('hidden', NOW, 'store');
  // A folder with neither master nor manifest, which emptyAll must still remove.
  writeFiles(root, { '.recently-deleted/leftover/thumb4.webp': '' });

  // Purge looks in Recently Deleted only, so the id of a live item finds nothing to remove.
  await trash.purge(['live']);
  await trash.emptyAll();

  expect([deletedIds(), existsSync(join(root, 'live'))]).toEqual([[], true]);
});
