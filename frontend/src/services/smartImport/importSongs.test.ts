/*
 * Runs importSongs against the song and slide libraries, both emptied before each test. Most tests
 * import something, perhaps edit what was stored, then import again and check how the second
 * import was counted and what the library holds afterwards. The small builders keep the items
 * alike except for the detail that a test is about.
 */
import type { ImportedSong } from '@shared/import/importedSong';
import type { SlideSection } from '@shared/slides/deck';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { importSongs } from './importSongs';

const GRACE = [
  'Amazing grace how sweet the sound',
  'That saved a wretch like me',
  'I once was lost but now am found',
];
/**
 * REVISED keeps all of GRACE and adds two words, so it passes for a later version. OTHER shares no
 * pair of neighbouring words with either.
 */
const REVISED = [...GRACE, 'Was blind'];
const OTHER = ['Abide with me fast falls the eventide'];

/**
 * Each line becomes a slide of its own. The extra fields are spread last, so they can replace the
 * defaults, such as the source program.
 */
const song = (title: string, lines = GRACE, more: Partial<ImportedSong> = {}): ImportedSong => ({
  title,
  slides: lines.map((line) => [line]),
  sourceApp: 'openlp',
  ...more,
});
/**
 * This classification makes the item land in the slide library, notices included, and marks its
 * slides as Scripture.
 */
const deck = (title: string, lines = GRACE) => song(title, lines, { classification: 'verse' });

/**
 * The words are grouped by outcome, not by the order of the items: a skipped item that came first
 * is still named last. Songs that failed to save add no word.
 */
async function outcomeOf(...items: ImportedSong[]): Promise<string> {
  const { imported, slidesImported, updated, duplicates } = await importSongs(items);
  return [
    ...Array(imported + slidesImported).fill('new'),
    ...Array(updated).fill('updated'),
    ...duplicates.map(() => 'skipped'),
  ].join(' ');
}

/**
 * Throws on a second song too, so an unwanted duplicate fails the test instead of going unnoticed.
 */
function onlySong() {
  const [first, ...rest] = SongLibraryClient.getAll();
  if (!first || rest.length > 0) throw new Error('Expected exactly one song');
  return first;
}

/**
 * Only the slides are written. The fingerprint from the import no longer fits their text, and that
 * makes the deck count as edited.
 */
async function editFirstSlide(deckId: string) {
  const [first, ...others] = SlideLibraryClient.get(deckId)?.slides ?? [];
  if (!first) throw new Error('The deck has no slide');
  const slides = [{ ...first, text: 'Our own words' }, ...others];
  await SlideLibraryClient.update(deckId, { slides });
  return slides;
}

beforeEach(() => Promise.all([SongLibraryClient.clear(), SlideLibraryClient.clear()]));

