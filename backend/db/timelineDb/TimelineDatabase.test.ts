/*
 * Tests the timeline store through its shared instance, on real files in a new folder for each
 * test. Timelines are written as short sketches, such as 'a G[b]' for slide a followed by group G
 * with child b, and a loaded timeline is turned back into a sketch to compare. App paths and the
 * text cipher are set up before the first access, and closing the instance makes the next access
 * open the file again, which is how the tests imitate a restart.
 */
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmdirSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import { setAppPaths } from '@backend/utils/appPaths';
import type { SlideV3 } from '@shared/timeline/slide';
import { aGroup, sketchOf, timelineOf } from '@shared/timeline/testing/timelineOf';
import Database from 'better-sqlite3';
import * as fc from 'fast-check';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { initLicensedTextCipher } from '../licensedText/cipher';
import { testVault } from '../licensedText/testing/testVault';
import { withCopy } from '../sqliteSafety/connection';
import { pendingOpenOutcome } from '../sqliteSafety/openOutcomes';
import { overwriteWithJunk } from '../testing/damage';
import { TimelineDatabase } from './TimelineDatabase';

let folder: string;

/**
 * Asked for anew at each use, because an instance held in a variable would be stale after a close.
 */
const db = () => TimelineDatabase.getInstance();
const path = (name: string) => join(folder, name);
const saved = () => sketchOf(db().loadTimeline());
/**
 * Peeking does not create an instance, so the cleanup opens nothing after a test that ended
 * without one.
 */
const close = () => TimelineDatabase.peekInstance()?.close();
/**
 * Inode numbers stand for the backups: a new backup is a new file, so an equal list means that
 * none was written or moved.
 */
const backups = () =>
  readdirSync(folder)
    .filter((name) => name.startsWith('timeline.bak'))
    .map((name) => statSync(path(name)).ino);

/**
 * Each call adds a backup, so saving a and then b leaves b in the newest and a in the one before.
 */
function saveAndBackUp(sketch: string): void {
  db().saveTimeline(timelineOf(sketch));
  db().createCheckpoint();
}

beforeEach(async () => {
  folder = tempFolder();
  setAppPaths({ appRoot: folder, userData: folder, isPackaged: false });
  await initLicensedTextCipher(folder, testVault());
});

afterEach(close);

