/*
 * Runs the song readers end to end on throwaway folders filled with generated sample libraries,
 * and compares the songs and notices that come back. A test either names one app or lets every
 * format be tried on the same folder. Songs are flattened into pairs of label and text, the same
 * shape the samples are built from, so input and expectation can often share one constant. The
 * later tests turn to hostile sizes and random damage, where the point is that sound songs still
 * arrive.
 */
import { readdirSync, readFileSync, symlinkSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { overwriteWithJunk } from '@backend/db/testing/damage';
import { tempFolder } from '@backend/testing/tempFolder';
import { writeFiles } from '@backend/testing/writeFiles';
import type { ImportedSong, ImportSourceApp } from '@shared/import/importedSong';
import Database from 'better-sqlite3';
import * as fc from 'fast-check';
import { describe, expect, it } from 'vitest';
// The program loads it when it first reads a library, which here would take some of a test's time.
import './readers';
import { readLibrary } from './readLibrary';
import { parseAnyFormatSongs, parseLibrary } from './scanLibraries';
import {
  field,
  pptxFile,
  probundle,
  proPresenter6File,
  proPresenter7File,
  rtfOf,
  type Slides,
  songSelectFile,
} from './testing/sampleFiles';
import { writeEasyWorshipProfile, writeOpenLpLibrary } from './testing/sampleLibraries';

/**
 * Serves as both input and expected output, so its labels and its accented and Korean text must
 * come through unchanged.
 */
const HYMN: Slides = [
  ['Verse 1', 'Grâce infinie\nqui un jour m’a sauvé'],
  ['Response', '나 같은 죄인 살리신'],
];

/**
 * Keys are paths relative to the new folder, so a key such as "sub/b.txt" places a file one level
 * down.
 */
function folderOf(files: Record<string, string | Uint8Array>): string {
  const folder = tempFolder();
  writeFiles(folder, files);
  return folder;
}

const read = (app: ImportSourceApp, files: Record<string, string | Uint8Array>) =>
  parseLibrary(app, folderOf(files), readLibrary);

/**
 * Sections store a label and a slide count, so each label is repeated to line up with the slides:
 * "Verse 1" with a count of 2 labels slides 0 and 1. A song without sections gets blank labels,
 * and a missing song gives an empty list, which makes the comparison fail with a readable
 * difference.
 */
function slidesOf(song: ImportedSong | undefined): Slides {
  const labels = song?.sections?.flatMap(({ label, slideCount }) => Array<string>(slideCount).fill(label));
  return song?.slides.map((lines, index) => [labels?.[index] ?? '', lines.join('\n')]) ?? [];
}

const titlesOf = ({ songs }: { songs: ImportedSong[] }) => songs.map(({ title }) => title);

describe('ProPresenter 7', () => {
  it('reads words, labels and credits in group order, without the title card, captions or automatic names', async () => {
    // The first slide repeats the title and must go as a title card, and the "Tag" slide has no
    // words. The label "Was blind" merely opens its own lyric line, so it counts as automatic and
    // comes out blank.
    const file = proPresenter7File(
      [['', '주 은혜!'], ['Tag', ''], ...HYMN, ['Was blind', 'Was blind, but now I see']],
      { ccli: 22025 },
    );
    // The file name is stored decomposed and with an upper-case extension; the file must still be
    // found, and its title must equal the composed form expected below.
    const { songs, notices } = await read('propresenter7', {
      [`Hymns/${'주 은혜'.normalize('NFD')}.PRO`]: file,
    });

    expect(slidesOf(songs[0])).toEqual([...HYMN, ['', 'Was blind, but now I see']]);
    expect(songs).toMatchObject([
      {
        title: '주 은혜',
        ccli: '22025',
        artist: 'John Newton',
        copyright: '© 1779 Words: Public Domain; Music: Traditional',
      },
    ]);
    expect(notices).toEqual([]);
  });

  // A first line equal to the title looks like a title card. These cases fix when it is to be
  // kept: when it shares a group with the next slide, or when its own label marks it as sung.
  it.each<[string, Slides]>([
    [
      'with the next slide',
      [
        ['그룹', 'River song'],
        ['그룹', 'One'],
        ['그룹', 'Two'],
      ],
    ],
    [
      'with the next slide, without a name',
      [
        ['', 'River song'],
        ['', 'One'],
        ['Chorus', 'Two'],
      ],
    ],
    [
      'that is sung',
      [
        ['Verse 1', 'River song'],
        ['Chorus', 'One'],
        ['Verse 2', 'Two'],
      ],
    ],
  ])('keeps a first line that the song is named after when it stands in a group %s', async (_, slides) => {
    // Both formats hold the same slides in one folder, so two songs come back and the rule is
    // checked for each reader.
    const { songs } = await parseAnyFormatSongs(
      folderOf({ 'River Song.pro': proPresenter7File(slides), 'River Song.pro6': proPresenter6File(slides) }),
      readLibrary,
    );
    // This label is one of the default group names, so it is expected to come out blank, while
    // real labels stay.
    const expected = slides.map(([label, text]) => [label === '그룹' ? '' : label, text]);
    expect(songs.map(slidesOf)).toEqual([expected, expected]);
  });

  // The four rows take different paths. "3_16" becomes "3:16" because the result parses as a
  // citation, and "Track 1_2" stays because it does not. The Psalm's inner name equals the file
  // name once ":" and "|" are replaced by "_", so the inner name wins. "Evening Hymn" does not
  // match its file, so the file name is used without its trailing underscore.
  it.each([
    ['John 3_16 NIV', 'Untitled', 'John 3:16 NIV'],
    ['Track 1_2', 'Untitled', 'Track 1_2'],
    ['Psalm 23_1 _ NIV', 'Psalm 23:1 | NIV', 'Psalm 23:1 | NIV'],
    ['Holy_', 'Evening Hymn', 'Holy'],
  ])('titles the file "%s", named "%s" inside, "%s"', async (stem, name, title) => {
    expect(
      titlesOf(await read('propresenter7', { [`${stem}.pro`]: proPresenter7File(HYMN, { name }) })),
    ).toEqual([title]);
  });

  it.each(['length', 'start', 'nothing'])(
    'opens a ZIP64 bundle in which %s is off, and counts its damaged entry',
    async (wrong) => {
      // Only the first entry yields a song, titled without its folders. The junk entry decodes to
      // no slides and an incomplete message, which is the one skipped file, and the media entry is
      // passed over by its name.
      const entries = {
        '/Users/av/Libraries/Grace.pro': proPresenter7File(HYMN),
        'Torn.pro': Buffer.from('junk'),
        'Media/a.mp4': Buffer.alloc(99),
      };
      const result = await read('propresenter7', { 'a.probundle': probundle(entries, { wrong }) });

      expect(titlesOf(result)).toEqual(['Grace']);
      expect(result.notices).toMatchObject([{ kind: 'skipped-files', count: 1 }]);
    },
  );

  it('refuses a bundle that declares too much, and stops inflating one that declares too little', async () => {
    const entries = { 'Grace.pro': proPresenter7File(HYMN) };
    // The first bundle declares one byte more than 64 MiB and is reported as too large. The second
    // declares 100 bytes for an entry that inflates to more, and is counted as skipped.
    const result = await read('propresenter7', {
      'a.probundle': probundle(entries, { declaredSize: 64 * 1024 ** 2 + 1 }),
      'b.probundle': probundle(entries, { declaredSize: 100 }),
      'Countdown.pro': proPresenter7File([['', '']]),
    });

    // The countdown is a whole presentation without words, so it adds neither a song nor a third
    // notice.
    expect(result).toMatchObject({
      songs: [],
      notices: [
        { kind: 'too-large', count: 1 },
        { kind: 'skipped-files', count: 1 },
      ],
    });
  });
});

it('reads ProPresenter 6 documents, taking the lyric box over the credits and naming what it skips', async () => {
  // The values check what is decoded and what is dropped: the entities become "’" and "&", while
  // the author "Author Name", the number 1234 and the year 0 must leave no trace in the song.
  const file = proPresenter6File(
    HYMN,
    'CCLISongTitle="It&#8217;s Grace" CCLIAuthor="Author Name" CCLISongNumber="1234" CCLICopyrightYear="0" CCLIPublisher="A &amp; B"',
  );
  // The first file is UTF-16 with a byte order mark. The empty document is dropped without a
  // notice, whereas the one cut short by 200 characters is counted.
  const { songs, notices } = await read('propresenter6', {
    'a.pro6': Buffer.from(`\ufeff${file}`, 'utf16le'),
    'empty.pro6': proPresenter6File([]),
    'torn.pro6': file.slice(0, -200),
    'old.pro5': '',
  });

  expect(songs).toEqual([
    expect.objectContaining({ title: 'It’s Grace', copyright: 'A & B', artist: undefined, ccli: undefined }),
  ]);
  expect(slidesOf(songs[0])).toEqual(HYMN);
  expect(notices).toMatchObject([
    { kind: 'skipped-files', count: 1 },
    { kind: 'unsupported-format', format: 'pro5', count: 1 },
  ]);
});

describe('EasyWorship', () => {
  // A section label is a hidden paragraph in the words, and a slide break is a marker paragraph of
  // its own.
  const label = (text: string) => `{\\pard\\sdparawysiwghidden{\\*\\sdfsreal 40}{\\b ${text}}\\par}\r\n`;
  const cut = '{\\pard\\sdslidemarker{\\*\\sdfsreal 90}{\\*\\sdfsdef 90}\\qc\\par}\r\n';
  // Korean bytes stand both raw and as hex escapes, after a reset of the formatting, so the code
  // page from the header has to hold for the whole text. The last label is followed at once by a
  // break and must carry over to "Three".
  const marked = `{\\rtf1\\ansi\\ansicpg949 ${label('Verse 1')}{\\pard One\\par}${cut}\\plain\\fs96 \xc1\xd6\\par${cut}${label("\\'c8\\'c4\\'b7\\'c5")}${cut}{\\pard Three\\par}}`;

  it('reads both layouts from every profile, with the code page holding past the first slide', async () => {
    const root = tempFolder();
    writeEasyWorshipProfile(join(root, 'Default'), [
      { title: 'Marked', words: Buffer.from(marked, 'latin1'), reference: 'CCLI 22025' },
      { title: 'Title only', words: null },
    ]);
    // The blank title is replaced by the first line of the words. "CHORUS" stands alone and labels
    // the next slide, while "Verse1" inside that slide remains text. In the second song a new
    // label starts a slide without any break, and the empty label adds none.
    writeEasyWorshipProfile(join(root, 'Youth'), [
      { title: ' ', words: rtfOf('Él vive\n\nCHORUS\n\nVerse1\nSing') },
      {
        title: 'Hidden',
        words: `{\\rtf1${label('Estrofa')}{\\pard One\\par}${label('')}${label('Coro')}Two}`,
      },
    ]);

    const { songs, notices } = await parseLibrary('easyworship7', root, readLibrary);

    // "Title only" has no words, so it gives no song and, as checked at the end, no notice either.
    expect(songs).toMatchObject([
      { title: 'Marked', ccli: '22025' },
      { title: 'Él vive' },
      { title: 'Hidden' },
    ]);
    // The second slide of the first song has no label of its own and takes over "Verse 1".
    expect(songs.map(slidesOf)).toEqual([
      [
        ['Verse 1', 'One'],
        ['Verse 1', '주'],
        ['후렴', 'Three'],
      ],
      [
        ['', 'Él vive'],
        ['CHORUS', 'Verse1\nSing'],
      ],
      [
        ['Estrofa', 'One'],
        ['Coro', 'Two'],
      ],
    ]);
    expect(notices).toEqual([]);
  });

  it('lets the program run on while it waits for a lock, and reads the library once that is gone', async () => {
    const data = writeEasyWorshipProfile(tempFolder(), [{ title: 'Busy', words: 'words' }]);
    const holder = new Database(join(data, 'Songs.db')).exec('BEGIN EXCLUSIVE');
    // The timer can fire only while the event loop is free. A reader that blocked the thread while
    // waiting would keep this lock from ever being released during its wait.
    setTimeout(() => holder.close(), 300);

    expect(titlesOf(await parseLibrary('easyworship7', data, readLibrary))).toEqual(['Busy']);
  });

  it("keeps one profile's songs when others are corrupt, locked or too old, and says so", async () => {
    const root = tempFolder();
    const profile = (name: string) =>
      writeEasyWorshipProfile(join(root, name), [{ title: name, words: 'words' }]);
    // Each bad profile fails in its own way: junk bytes, an exclusive lock, and the files of an
    // older format. Here the lock is on the words database, not on the song list as in the test
    // before.
    overwriteWithJunk(join(profile('Corrupt'), 'SongWords.db'));
    const holder = new Database(join(profile('Locked'), 'SongWords.db')).exec('BEGIN EXCLUSIVE');
    profile('Sound');
    writeFiles(root, { 'Old/Songs.DB': 'Paradox', 'Old/Easter.ews': '' });

    const result = await parseLibrary('easyworship7', root, readLibrary);
    // The lock has to outlast the reading, or the locked profile would be read like the sound one.
    holder.close();

    expect(titlesOf(result)).toEqual(['Sound']);
    // A notice about an unsupported format is told by its format, and the others by their kind.
    expect(result.notices.map(({ kind, format }) => format ?? kind)).toEqual([
      'easyworship2009',
      'ews',
      'library-locked',
      'library-unreadable',
    ]);
  });
});

it("leaves out OpenLP's chords and formatting, with the lines that held nothing else", async () => {
  // Lines made up of chords alone vanish, and a chord inside a word closes up, so "ho[Sol]l[Ré]y"
  // gives "holy". Brackets that hold no chord, such as "[4x]" and "[Chorus]", stay, as does the
  // unknown tag "{sic}".
  const verses = {
    v1: '[=G]\n[G]Morning [D/F#]bells {it}(echo){/it}{br}Ring [4x]\n[C] | [Am7]\n[Chorus] {aside}ho[Sol]l[Ré]y{/aside}',
    v2: 'Ven [la] noche {sic}',
  };
  const root = tempFolder();
  // The same line stands in both songs. "[la]" is taken for a chord only in the song that has
  // other chords, and stays a word in the song that has none.
  writeOpenLpLibrary(root, [
    { title: 'Chords', verses },
    { title: 'Words', verses: { v1: verses.v2 } },
  ]);

  const { songs } = await parseLibrary('openlp', root, readLibrary);
  expect(songs.map(({ slides }) => slides)).toEqual([
    [['Morning bells (echo)', 'Ring [4x]', '[Chorus] holy'], ['Ven noche {sic}']],
    [['Ven [la] noche {sic}']],
  ]);
});

it('reads OpenLP songs in their verse order, counts an unreadable one, and leaves the library as it was', async () => {
  const root = tempFolder();
  // The order is matched without regard to case, and "b2" names no verse and is passed over. Both
  // verses keyed v1, one with a leading space, are sung together. "e1" is missing from the order
  // and comes last, so that no words are lost. The repeated author is named once.
  writeOpenLpLibrary(root, [
    {
      title: 'Ordered',
      verses: { v1: 'One[---]Two & more', e1: 'End', c1: 'Sing', ' v1': 'Three' },
      order: 'C v1 b2 c1',
      authors: ['Bea', 'Al', 'Bea'],
    },
    { title: 'Torn', verses: '<song><lyrics><verse>' },
  ]);
  // Taken before the reading, to be compared byte for byte afterwards.
  const before = readFileSync(join(root, 'songs/songs.sqlite'));

  const { songs, notices } = await parseLibrary('openlp', root, readLibrary);

  expect(songs).toMatchObject([{ title: 'Ordered', artist: 'Al, Bea' }]);
  expect(slidesOf(songs[0])).toEqual([
    ['Chorus 1', 'Sing'],
    ['Verse 1', 'One'],
    ['Verse 1', 'Two & more'],
    ['Verse 1', 'Three'],
    ['Chorus 1', 'Sing'],
    ['Ending 1', 'End'],
  ]);
  expect(notices).toMatchObject([{ kind: 'skipped-files', count: 1 }]);
  // A journal or other side file left by the database engine would show up in this listing.
  expect(readdirSync(join(root, 'songs'))).toEqual(['songs.sqlite']);
  expect(readFileSync(join(root, 'songs/songs.sqlite'))).toEqual(before);
});

describe('PowerPoint', () => {
  it("reads slides in the deck's order, without title card, template header or captions", async () => {
    // The header and the credits repeat on each stanza slide, which is what sets them apart from
    // the words between them.
    const stanza = (text: string) =>
      `Hymn  378\n${text}\n~CCLI Song # 22025 • © 1779 A & B | Words by Newton and Music by Excell`;
    const deck = pptxFile([
      'Amazing Grace',
      ...['Stanza 1\nOne', 'Two', 'Refrain:\nThree', 'Four'].map(stanza),
      '',
    ]);
    const { songs, notices } = await read('pptx', {
      'Amazing Grace.PPTX': deck,
      'old.ppt': '',
      'torn.pptx': deck.subarray(0, 99),
    });

    // Unlike in the EasyWorship test, a label is not carried on to the next slide: "Two" and
    // "Four" stay blank.
    expect(slidesOf(songs[0])).toEqual([
      ['Stanza 1', 'One'],
      ['', 'Two'],
      ['Refrain:', 'Three'],
      ['', 'Four'],
    ]);
    expect(songs).toMatchObject([
      { title: 'Amazing Grace', ccli: '22025', copyright: '© 1779 A & B', artist: 'Newton, Excell' },
    ]);
    // The old format, the slide without text and the truncated deck account for one notice each.
    expect(notices.map(({ kind }) => kind)).toEqual([
      'unsupported-format',
      'no-text-slides',
      'skipped-files',
    ]);
  });

  it('falls back on the numbers of the parts, keeps a chant whole, and drops a deck of pictures', async () => {
    // The first deck comes back in the reverse of the array, since without a slide list the part
    // numbers decide. In the second, a line repeated on all four slides must not be mistaken for a
    // template header. The third has no text and gives no song.
    const { songs } = await read('pptx', {
      'a.pptx': pptxFile(['Third', 'Second', 'First'], { listed: false }),
      'b.PPSX': pptxFile(Array(4).fill('Bless the Lord')),
      'c.pptx': pptxFile(['', '']),
    });
    expect(songs.map(({ slides }) => slides.flat())).toEqual([
      ['First', 'Second', 'Third'],
      Array(4).fill('Bless the Lord'),
    ]);
  });

  it('leaves out the notices that were hidden when they were over, but no hidden verse of a song', async () => {
    // Both decks hide their first slide and differ only in title and words, so the outcome hangs
    // on what kind of deck it is.
    const { songs } = await read('pptx', {
      'Notices.pptx': pptxFile(['Picnic', 'Choir', 'Baptism'], { hidden: [0] }),
      'Psalter.pptx': pptxFile(['One', 'Two', 'Three'], { hidden: [0] }),
    });
    expect(songs.map(({ slides }) => slides.flat())).toEqual([
      ['Choir', 'Baptism'],
      ['One', 'Two', 'Three'],
    ]);
  });
});

it('reads SongSelect downloads in any encoding, and counts the other text files', async () => {
  const download = (title: string) => `\ufeff${songSelectFile(title, HYMN.slice(0, 1), 22025)}`;
  // The samples cover UTF-8 with a byte order mark, big-endian UTF-16 by swapping each byte pair,
  // and Latin-1, whose accented bytes are not valid UTF-8.
  const result = await read('songselect', {
    'a.txt': download('Eight'),
    'sub/b.txt': Buffer.from(download('Sixteen'), 'utf16le').swap16(),
    'sub/c.txt': Buffer.from(songSelectFile('Señor', [['Verse 1', 'Corazón']], 22026), 'latin1'),
    'sub/deeper/c.txt': download('Too deep'),
    'shopping.txt': 'Bread\nWine',
  });

  expect(titlesOf(result)).toEqual(['Eight', 'Sixteen', 'Señor']);
  expect(slidesOf(result.songs[1])).toEqual(HYMN.slice(0, 1));
  // Only the shopping list is counted; the file two folders down is neither read nor reported.
  expect(result.notices).toMatchObject([{ kind: 'non-songselect-files', count: 1 }]);
});

it('takes a linked deck, and never the twins that a Mac or an open deck leaves for songs that failed', async () => {
  const root = tempFolder();
  const twin = Buffer.from('0005160700020000', 'hex');
  // The companions are told by their names, inside the bundle as well as beside it. If they were
  // opened, each would fail and add to the notices, which must stay empty.
  writeFiles(root, {
    'Set.probundle': probundle({ 'Grace.pro': proPresenter7File(HYMN), '__MACOSX/._Grace.pro': twin }),
    'deck.bin': pptxFile(['One', 'Two']),
    ...Object.fromEntries(['._a.pro', '._a.pro6', '._a.txt', '~$a.pptx'].map((name) => [name, twin])),
  });
  // The deck's own name has no known extension, so it can be found only through the link, and
  // takes its title from there.
  symlinkSync(join(root, 'deck.bin'), join(root, 'Linked.pptx'));

  const result = await parseAnyFormatSongs(root, readLibrary);
  expect(titlesOf(result)).toEqual(['Grace', 'Linked']);
  expect(result.notices).toEqual([]);
});

it('skips and counts files that are empty, enormous, or would grow without bound', async () => {
  const root = tempFolder();
  // Buffer.alloc repeats the piece until the length is filled, which builds large input without a
  // loop.
  const repeated = (piece: Buffer, times: number) => Buffer.alloc(piece.length * times, piece);
  // One verse is 20,000 lines of 15 characters, or 300,000 in all. Listed 50,000 times, as both
  // "Repeats" samples do, it would grow to 15 billion characters from a small file.
  const verse = 'Holy holy holy\n'.repeat(20_000);

  // The long runs of blanks test that matching stays fast, and a long run inside a name or a
  // reference must not cost the song itself, as "Sound" and "Spaced" show.
  writeFiles(root, {
    'Empty.pro': '',
    'Blanks.txt': `Title\n\nCCLI Song${' '.repeat(200_000)}x\nSongSelect`,
    'Tags.pro6': proPresenter6File(HYMN).replace('<array', `${'<a/>'.repeat(600_000)}<array`),
    'Enormous.pro6': proPresenter6File(HYMN),
    'Fields.probundle': probundle({ 'a.pro': repeated(field(13), 1_000_000) }),
    'Repeats.pro': Buffer.concat([
      proPresenter7File([['', verse]]),
      field(12, repeated(field(2, field(1, 'cue-0')), 50_000)),
    ]),
    'Sound.pro': proPresenter7File(HYMN, { name: `a${' '.repeat(500_000)}b` }),
  });
  // Stretches the file to 1 GiB without building that many bytes in memory.
  truncateSync(join(root, 'Enormous.pro6'), 1024 ** 3);
  writeOpenLpLibrary(root, [{ title: 'Repeats', verses: { v1: verse }, order: 'v1 '.repeat(50_000) }]);
  writeEasyWorshipProfile(root, [
    { title: 'Nested', words: `{\\rtf1 a${'{'.repeat(2000)}` },
    { title: 'Spaced', words: 'a', reference: `CCLI${' '.repeat(200_000)}x` },
  ]);

  const result = await parseAnyFormatSongs(root, readLibrary);
  expect(titlesOf(result)).toEqual(['Sound', 'Spaced']);
  // The three for ProPresenter 7 are the empty file, the bundle of endless fields and the repeated
  // cue. The two for ProPresenter 6 are the flood of tags and the enormous file.
  expect(result.notices.map(({ app, count }) => `${app} ${count}`)).toEqual([
    'propresenter7 3',
    'propresenter6 2',
    'easyworship7 1',
    'openlp 1',
    'songselect 1',
  ]);
});

it('imports the sound file of a folder, however the files beside it are mangled', async () => {
  const root = tempFolder();
  writeOpenLpLibrary(root, [{ title: 'OpenLP', verses: { v1: 'One' } }]);
  writeEasyWorshipProfile(join(root, 'Default'), [{ title: 'EasyWorship', words: rtfOf('One') }]);
  writeFiles(root, {
    'a.pro': proPresenter7File(HYMN),
    'a.probundle': probundle({ 'a.pro': proPresenter7File(HYMN) }),
    'a.pro6': proPresenter6File(HYMN),
    'a.pptx': pptxFile(['One', 'Two']),
    'a.txt': songSelectFile('A', HYMN, 22025),
  });
  // This snapshot must come before Sound.pro is written, or the sound file would be mangled with
  // the rest. It takes in the database files too, since it walks the folders below.
  const originals = readdirSync(root, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => ({
      path: join(parentPath, name),
      bytes: readFileSync(join(parentPath, name)),
    }));
  writeFiles(root, { 'Sound.pro': proPresenter7File(HYMN) });

  // Each pair is a position and a new byte value. Positions may exceed the file and are wrapped:
  // 2500 in a file of 1000 bytes changes byte 500.
  const flips = fc.array(fc.tuple(fc.nat(), fc.nat(255)), { minLength: 1, maxLength: 40, size: 'max' });
  await fc.assert(
    fc.asyncProperty(flips, fc.option(fc.nat(), { freq: 2 }), async (changes, cutAt) => {
      for (const { path, bytes } of originals) {
        // Each run starts from a copy of the original bytes, so damage does not pile up and a
        // failing case can be repeated by itself.
        const mangled = Buffer.from(bytes);
        for (const [position, value] of changes) mangled[position % bytes.length] = value;
        // Null keeps the full length. A cut is wrapped like a position, so a multiple of the
        // length leaves an empty file.
        writeFileSync(path, mangled.subarray(0, cutAt === null ? undefined : cutAt % bytes.length));
      }

      const result = await parseAnyFormatSongs(root, readLibrary);
      // Mangled files may still give songs, so the test asks only that the sound one is there and
      // that no song comes without slides.
      expect(titlesOf(result)).toContain('Sound');
      expect(result.songs.filter(({ slides }) => slides.length === 0)).toEqual([]);
    }),
    { numRuns: 60 },
  );
});
