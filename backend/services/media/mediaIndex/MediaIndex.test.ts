/*
 * Checks the media index on real SQLite tables: upgrading an old table, what an upsert may
 * overwrite, the rollback of a failed reconcile, and the filling in of missing digests by the
 * hasher that works through its rows.
 */
import { createHash } from 'node:crypto';
import { writeFiles } from '@backend/testing/writeFiles';
import { placeholderVideoInfo } from '@shared/media/manifest';
import Database from 'better-sqlite3';
import { expect, it } from 'vitest';
import { testLibrary } from '../testing/testLibrary';
import type { MediaIndexEntry } from './indexRecords';
import { MediaIndex } from './MediaIndex';
import { MediaSha256Hasher } from './MediaSha256Hasher';

/**
 * Optional facts such as `origin` and `alpha` are left out, so a test can see what happens to a
 * stored value that an entry omits.
 */
function entry(id: string, fields: Partial<MediaIndexEntry> = {}): MediaIndexEntry {
  const relPath = `media-library/${id}/original.mp4`;
  return {
    id,
    type: 'video',
    name: id,
    ext: 'mp4',
    relPath,
    thumbRelPath: null,
    bytes: 6,
    addedAt: 1,
    rotation: null,
    aspectBehavior: null,
    broken: false,
    ...fields,
  };
}

it('upgrades a table from before the later columns, and keeps its rows', () => {
  const db = new Database(':memory:');
  // This older table has no `broken` or `origin` column, and its row uses the type 'image', which
  // should be read back as 'photo'.
  db.exec(`
    CREATE TABLE media (id TEXT PRIMARY KEY, sha256, type, name, ext, rel_path, thumb_rel_path, bytes, added_at, updated_at, rotation, aspect_behavior);
    INSERT INTO media (id, type, name) VALUES ('old', 'image', 'Old')`);
  // The first opening upgrades the table; the second must cope with one already upgraded.
  new MediaIndex(db).upsert(entry('new'));
  const index = new MediaIndex(db);

  expect(index.get('old')).toMatchObject({
    type: 'photo',
    broken: false,
    origin: 'user',
    alpha: null,
    derivedFrom: null,
  });
  // The old row has no stored origin and still counts as the user's.
  expect(index.countUserItems()).toBe(2);
});

it('never lets an upsert move the date, the digest or a fact that it omits', () => {
  const { index } = testLibrary();
  const known = {
    origin: 'store',
    normalizeState: 'done',
    proxyRelPath: 'proxy',
    derivedFrom: { mediaId: 'm', recipe: 'a' },
  } as const;
  index.upsert(entry('a', { ...known, rotation: 90, alpha: true }));
  index.setSha256('a', 'digest');

  // Leaving a fact out keeps it, but `rotation` is given as null by the helper and so does
  // overwrite the 90.
  index.upsert(entry('a', { addedAt: 2, alpha: false }));
  expect(index.get('a')).toMatchObject({
    ...known,
    addedAt: 1,
    sha256: 'digest',
    rotation: null,
    alpha: false,
  });

  index.setThumb('a', 'thumb');
  index.replaceMaster('a', {
    relPath: 'new',
    ext: 'webm',
    bytes: 9,
    video: placeholderVideoInfo('done'),
    normalizeState: 'done',
  });
  // The digest and the proxy belonged to the old master and are cleared, while the thumbnail
  // stays.
  expect(index.get('a')).toMatchObject({
    relPath: 'new',
    sha256: null,
    proxyRelPath: null,
    thumbRelPath: 'thumb',
  });
});

it('leaves the table as it was when a reconcile fails half-way', () => {
  const { index } = testLibrary();
  index.upsert(entry('a'));

  // By the time `c` fails, `a` has been removed and `b` added, so only a rollback can bring back
  // the single row `a`.
  expect(() => index.reconcile([entry('b'), entry('c', { bytes: Number.NaN })])).toThrow();
  expect(index.getIds()).toEqual(new Set(['a']));
});

it('fills in digests past rows that cannot be hashed, dropping only those whose folder is gone', async () => {
  const { index, userData, root, putItem } = testLibrary();
  putItem('fine', 'original.mp4');
  // This folder exists but has no master file, unlike `gone`, which has no folder at all.
  writeFiles(root, { 'broken/item.json': '{}' });
  // The later date puts `fine` last in the oldest-first order, so the hasher has to get past the
  // three others to reach it.
  index.reconcile([
    entry('outside', { relPath: '../../etc/hostname' }),
    entry('gone'),
    entry('broken'),
    entry('fine', { addedAt: 2 }),
  ]);

  const hasher = new MediaSha256Hasher(index, userData);
  while (await hasher.hashNext());

  expect(Object.fromEntries(index.getAll().map(({ id, sha256 }) => [id, sha256]))).toEqual({
    outside: null,
    broken: null,
    fine: createHash('sha256').update('master').digest('hex'),
  });
});
