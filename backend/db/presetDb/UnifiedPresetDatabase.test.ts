/*
 * Exercises the preset library end to end, over real files and a real SQLite index in a temporary
 * folder. Tests open a library with `openLibrary`, change its files or its rows, and call `launch`
 * again where a restart matters. A launch purges the expired trash first and syncs the folder
 * second, and several tests depend on that order. The results are read back through the library's
 * own parts and, for deletes, from the disk.
 */
import { existsSync, mkdirSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { withCopy } from '../sqliteSafety/connection';
import { TRASH_RETENTION_MS } from './PresetRows';
import { presetLibraryIn } from './testing/presetLibraryIn';
import type { UnifiedPresetDatabase } from './UnifiedPresetDatabase';

/**
 * Closing first drops both the open index and the remembered sync pass; without it `initialize`
 * would return at once and the earlier pass could be handed back. On a library that was never
 * opened the close does nothing.
 */
async function launch(library: UnifiedPresetDatabase) {
  library.close();
  await library.initialize();
  return library.syncFromFileSystemOnce();
}

/**
 * The first launch has already indexed the given files, so a test starts with one row for each
 * valid document.
 */
async function openLibrary(files?: Record<string, unknown>) {
  const library = presetLibraryIn(tempFolder(), files);
  await launch(library);
  return library;
}

/**
 * Sorted, because a search orders by modification time and files written together have no
 * dependable order.
 */
const idsOf = (presets: { id: string }[]) => presets.map(({ id }) => id).sort();

describe('the preset index', () => {
  it('follows the folder from launch to launch', async () => {
    const library = await openLibrary({ edited: { name: 'Old' }, lost: {}, same: {} });
    // The sync re-reads a live preset only when its file time is greater than the time in the row,
    // so a rewrite within the same millisecond could pass unseen.
    const later = new Date(Date.now() + 60_000);
    // This second library is never opened and only writes files. The text '{' is not valid JSON,
    // and the dot makes 'bad.id' an invalid id, which gives the two failures.
    presetLibraryIn(library.userDataPath, { edited: { name: 'New' }, added: {}, broken: '{', 'bad.id': {} });
    utimesSync(library.files.presetFilePath('edited'), later, later);
    rmSync(library.files.presetFilePath('lost'));

    expect(await launch(library)).toEqual({ added: 1, updated: 1, removed: 1, failed: 2 });
    expect(library.rows.getMetadata('edited')?.name).toBe('New');
    expect(idsOf(library.rows.search({ isDeleted: true }))).toEqual(['lost']);
    // Four rows remain, counting the trashed 'lost', but only three documents can be read.
    expect(library.getEveryPresetDocument().complete).toBe(false);
  });

  it('leaves a trashed preset in the trash, and purges it with its pictures after thirty days', async () => {
    const library = await openLibrary({ abc: {}, abcd: {} });
    // 'abcd.png' begins with the purged id, so matching pictures by a bare prefix would delete it
    // too.
    for (const name of ['abc.png', 'abc.bg.png', 'abcd.png'])
      writeFileSync(join(library.files.thumbnailsDir, name), '');
    library.rows.softDelete(['abc']);

    // As a copy of the data folder has them.
    const later = new Date(Date.now() + 60_000);
    // For a live preset this newer time would mean a changed file. A trashed one is revived only
    // if its row was marked as having lost its file.
    utimesSync(library.files.presetFilePath('abc'), later, later);
    await launch(library);
    expect(library.rows.getMetadata('abc')?.isDeleted).toBe(true);

    // One second past the retention, so that the purge in `initialize` finds the row expired.
    vi.setSystemTime(Date.now() + TRASH_RETENTION_MS + 1000);
    onTestFinished(() => void vi.useRealTimers());
    await launch(library);
    expect(await library.files.listIds()).toEqual(['abcd']);
    expect(readdirSync(library.files.thumbnailsDir)).toEqual(['abcd.png']);
  });

  it('does not purge a lost preset whose file was put back after the thirty days', async () => {
    const library = await openLibrary({ lost: {} });
    rmSync(library.files.presetFilePath('lost'));
    // With the clock set back, the sync trashes the row at a time that is already past the
    // retention once the real clock returns.
    vi.setSystemTime(Date.now() - TRASH_RETENTION_MS - 1000);
    await launch(library).finally(vi.useRealTimers);

    presetLibraryIn(library.userDataPath, { lost: { name: 'Found' } });
    // The purge comes before the sync, so it must notice the returned file itself; otherwise it
    // would delete the file before the sync could revive the row.
    await launch(library);

    expect(library.rows.search()).toMatchObject([{ name: 'Found' }]);
  });

  it('does not report a delete that left the file behind', async () => {
    const library = await openLibrary({ stuck: {}, other: {} });
    rmSync(library.files.presetFilePath('stuck'));
    // A folder in the file's place makes the removal fail.
    mkdirSync(library.files.presetFilePath('stuck'));

    await expect(library.permanentDelete('stuck')).rejects.toThrow();
    // Unlike the single delete, this one does not reject: 'other' goes, 'stuck' is counted as an
    // error and keeps its row.
    expect(await library.permanentDeleteMany(['stuck', 'other'])).toMatchObject({
      successCount: 1,
      errorCount: 1,
    });
    expect(idsOf(library.rows.search())).toEqual(['stuck']);
  });

  it.each(['../x', 'a.b', 'a/b', '', 'a'.repeat(129)])('refuses the id "%s"', async (id) => {
    const library = await openLibrary();
    // This is where '../x' would lead from the presets folder if the id were joined to the path
    // unchecked.
    const outside = join(library.userDataPath, 'x.json');
    writeFileSync(outside, '{}');

    await expect(library.files.writePresetFile(id, {})).rejects.toThrow('Invalid preset id');
    await expect(library.permanentDelete(id)).rejects.toThrow('Invalid preset id');
    expect(library.files.loadPresetFile(id)).toBeNull();
    expect(existsSync(outside)).toBe(true);
  });

  // Only the last word may be a beginning: 'amazing gra ' finds Amazing Grace, while 'amaz gra'
  // finds nothing because 'amaz' must be a whole word. Blank text sets no condition, so all three
  // come back.
  it.each([
    ['grace', ['amazing', 'graceful']],
    ['amazing gra ', ['amazing']],
    ['amaz gra', []],
    ["God's", ['gods']],
    ['"love OR name:', []],
    ['*', []],
    ['  ', ['amazing', 'gods', 'graceful']],
  ])('searches for %j as plain words', async (searchQuery, expected) => {
    const library = await openLibrary({
      amazing: { name: 'Amazing Grace' },
      graceful: { name: 'Graceful' },
      gods: { name: 'Love', description: "God's own" },
    });
    library.rows.trackUsage('amazing');

    expect(idsOf(library.rows.search({ searchQuery }))).toEqual(expected);
  });

  it('upgrades an older file without losing a row', async () => {
    const library = await openLibrary({
      stage: { name: 'Stage', category: 'confidence', targetType: 'song', sharedId: 'theirs' },
    });
    library.close();
    // The index goes first, because SQLite refuses to drop a column that an index uses.
    withCopy(join(library.userDataPath, 'kesrin.db'), 'write', (db) =>
      db.exec(`
        DROP INDEX idx_presets_target_type;
        ALTER TABLE presets DROP COLUMN target_type;
        ALTER TABLE presets DROP COLUMN shared_id;
        ALTER TABLE preset_packs DROP COLUMN variants_json;
        UPDATE schema_version SET version = 4`),
    );

    await library.initialize();
    // The dropped columns took their values with them, so these can only have been read again from
    // the document file.
    expect(library.rows.search({ searchQuery: 'stage' })).toMatchObject([
      { id: 'stage', targetType: 'song', sharedId: 'theirs' },
    ]);
  });
});

describe('groups', () => {
  it('refuses to move a folder beneath itself, and deletes a subtree without its presets', async () => {
    const { groups, rows } = await openLibrary({ member: {}, other: {} });
    groups.createGroup({ id: 'top' });
    groups.createGroup({ id: 'middle', parentId: 'top' });
    groups.createGroup({ id: 'leaf', parentId: 'middle' });
    groups.addPresetToGroup('member', 'leaf');

    expect(() => groups.updateGroup('top', { parentId: 'leaf' })).toThrow('into itself');
    expect(groups.getGroups()).toMatchObject([
      { id: 'top', children: [{ children: [{ id: 'leaf', presetCount: 1 }] }] },
    ]);
    expect(rows.search({ groups: ['leaf'] })).toMatchObject([{ id: 'member', groups: ['leaf'] }]);

    // Subgroups and memberships go with their parent through the cascading foreign keys; the
    // preset rows do not.
    groups.deleteGroup('top');
    expect(groups.getGroups()).toEqual([]);
    expect(rows.getMetadata('member')?.groups).toEqual([]);
  });
});

describe('packs', () => {
  const pack = {
    id: 'p',
    name: 'Advent',
    author: 'Worship Team',
    tokens: {},
    contentType: 'song',
    sourceVariantId: 'a',
    variants: { default: 'a', stream: 'b' },
  };

  it('keeps the variants over a restart', async () => {
    const library = await openLibrary();
    library.packs.bulkUpsertPresetPacks([pack]);

    await launch(library);
    // The word stands only in the author, not in the name.
    expect(library.packs.searchPresetPacks('worship')).toMatchObject([pack]);
  });

  it('stores all of a list or none', async () => {
    const { packs } = await openLibrary();

    // The first pack is valid, so the empty list below shows that it was not kept when the second
    // failed.
    expect(() => packs.bulkUpsertPresetPacks([pack, { ...pack, id: 'q', name: '' }])).toThrow(
      'Invalid input',
    );
    expect(packs.listPresetPacks()).toEqual([]);
  });
});