describe('saving and loading', () => {
  it('gives back every stored field of any service', () => {
    const text = fc.string({ unit: 'grapheme', minLength: 1 });
    // With no required keys, each field may be missing on its own, so the runs cover partial
    // slides too. Plain prototypes match the objects that parsed JSON gives.
    const fields = fc.record(
      {
        kind: fc.constantFrom('verse', 'passage', 'songLyrics', 'media', 'slide' as const),
        title: text,
        content: text,
        ref: text,
        version: fc.constantFrom('KJV', 'NIV'),
        translationSource: fc.constantFrom('local', 'online' as const),
        subtitle: text,
        layout: text,
        copyright: text,
        mediaId: text,
        loopVideo: fc.boolean(),
        createdAt: fc.integer({ min: 1 }),
        payload: text.map((words): SlideV3['payload'] => ({
          type: 'verse',
          layout: 'verse',
          fields: [{ role: 'verse', text: words }],
        })),
        metadata: fc.record({ body: text, fromTheFuture: fc.array(fc.nat()) }, { noNullPrototype: true }),
      },
      { requiredKeys: [], noNullPrototype: true },
    );
    // Draws some of the items in any order, possibly none. The slide fields are drawn separately,
    // so they may be for a slide whose item was left out.
    const items = fc.shuffledSubarray(['a', 'b', 'G(c,d)', 'H[e]']);
    const slides = fc.dictionary(fc.constantFrom('a', 'b', 'c', 'd', 'e'), fields);
    const groups = {
      G: {
        songMetadata: { songId: 's' },
        sourceDeckId: 'deck',
        loopSettings: { enabled: true, durationMs: 9 },
      },
    };

    fc.assert(
      fc.property(items, slides, (order, slides) => {
        const timeline = timelineOf(order.join(' '), { slides, groups });
        // All runs share one database, so a row left over from an earlier run would show up in the
        // comparison.
        db().saveTimeline(timeline);
        const loaded = db().loadTimeline();

        expect(loaded.timelineOrder).toEqual(timeline.timelineOrder);
        expect(loaded.groups).toEqual(timeline.groups);
        expect(Object.fromEntries(loaded.slides)).toMatchObject(Object.fromEntries(timeline.slides));
        // Matching tolerates extra keys, so only the size shows a slide too many.
        expect(loaded.slides.size).toBe(timeline.slides.size);
      }),
    );
  });

  it('can save again what it loaded from old rows without a kind', () => {
    db().saveTimeline(timelineOf('a G[b]', { slides: { b: { kind: 'media' } } }));
    // Clears the kind of every row, the group's included, so the load has to work it out: 'slide'
    // for a and 'media' for b. The save that follows would be refused if a slide lacked something
    // required.
    withCopy(path('timeline.db'), 'write', (file) => file.exec('UPDATE timeline_items SET kind = NULL'));

    db().saveTimeline(db().loadTimeline());

    expect([...db().loadTimeline().slides.values()].map(({ kind }) => kind)).toEqual(['slide', 'media']);
  });

  // The first three are refused with a validation message. The item listed twice is stopped by
  // SQLite's own UNIQUE constraint, so the save must be undone as a whole for the earlier timeline
  // to survive.
  it.each([
    [
      'a missing item',
      { ...timelineOf('x'), timelineOrder: ['gone'] },
      'Timeline validation failed: Timeline references missing item: gone',
    ],
    [
      'a stolen child',
      timelineOf('G[x]', { slides: { x: { parentId: 'H' } } }),
      'parentId mismatch (expected G, got H)',
    ],
    [
      'no preset',
      timelineOf('x', { slides: { x: { presetId: '' } } }),
      'Slide x missing required field: presetId',
    ],
    ['an item twice', timelineOf('x x'), 'UNIQUE'],
  ])('refuses %s and keeps the last save', (_, timeline, message) => {
    db().saveTimeline(timelineOf('a G[b]'));

    expect(() => db().saveTimeline(timeline)).toThrow(message);
    expect(saved()).toBe('a G[b]');
  });

  it('loads a file of an old release, whatever is wrong with single rows', () => {
    new Database(path('timeline.db'))
      .exec(`
        CREATE TABLE timeline_items (id TEXT PRIMARY KEY, type TEXT, parent_id TEXT, position INTEGER, title, content,
          thumbnail_url, kind, is_expanded, render_children, preset_id, variant_slot, resolved_preset_id, version, ref,
          song_metadata, font_calculation, loop_settings, rel_path, aspect_behavior, loop_video, metadata, created_at, updated_at);
        CREATE TABLE sync_queue (id);
        CREATE TRIGGER track_insert AFTER INSERT ON timeline_items BEGIN INSERT INTO sync_queue VALUES (new.id); END;
        INSERT INTO timeline_items (id, type, parent_id, position, kind, preset_id, variant_slot, version, content, song_metadata, metadata) VALUES
          ('G', 'GROUP', NULL, 0, 'MIXED', 'MIXED', NULL, NULL, NULL, '{oops', NULL),
          ('a', 'SLIDE', 'G', 0, 'slide', 'p', 'verse', NULL, NULL, NULL, '{oops'),
          ('orphan', 'SLIDE', 'gone', 0, 'slide', 'p', NULL, NULL, NULL, NULL, NULL),
          ('v', 'SLIDE', NULL, 1, 'verse', 'p', NULL, 'NIV', 'words', NULL, '{"translationSource":"online"}');`)
      .close();

    const timeline = db().loadTimeline();
    // The orphan is dropped because its parent does not exist, while broken JSON costs G and a
    // only that one field and not the row.
    expect([...timeline.slides.keys()]).toEqual(['a', 'v']);
    expect(timeline.groups.get('G')).toEqual(aGroup('G', ['a'], { title: '' }));
    // The row has 'verse' as its variant_slot, yet loads with the layout 'passage'.
    expect(timeline.slides.get('a')?.layout).toBe('passage');
    // The row holds an online NIV verse without a fetch time, and loading supplies one.
    expect(timeline.slides.get('v')?.metadata?.scriptureFetchedAt).toBeDefined();

    // Saved without the fetch time, the verse must still lack it after a reopen: the value is
    // supplied for rows of the old file, not at every load.
    db().saveTimeline(timelineOf('v', { slides: { v: { ...timeline.slides.get('v'), metadata: {} } } }));
    close();
    expect(db().loadTimeline().slides.get('v')?.metadata?.scriptureFetchedAt).toBeUndefined();
  });
});