describe('songs', () => {
  // Each row holds a name, what is imported first, what is imported next, and the outcome of that
  // second import alone.
  it.each<[string, ImportedSong, ImportedSong, string]>([
    ['the same song', song('Grace'), song('Grace'), 'skipped'],
    ['a title in another alphabet', song('주 은혜'), song('주 은혜'), 'skipped'],
    ['a changed lyric', song('Grace'), song('Grace', REVISED), 'updated'],
    ['a corrected title', song('Amazing Grase'), song('Amazing Grâce!', REVISED), 'updated'],
    [
      'a translation under one CCLI number',
      song('Grace', GRACE, { ccli: '22025' }),
      song('Grace', OTHER, { ccli: '#022025' }),
      'new',
    ],
    ['a new title over the same words', song('Grace'), song('New Britain'), 'updated'],
    [
      'the same words from another program',
      song('Grace'),
      song('New Britain', GRACE, { sourceApp: 'pptx' }),
      'new',
    ],
    ['a copy that lacks a verse', song('Grace', REVISED), song('Grace', REVISED.slice(0, 2)), 'skipped'],
    [
      'a corrected line',
      song('Grace', REVISED),
      song('Grace', ['Amazing grace, so sweet a sound', ...REVISED.slice(1)]),
      'updated',
    ],
    ["another program's copy", song('Grace'), song('Grace', GRACE, { sourceApp: 'pptx' }), 'skipped'],
    [
      "another program's longer copy",
      song('Grace'),
      song('Grace', [...REVISED, ...OTHER], { sourceApp: 'pptx' }),
      'new',
    ],
    ['a namesake', song('Grace'), song('Grace', OTHER), 'new'],
    ['another CCLI number', song('Grace', GRACE, { ccli: '1' }), song('Grace', GRACE, { ccli: '2' }), 'new'],
  ])('knows %s at the next import', async (_, first, second, outcome) => {
    await importSongs([first]);
    expect(await outcomeOf(second)).toBe(outcome);
  });

  it("refreshes under the same id, with the labels, and keeps the church's preset", async () => {
    await importSongs([song('Grace')]);
    const { id } = onlySong();
    await SongLibraryClient.updateSong(id, { defaultPreset: 'ours' });

    // The runs cover 3 + 1 slides, the four of REVISED. "Verse 2" is expected as a section with a
    // number, "Response" as a custom label.
    await importSongs([
      song('Grace', REVISED, {
        sections: [
          { label: 'Verse 2', slideCount: 3 },
          { label: 'Response', slideCount: 1 },
        ],
      }),
    ]);

    expect(onlySong()).toMatchObject({
      id,
      defaultPreset: 'ours',
      slides: [{ section: 'verse', sectionNumber: 2 }, {}, {}, { customLabel: 'Response' }],
    });
  });

  it('keeps the credits that a later version lacks, and then knows that version', async () => {
    const credits = { artist: 'John Newton', ccli: '22025' };
    await importSongs([song('Grace', GRACE, credits)]);

    expect(await outcomeOf(song('Grace', REVISED))).toBe('updated');
    expect(onlySong()).toMatchObject({ ...credits, slides: REVISED.map((line) => ({ lines: [line] })) });
    // The stored song now has credits that this item lacks. That difference must not bring the
    // same refresh again at every import.
    expect(await outcomeOf(song('Grace', REVISED))).toBe('skipped');
  });

  it('never overwrites an edit, even one made in the same instant', async () => {
    await importSongs([song('Grace')]);
    // No word changes, only whether the first slide is hidden, and that alone must protect the
    // song from the refresh.
    const slides = onlySong().slides.map((slide, index) => ({ ...slide, hidden: index === 0 }));
    await SongLibraryClient.saveLyricImport({
      editingSongId: onlySong().id,
      slides,
      metadata: { title: 'Grace' },
    });

    expect(await outcomeOf(song('Grace', REVISED))).toBe('skipped');
    expect(onlySong().slides).toEqual(slides);
  });

  it('brings every version that adds words, and later refreshes each from its own source', async () => {
    const ccli = '22025';
    const short = song('Grace', GRACE.slice(0, 2), { ccli });
    const long = song('Grace', [...GRACE, ...OTHER], { ccli });
    const korean = song('GRACE', ['나 같은 죄인 살리신', '주 은혜 놀라워'], { ccli });
    const repeat = song('Grace!', GRACE, { ccli });

    // The last item holds the first three of the four lines in the long version. It adds nothing,
    // so it is skipped, although no stored version equals it.
    expect(await outcomeOf(short, long, korean, repeat)).toBe('new new new skipped');
    expect(await outcomeOf(repeat, korean, long, short)).toBe('skipped skipped skipped skipped');

    const versions = () =>
      SongLibraryClient.getAll().map(
        ({ id, slides }) => `${id} ${slides.map(({ lines }) => lines).slice(0, 2)}`,
      );
    const before = versions();
    // "Amen" comes after the two slides that versions() shows, so a correct refresh leaves those
    // strings as they were, while Korean words under an English song's id would change them.
    const revised = [korean, short, long].map((item) => ({ ...item, slides: [...item.slides, ['Amen']] }));
    expect(await outcomeOf(...revised)).toBe('updated updated updated');
    expect(versions()).toEqual(before);
  });

  it("takes a song that the church edited for each of that song's versions", async () => {
    await importSongs([song('Grace', GRACE, { ccli: '22025' })]);
    await SongLibraryClient.updateSong(onlySong().id, { artist: 'Our choir' });

    // The first item has other words under the same number, which would be new beside an unedited
    // song. The second has no number and matches by its title and words.
    expect(await outcomeOf(song('Grace', OTHER, { ccli: '22025' }), song('Grace', REVISED))).toBe(
      'skipped skipped',
    );
  });

  it('names the one song that could not be saved, and saves the rest of its batch', async () => {
    // Bound before the spy takes its place, so that the mock can reach the real method without
    // calling itself.
    const saveAll = SongLibraryClient.saveAll.bind(SongLibraryClient);
    // Rejects any batch that contains "Bad", so "Abide" is stored only if it is also saved apart
    // from it.
    vi.spyOn(SongLibraryClient, 'saveAll').mockImplementation((songs) =>
      songs.some(({ title }) => title === 'Bad') ? Promise.reject(new Error('Disk full')) : saveAll(songs),
    );

    expect(await importSongs([song('Bad'), song('Abide', OTHER)])).toMatchObject({
      imported: 1,
      failedTitles: ['Bad'],
    });
    expect(onlySong().title).toBe('Abide');
  });
});

