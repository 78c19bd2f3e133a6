/*
 * Runs the refresh of stored online verses against the real stores, with a fake clock and a fake
 * in place of the fetch. A test fills the timeline with openService, starts a run with refresh,
 * and reads the slides back by id. The fake builds its answer from the verse range it is asked
 * for, so the words on a slide tell which verses it was given. An answer can also be held back,
 * which lets a test change the store in the middle of a run.
 */
import { DAY_MS } from '@shared/utils/durations';
import { beforeEach, expect, it, type MockInstance, vi } from 'vitest';
import { useAccountStore } from '@/stores/account/accountStore';
import { canUndoTimeline, clearTimelineHistory } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createVerseSlide } from '@/utils/timeline/createVerseSlide';
import { bibleTextService, type FetchResult } from './bibleTextService';
import { refreshStaleScriptureIfReady } from './refreshStaleScripture';

const NOW = Date.UTC(2026, 2, 1);
const OFFLINE: FetchResult<never> = { ok: false, error: { kind: 'network-error' } };
const daysAgo = (days: number) => new Date(NOW - days * DAY_MS).toISOString();
const slideOf = (id: string) => useUnifiedStore.getState().timeline.slides.get(id);
const textOf = (id: string) => slideOf(id)?.content;

let fetchPassageVerses: MockInstance<typeof bibleTextService.fetchPassageVerses>;

beforeEach(() => {
  vi.useFakeTimers({ now: NOW });
  fetchPassageVerses = vi.spyOn(bibleTextService, 'fetchPassageVerses');
  // A string reference is answered as Romans 8, verses 1 to 3, whatever it says; an address gets
  // the verses from its start to its end.
  fetchPassageVerses.mockImplementation(async (reference, { translation = '' } = {}) => {
    const {
      book,
      chapter,
      verseStart = 1,
      verseEnd = 3,
    } = typeof reference === 'string' ? { book: 'Romans', chapter: 8 } : reference;
    const verses = Array.from({ length: verseEnd - verseStart + 1 }, (_, index) => verseStart + index);
    // A request for GONE is answered in KJV, so the refresh has to throw that answer away.
    const code = translation === 'GONE' ? 'KJV' : translation;

    return {
      ok: true,
      verse: verses.map((verse) => ({
        book,
        chapter,
        verseStart: verse,
        reference: '',
        text: ` New ${verse}. `,
        translation: { code, source: 'online' },
        fumsToken: `token-${verse}`,
        fetchedAt: daysAgo(0),
      })),
    };
  });
  // The refresh turns a call away before any fetch unless all three of these are in place.
  useAccountStore.setState({
    authStatus: 'ready',
    currentUser: { uid: 'ruth', role: 'admin', avatar: null },
    sessionIdTokenSentToMain: true,
  });
  // Vitest runs a function returned from beforeEach after the test, as its clean-up.
  return () => vi.useRealTimers();
});

/** Each verse by its id: its reference, the days since it was fetched, and its translation. */
function openService(verses: Record<string, [reference: string, age: number, version?: string]>) {
  const slides = Object.entries(verses).map(([id, [reference, age, version = 'HLT']]) =>
    createVerseSlide({
      id,
      reference,
      version,
      text: 'Old.',
      presetId: 'scripture',
      translationSource: 'online',
      fetchedAt: daysAgo(age),
    }),
  );
  useUnifiedStore.getState().timeline.replaceTimeline({
    timelineOrder: Object.keys(verses),
    slides: new Map(slides.map((slide) => [slide.id, slide])),
    groups: new Map(),
  });
  // With the history emptied here, an undo step found later can only come from the refresh.
  clearTimelineHistory();
}

async function refresh() {
  refreshStaleScriptureIfReady('pull');
  // The refresh hands back no promise to wait for, so moving the clock on also lets its pending
  // work settle.
  await vi.advanceTimersByTimeAsync(1000);
}

it('asks once for all old verses of a chapter, and leaves no undo step', async () => {
  // An age of 23 days is due and 22.9 is not. The first two share translation and chapter, so they
  // become one request from 16 to 20. GONE makes a group of its own although it is in the same
  // chapter.
  openService({
    single: ['John 3:16', 23],
    range: ['John 3:18-20', 40],
    fresh: ['John 3:21', 22.9],
    other: ['John 4:1', 23],
    chapter: ['Romans 8', 23],
    unlike: ['John 3:17', 23, 'GONE'],
  });
  await refresh();

  expect(fetchPassageVerses.mock.calls.map(([reference]) => reference)).toMatchObject([
    { chapter: 3, verseStart: 16, verseEnd: 20 },
    { chapter: 4, verseStart: 1, verseEnd: 1 },
    'Romans 8',
    { chapter: 3, verseStart: 17, verseEnd: 17 },
  ]);
  // The joint answer also holds verse 17, which neither of the two slides asked for, so it must
  // not show up in their text.
  expect(['single', 'range', 'fresh', 'other', 'chapter', 'unlike'].map(textOf)).toEqual([
    'New 16.',
    'New 18. New 19. New 20.',
    'Old.',
    'New 1.',
    'New 1. New 2. New 3.',
    'Old.',
  ]);
  // The token belongs to the first verse of the slide itself, 18, and not to the first of the
  // joint answer, 16.
  expect(slideOf('range')).toMatchObject({
    metadata: { scriptureFetchedAt: daysAgo(0) },
    payload: {
      fumsToken: 'token-18',
      fields: expect.arrayContaining([
        { role: 'verse', text: 'New 18. New 19. New 20.' },
        { role: 'verse-address', text: 'John 3:18-20' },
      ]),
    },
  });
  expect(canUndoTimeline()).toBe(false);
});

/** Holds the next answer back until the returned function is called. */
function holdAnswer() {
  const answer = fetchPassageVerses.getMockImplementation();
  const held = Promise.withResolvers<void>();
  // Only the next call waits; those after it get the standing answer at once.
  fetchPassageVerses.mockImplementationOnce(async (...request) => {
    await held.promise;
    return answer?.(...request) ?? OFFLINE;
  });
  return async () => {
    held.resolve();
    await vi.advanceTimersByTimeAsync(1000);
  };
}

it('never touches what is live, nor what was changed meanwhile', async () => {
  // The last two end up in one request, for verses 2 to 3, so a single held answer covers both.
  openService({ live: ['John 1:1', 30], soonLive: ['John 1:2', 30], edited: ['John 1:3', 30] });
  const show = (id: string) => {
    const slide = slideOf(id);
    if (slide) useUnifiedStore.getState().live.setCurrent(slide);
  };
  show('live');
  const answer = holdAnswer();
  await refresh();
  // This slide was collected while it was not live, so only the second check, just before writing,
  // can spare it.
  show('soonLive');
  useUnifiedStore.getState().timeline.updateSlide('edited', { content: 'Mine.' });
  await answer();

  expect(['live', 'soonLive', 'edited'].map(textOf)).toEqual(['Old.', 'Old.', 'Mine.']);
  useUnifiedStore.getState().live.clearLive();
});

it('runs once more for any number of calls during a run', async () => {
  openService({ verse: ['John 1:1', 30] });
  // A failed answer leaves the slide old, so the second run finds it due again and its fetch can
  // be counted.
  fetchPassageVerses.mockResolvedValue(OFFLINE);
  const answer = holdAnswer();
  // The first call starts the run and hangs on the held answer; the other three together ask for
  // one more, which makes two fetches and not four.
  for (let call = 0; call < 4; call++) await refresh();
  await answer();

  expect(fetchPassageVerses).toHaveBeenCalledTimes(2);
});
