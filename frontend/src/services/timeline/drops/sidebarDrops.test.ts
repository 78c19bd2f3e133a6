/*
 * Checks what dropped library items do to the timeline: which are let in, what the new slides
 * hold, and which toast appears when nothing is added. Each test starts from the service "a G(x,y)
 * b", with G a scripture group, and then looks at the sketch, the slides or the toast. Spies stand
 * in for the song library and the Bible service where a test needs versions or verses.
 */
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { bibleTextService, type VerseRecord } from '@/services/bible/bibleTextService';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { setShow } from '@/stores/live/showStore';
import { useGroupExpansionQueue } from '@/stores/timeline/groupExpansionQueue';
import { openService, shownToast, sketch, timeline } from '@/stores/timeline/testing/service';
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { DropSlideData } from '@/utils/timeline/drag/dropSlideData';
import { addDropDataToTimeline } from './addToTimeline';
import { browserItemToSlideData } from './browserItemToSlideData';
import { dropSidebarItemIntoGroup } from './sidebarDrops';
import { prepareVerseDropData } from './verseText';

const photo: DropSlideData = { kind: 'media', relPath: 'media/a.jpg' };
const verse: DropSlideData = { kind: 'verse', ref: 'John 11:35', text: 'Jesus wept.' };

/**
 * New slides have random ids of 36 characters, which are replaced to make the sketch comparable.
 */
const sketchWithNew = () => sketch().replace(/[\da-f-]{36}/g, 'new');

beforeEach(() => openService('a G(x,y) b', { groups: { G: { kind: 'SCRIPTURE' } } }));

it('lets only a verse into a scripture group, and asks for the group to open', () => {
  // Both drops aim at index 1, so the single "new" between x and y shows that the photo was turned
  // away.
  dropSidebarItemIntoGroup(photo, 'G', 1);
  dropSidebarItemIntoGroup(verse, 'G', 1);

  expect(sketchWithNew()).toBe('a G(x,new,y) b');
  expect(useGroupExpansionQueue.getState().hasPendingExpansion('G')).toBe(true);
});

it('gives a dropped text slide a design and its words, with the title only once', async () => {
  // The first line of the content repeats the title, and the last ends in a space; the expected
  // body is just "Coffee afterwards".
  const item = { id: 'deck', kind: 'slide', title: 'Welcome', content: 'Welcome\nCoffee afterwards ' };
  await addDropDataToTimeline(browserItemToSlideData({ item, sourceType: 'sidebar' }), { index: 0 });

  expect(timeline().getSlideV3(timeline().timelineOrder[0] ?? '')).toMatchObject({
    presetId: 'builtin-slide',
    metadata: { sourceDeckId: 'deck' },
    payload: { fields: expect.arrayContaining([{ role: 'slide-body', text: 'Coffee afterwards' }]) },
  });
});

it.each<[string, DropSlideData, boolean, string]>([
  ['a verse without text', { ...verse, text: ' ' }, false, 'Could not add that to the service'],
  [
    'a group without its children',
    { type: 'GROUP', kind: 'slide' },
    false,
    'Could not add that to the service',
  ],
  ['a song that the store refuses', { type: 'Songs', title: 'Hymn' }, true, 'Could not create song group'],
])('says so when %s cannot be added', async (_, data, isHydrating, message) => {
  // Hydrating makes the store refuse the song. The other two rows fail before they reach the
  // store.
  useUnifiedStore.setState({ timeline: { ...timeline(), isHydrating } });

  // The status differs by row, "invalid" for the first two and "failed" for the song, so only
  // "inserted" is ruled out.
  expect((await addDropDataToTimeline(data)).status).not.toBe('inserted');
  expect([sketch(), shownToast()?.message]).toEqual(['a G(x,y) b', message]);
});

it.each([
  ['asks for the version of a song', null, true],
  [
    'takes the default version while a show is under way',
    { shownAt: Date.now(), screensClosedAt: null },
    false,
  ],
])('%s', async (_, show, asks) => {
  setShow(show);
  // The show is shared state and would otherwise carry over into later tests.
  onTestFinished(() => setShow(null));
  const slides = [{ id: '1', lines: ['La'] }];
  // Two versions, because the picker is offered only for more than one.
  const versions = ['Original', 'Short'].map((name) => ({ id: name.toLowerCase(), name, slides }));
  vi.spyOn(SongLibraryClient, 'getSong').mockReturnValue({ id: 'song', title: 'Hymn', slides, versions });

  await addDropDataToTimeline({
    type: 'Songs',
    title: 'Hymn',
    songData: { id: 'song', title: 'Hymn', slides },
  });
  // The picker opens after two animation frames, about 33 ms at 60 Hz. Without this wait, the case
  // that expects no picker would pass too early to prove anything.
  await new Promise((resolve) => setTimeout(resolve, 60));
  expect(useUnifiedStore.getState().modals.songVersionPickerGroupId !== null).toBe(asks);
  useUnifiedStore.getState().modals.closeSongVersionPicker();
});