describe('licensed text', () => {
  // Puts the words in four places, namely the content, the payload field, and the document's
  // primary text and slot, so a copy left readable in any of them is found. The address is not
  // part of the protected words.
  const verse = (words: string, version: string): Partial<SlideV3> => ({
    kind: 'verse',
    ref: 'John 3:16',
    version,
    translationSource: 'online',
    content: words,
    payload: {
      type: 'verse',
      layout: 'verse',
      fields: [
        { role: 'verse', text: words },
        { role: 'verse-address', text: 'John 3:16' },
      ],
    },
    metadata: {
      scriptureFetchedAt: '2026-01-01',
      contentDocument: {
        contentType: 'verse',
        sourceKind: 'scripture',
        layoutIntent: 'passage',
        sourceSlideId: 'a',
        primaryText: words,
        slots: { primary: words },
      },
    },
  });
  // Both slides have the same shape and differ only in words and version, so the version decides
  // which text is protected.
  const timeline = timelineOf('a b', {
    slides: { a: verse('borrowed words', 'NIV'), b: verse('free words', 'KJV') },
  });
  // Latin-1 maps each byte to one character, so plain words can be found inside binary files,
  // whichever file of the folder they are in.
  const onDisk = () =>
    readdirSync(folder)
      .map((name) => readFileSync(path(name), 'latin1'))
      .join();

  it('cannot be read in the file, its log or its backup', () => {
    db().saveTimeline(timeline);
    db().createCheckpoint();
    // Saving once more after the backup writes the rows again, so the search covers later writes
    // as well as the copy.
    db().saveTimeline(timeline);

    // Finding the free words proves that the search works; without this, the next check could pass
    // on files that hold no text.
    expect(onDisk()).toContain('free words');
    expect(onDisk()).not.toContain('borrowed');
  });

  it('stays marked as omitted after a lost key, across saves, until the text is back', async () => {
    // One round trip: loads the slide, applies the changes, saves and loads again, so a mark that
    // lives only in memory would be lost.
    const reloadedAfterSaving = (changes: Partial<SlideV3>) => {
      const a = { ...db().loadTimeline().slides.get('a'), ...changes };
      db().saveTimeline(timelineOf('a', { slides: { a } }));
      return db().loadTimeline().slides.get('a');
    };
    db().saveTimeline(timeline);
    // A different folder and vault give a cipher without the earlier key, so the saved words can
    // no longer be opened.
    await initLicensedTextCipher(tempFolder(), testVault());

    const bereft = reloadedAfterSaving({});
    // The payload keeps just the address: the arrays must match in length, so a leftover verse
    // field would fail here.
    expect(bereft).toMatchObject({ textOmitted: true, payload: { fields: [{ role: 'verse-address' }] } });
    expect(JSON.stringify(bereft)).not.toContain('sealed');
    expect(reloadedAfterSaving({ content: 'back', textOmitted: undefined })).not.toHaveProperty(
      'textOmitted',
    );
  });

  it('is removed from the file and its backups when the licence ends', () => {
    db().saveTimeline(timeline);
    db().createCheckpoint();
    // A file set aside after damage may be the last source of somebody's content, so the removal
    // has to leave it in place.
    writeFileSync(path('timeline.db.corrupt-1'), 'words that may still be recovered');
    const policy = { all: true, translations: [] };

    // The calls run from left to right: the first changes one slide, a, since b is not licensed
    // text, and the second finds nothing left to do.
    expect([db().removeLicensedText(policy), db().removeLicensedText(policy)]).toEqual([1, 0]);
    expect(onDisk()).not.toContain('sealed');
    expect(existsSync(path('timeline.db.corrupt-1'))).toBe(true);
    expect(db().loadTimeline().slides.get('a')?.metadata).toMatchObject({ scriptureTextRemoved: true });
    expect(db().loadTimeline().slides.get('b')?.content).toBe('free words');
  });
});