describe('decks', () => {
  it('keeps apart decks of like titles, at the first import and the next', async () => {
    // The first two have the same words and differ only in the numbers of their titles, "3 16" and
    // "3 17". Among the notices the title is the same and the words decide, so only the last, a
    // repeat, is skipped.
    const decks = [
      deck('John 3:16'),
      deck('John 3:17'),
      deck('John 3:16 ESV', REVISED),
      deck('Notices'),
      deck('Notices', OTHER),
      deck('Notices', OTHER),
    ];
    expect(await outcomeOf(...decks)).toBe('new new new new new skipped');

    const contents = () => new Map(SlideLibraryClient.getAll().map(({ id, content }) => [id, content]));
    const before = contents();
    // Reversed, so that the result cannot depend on meeting the decks in the order in which they
    // were stored.
    await importSongs(decks.toReversed());
    expect(contents()).toEqual(before);
  });

  it("replaces last week's notices in the design that was chosen for them, but comes beside those that were edited", async () => {
    const week = (news: string) => deck('Notices', [...GRACE, news]);
    await importSongs([week('Picnic')]);
    const id = SlideLibraryClient.getAll()[0]?.id ?? '';
    // The preset is no part of the fingerprint, so the deck still counts as unedited and can be
    // refreshed.
    await SlideLibraryClient.update(id, { presetId: 'ours' });
    expect(await outcomeOf(week('Choir'))).toBe('updated');
    expect(SlideLibraryClient.get(id)).toMatchObject({
      presetId: 'ours',
      slides: [{}, {}, {}, { text: 'Choir' }],
    });

    const edited = await editFirstSlide(id);
    // "Choir" still matches the fingerprint of the edited deck, so it is skipped. "Baptism"
    // matches neither words nor fingerprint and becomes a second deck, and that unedited one is
    // what "Harvest" then replaces.
    expect(await outcomeOf(week('Choir'))).toBe('skipped');
    expect(await outcomeOf(week('Baptism'))).toBe('new');
    expect(await outcomeOf(week('Harvest'))).toBe('updated');
    expect(SlideLibraryClient.get(id)?.slides).toEqual(edited);
  });

  it('marks Scripture to stay on this computer, and leaves an edited deck alone', async () => {
    await importSongs([deck('Psalm 23')]);
    const [stored] = SlideLibraryClient.getAll();
    expect(stored?.slides?.[0]?.metadata).toMatchObject({
      keepOnThisComputer: true,
      elements: [{ reference: 'Psalm 23' }],
    });
    expect(await outcomeOf(deck('Psalm 23'))).toBe('skipped');
    // The title is the same, but a deck is refreshed only by the program it came from, and the
    // words differ, so this one is new.
    expect(await outcomeOf({ ...deck('Psalm 23', OTHER), sourceApp: 'pptx' })).toBe('new');
    expect(await outcomeOf(deck('Psalm 23', OTHER.concat(GRACE)))).toBe('updated');
    const idsOf = (slides: SlideSection[] = []) => slides.map(({ id }) => id);
    // The new line comes first, so the three old slides move down by one and must keep their ids.
    expect(idsOf(SlideLibraryClient.get(stored?.id ?? '')?.slides).slice(1)).toEqual(idsOf(stored?.slides));

    await editFirstSlide(stored?.id ?? '');
    expect(await outcomeOf(deck('Psalm 23', OTHER.concat(GRACE)))).toBe('skipped');
  });
});
