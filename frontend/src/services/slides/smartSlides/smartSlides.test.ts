/*
 * Exercises the path from notes to saved deck through the store, with the designer, the library
 * save and the Bible service replaced by stubs. The verse stub answers with the address as the
 * text, so the expected words show which verse landed on which slide. Particular verses stand for
 * special cases: one fails to load and another is absent from its translation. Each test sets the
 * designer's reply first and then reads the outcome from the store or the save call.
 */
import type { DesignedSlide, DesignReply } from '@cloud/slideDesigner';
import { beforeEach, expect, it, vi } from 'vitest';
import { bibleTextService } from '@/services/bible/bibleTextService';
import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import { chooseVerseTranslation, useSmartSlidesStore } from '@/stores/slides/smartSlidesStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { designSlides, leaveSmartSlides, takeChosenTranslations } from './smartSlides';

const state = useSmartSlidesStore.getState;
/**
 * One list per slide, with each element as its text and version. An element without words shows
 * just its version, and one without a version just its text.
 */
const words = () =>
  state().slides.map(({ elements }) => elements.map(({ text, version = '' }) => `${text} ${version}`.trim()));

const verse = (reference: string, text = ''): DesignedSlide['elements'][0] => ({
  type: 'scripture',
  text,
  reference,
  needs_lookup: true,
});
const point = (text: string): DesignedSlide['elements'][0] => ({ type: 'main_point', text });

const range = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, index) => first + index);

let save: ReturnType<typeof vi.spyOn>;
let requests: ReturnType<typeof vi.spyOn>;

beforeEach(() => {
  // Leaving comes before the notes are set, so that a session left over from the previous test
  // cannot affect them.
  leaveSmartSlides();
  useSmartSlidesStore.setState({ rawText: 'Notes' });
  useUnifiedStore.getState().bible.setSelectedVersion('HLT');
  save = vi.spyOn(SlideLibraryClient, 'save').mockResolvedValue(undefined);
  vi.spyOn(bibleTextService, 'getTranslation').mockImplementation((code = '') => ({
    code,
    name: code,
    source: 'online',
    capabilities: {
      isPublicDomain: false,
      requiresAttribution: true,
      requiresFumsReporting: true,
      canCommercialUse: true,
      offlineAvailable: false,
    },
  }));
  requests = vi
    .spyOn(bibleTextService, 'fetchPassageVerses')
    .mockImplementation(async (address, { translation = '' } = {}) => {
      // Addresses must arrive parsed; a string fails the test instead of being answered.
      if (typeof address === 'string') throw new Error('An address is exact');
      const { book, chapter, verseStart = 1, verseEnd = verseStart, endChapter = chapter } = address;
      // Verse 99 plays the request that fails.
      if (verseStart === 99) return { ok: false, error: { kind: 'network-error' } };

      // Across chapters the stub returns only the two end verses, both labelled with the first
      // chapter. That is why John 3:36-4:2 reads as "John 3:36 John 3:2" below.
      const numbers = endChapter === chapter ? range(verseStart, verseEnd) : [verseStart, verseEnd];
      const verses = numbers.map((verse) => {
        const text = `${book} ${chapter}:${verse}`;
        const record = { book, chapter, verseStart: verse, reference: text, text };
        return { ...record, translation: { code: translation, source: 'online' as const } };
      });
      // John 5:4 plays the verse that a translation leaves out: the request succeeds, but the
      // verse is not in it.
      return { ok: true, verse: verses.filter(({ reference }) => reference !== 'John 5:4') };
    });
});

/**
 * Also takes a promise, which lets a test hold the reply back until it chooses.
 */
function answerWith(reply: DesignReply | Promise<DesignReply>) {
  vi.stubGlobal('aiAPI', { designSlides: async () => reply });
}

it('gives each verse a slide of its own, once, and its words, with a request for each reading', async () => {
  answerWith({
    success: true,
    slides: [
      { elements: [point('Loved'), verse('John 3:16-18')] },
      { elements: [verse('John 3:17; 20')] },
      { elements: [point('Hidden'), verse('John 1:1')], muted: true },
      { elements: [verse('John 5:3-5')] },
      { elements: [verse('John 3:36-4:2')] },
      { elements: [verse('Jude 1:99')] },
      { elements: [verse('Psalm 23')] },
    ],
  });
  await designSlides();

  // John 3:17 is cited twice but appears once, and John 5:4 has no slide. The failed verse shows
  // only its version, the whole chapter shows its reference, and the hidden slide comes last,
  // unsplit but with its verse filled in.
  expect(words()).toEqual([
    ['Loved'],
    ['John 3:16 HLT'],
    ['John 3:17 HLT'],
    ['John 3:18 HLT'],
    ['John 3:20 HLT'],
    ['John 5:3 HLT'],
    ['John 5:5 HLT'],
    ['John 3:36 John 3:2 HLT'],
    ['HLT'],
    ['Psalm 23'],
    ['Hidden', 'John 1:1 HLT'],
  ]);
  // The six are John 3:16-18, 3:20, 5:3-5, 3:36-4:2, Jude 1:99 and John 1:1. Psalm 23 names no
  // verse and so takes no request.
  expect(requests).toHaveBeenCalledTimes(6);
  // Index 8 is the slide of the failed verse, counted from 0 in the list above.
  expect(state().slides[8]?.elements).toMatchObject([{ reference: 'Jude 1:99', textOmitted: true }]);
  expect(state().phase).toBe('translations');
});

it('saves the verses in the translations chosen for them', async () => {
  answerWith({ success: true, group_title: 'Love', slides: [{ elements: [verse('John 3:16-17')] }] });
  await designSlides();
  // The passage has been split by now, so index 1 is John 3:17, and only that verse changes its
  // translation.
  chooseVerseTranslation(state().slides[1]?.id ?? '', 'KJV');
  await takeChosenTranslations();

  expect(save.mock.lastCall).toMatchObject([
    { title: 'Love', slides: [{ metadata: { version: 'HLT' } }, { metadata: { version: 'KJV' } }] },
  ]);
  expect(state()).toMatchObject({ isOpen: false, slides: [], rawText: '' });
});

it('keeps what could not be saved, and drops what comes after the operator has left', async () => {
  answerWith({ success: true, slides: [{ elements: [point('One')] }] });
  // Only the next save fails; later ones resolve again.
  save.mockRejectedValueOnce(new Error('full'));
  await designSlides();
  expect(state()).toMatchObject({ phase: 'saveFailed', work: null });
  expect(words()).toEqual([['One']]);

  // The reply stays pending while the operator leaves, and is resolved only afterwards, so the
  // late slide must not reach the store.
  const reply = Promise.withResolvers<DesignReply>();
  answerWith(reply.promise);
  const designing = designSlides();
  leaveSmartSlides();
  reply.resolve({ success: true, slides: [{ elements: [point('Late')] }] });
  await designing;
  expect(state()).toMatchObject({ phase: 'notes', slides: [] });
});

// The long input is one character above the stated maximum, which pins the limit exactly.
it.each([
  ['', 'Please enter some text to process'],
  ['x'.repeat(100_001), 'Input is too long. Maximum is 100,000 characters (currently 100,001).'],
  ['Notes', 'Please sign in to use Zariz Avidiz.'],
])('refuses %.5j with its reason', async (rawText, error) => {
  useSmartSlidesStore.setState({ rawText });
  answerWith({ success: false, error: 'Smart features unavailable — check your internet connection.' });
  await designSlides();
  expect(state()).toMatchObject({ phase: 'notes', work: null, error });
});