describe('verses of another translation than the selected one', () => {
  // Every value is recognisable as old, so a leftover can be found by a search through the
  // finished slides.
  const borrowed = { text: 'Old words', version: 'NIV', copyright: 'Old notice', fums_token: 'old-token' };
  // The two verses lie in different chapters, which makes the request carry an endChapter.
  const positions = [
    [3, 36],
    [4, 1],
  ] as const;
  const passage: DropSlideData = {
    type: 'GROUP',
    kind: 'SCRIPTURE',
    title: 'John 3:36-4:1',
    children: positions.map(([chapter, verse]) => ({
      ...borrowed,
      id: `${verse}`,
      ref: `John ${chapter}:${verse}`,
      metadata: { book: 'John', chapter, verse },
    })),
  };

  // `count` says how many of the two verses can be had: with 1, John 4:1 is missing.
  function stockBible(count: number, source: 'local' | 'online' = 'local') {
    const translation = { code: 'KJV', source } as const;
    const stock = positions.slice(0, count).map(
      ([chapter, verseStart]): VerseRecord => ({
        book: 'John',
        chapter,
        verseStart,
        reference: `John ${chapter}:${verseStart}`,
        text: `Verse ${verseStart}`,
        translation,
      }),
    );

    // Whatever code is asked for, the answer is KJV, so the NIV verses count as another
    // translation.
    vi.spyOn(bibleTextService, 'getTranslation').mockImplementation(vi.fn().mockReturnValue(translation));
    // A string gets just the verse with that reference; a range gets the whole stock, whatever its
    // bounds.
    return vi.spyOn(bibleTextService, 'fetchPassageVerses').mockImplementation(async (asked) => ({
      ok: true,
      verse: stock.filter(({ reference }) => typeof asked !== 'string' || asked === reference),
    }));
  }

  it('are fetched again, a passage in one go, and keep nothing of the old one', async () => {
    const fetchPassage = stockBible(2);
    await addDropDataToTimeline(passage);
    // Exactly one call: the passage fills both verses, so none is asked for singly.
    expect(fetchPassage.mock.calls).toEqual([
      [{ book: 'John', chapter: 3, verseStart: 36, endChapter: 4, verseEnd: 1 }, { translation: 'KJV' }],
    ]);

    // prepareVerseDropData must come first. It changes `single` in place, while adding a single
    // verse fetches nothing.
    const single: DropSlideData = { ...borrowed, kind: 'verse', ref: 'John 4:1' };
    await prepareVerseDropData(single);
    await addDropDataToTimeline(single);

    const added = [...timeline().slides.values()].filter((slide) => slide.kind === 'verse');
    // The first two come from the passage, the last from the single verse.
    expect(added.map((slide) => slide.content)).toEqual(['Verse 36', 'Verse 1', 'Verse 1']);
    expect(JSON.stringify(added)).not.toMatch(/NIV|Old |old-token/);
  });

  it('are announced at once when their words come over the internet', async () => {
    stockBible(2, 'online');

    const single: DropSlideData = { ...borrowed, kind: 'verse', ref: 'John 4:1' };
    for (const add of [() => addDropDataToTimeline(passage), () => prepareVerseDropData(single)]) {
      // Not awaited yet, because the notice has to be there before the words arrive and gone once
      // they have.
      const adding = add();
      expect(shownToast()?.message).toMatch(/^Getting the words of John/);
      await adding;
      expect(shownToast()).toBeUndefined();
    }
  });

  it('are not added at all when one cannot be had', async () => {
    stockBible(1);

    expect(await addDropDataToTimeline(passage)).toEqual({ status: 'failed' });
    expect(sketch()).toBe('a G(x,y) b');
    // The translation is local here, so the advice is the general one that starts with "Check".
    expect(shownToast()?.description).toMatch(/^John 4:1 couldn't be loaded, so nothing was added\. Check/);
  });
});