describe('recovery', () => {
  it.each([
    ['damaged', () => overwriteWithJunk(path('timeline.db')), 'b'],
    ['lost', () => rmSync(path('timeline.db')), 'b'],
    [
      'damaged along with its newest backup',
      () => ['timeline.db', 'timeline.bak'].map(path).forEach(overwriteWithJunk),
      'a',
    ],
  ])('brings back a file that is %s', (_, harm, expected) => {
    saveAndBackUp('a');
    saveAndBackUp('b');
    // The file is harmed only once the connection is closed, so the next access has to open what
    // is on disk.
    close();
    harm();

    expect(saved()).toBe(expected);
    expect(pendingOpenOutcome('timeline')).toBe('restored-from-backup');
  });

  it('leaves a service that was emptied on purpose empty', () => {
    saveAndBackUp('a');
    // The backup still holds a, but an empty timeline in a sound file is a valid state and must
    // not set off a restore.
    db().saveTimeline(timelineOf(''));
    close();

    expect(saved()).toBe('');
    expect(pendingOpenOutcome('timeline')).toBe('opened');
  });

  it('opens on a later try after a failure that was not damage', () => {
    // A folder in the file's place makes the open fail without any damaged content.
    mkdirSync(path('timeline.db'));
    expect(db).toThrow();
    // The failed instance must not be kept, or the later try would get it back instead of opening
    // the file.
    expect(TimelineDatabase.peekInstance()).toBeNull();

    rmdirSync(path('timeline.db'));
    expect(db().hasTimeline()).toBe(false);
  });

  it('restores on request and goes on saving, or refuses and changes nothing', () => {
    // This checkpoint comes before anything is saved, so it offers nothing to restore, and the
    // request below is refused.
    db().createCheckpoint();
    db().saveTimeline(timelineOf('a'));
    expect(db().restoreFromCheckpoint()).toEqual({ success: false, error: 'No usable backup' });

    saveAndBackUp('G[b]');
    db().saveTimeline(timelineOf('c'));
    // The count takes in the group as well as its child: G and b make 2.
    expect(db().restoreFromCheckpoint()).toMatchObject({ success: true, itemCount: 2 });
    expect(saved()).toBe('G[b]');

    // A save after the restore must reach the restored file, not the one that was moved out of its
    // place.
    db().saveTimeline(timelineOf('d'));
    expect(saved()).toBe('d');
  });
});

describe('the periodic checkpoint', () => {
  it('writes nothing while idle, not even across restarts, and copies again after a save', () => {
    saveAndBackUp('a');
    const before = backups();

    db().createCheckpointIfChanged();
    close();
    // The reopened instance has made no save of its own, so it must tell from what is on disk that
    // the backup is current.
    db().createCheckpointIfChanged();
    expect(backups()).toEqual(before);

    db().saveTimeline(timelineOf('b'));
    db().createCheckpointIfChanged();
    expect(
      withCopy(path('timeline.bak'), 'read', (copy) =>
        copy.prepare('SELECT id FROM timeline_items').pluck().all(),
      ),
    ).toEqual(['b']);

    // The timeline is unchanged here, but a missing backup is reason enough to write one.
    rmSync(path('timeline.bak'));
    db().createCheckpointIfChanged();
    expect(existsSync(path('timeline.bak'))).toBe(true);
  });

  it('never lets a new, empty file push a backup down the rotation', () => {
    // Even a backup that cannot be read counts: a rotation would leave two files, the new one and
    // the junk moved down, where one is expected.
    overwriteWithJunk(path('timeline.bak'));

    expect(db().createCheckpoint()).toMatchObject({ success: true, skipped: true });
    expect(backups()).toHaveLength(1);
  });
});
