/*
 * Checks that a verse whose words arrive late does not push aside what the operator chose since.
 * The passage lookup is replaced by promises that stay open until `answer` is called, so each test
 * decides when and in which order the words come.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { bibleTextService, type VerseRecord } from '@/services/bible/bibleTextService';
import { presentSlide } from '@/services/live/pipeline/presentSlide';
import { liveSlideId, textSlideFields } from '@/services/live/testing/service';
import { startWithOutputs } from '@/stores/live/testing/frames';
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { DropSlideData } from '@/utils/timeline/drag/dropSlideData';
import { showCardNow } from './cardActions';

const KJV = { code: 'KJV', source: 'local' } as const;
const verse = (number: number): DropSlideData => ({
  kind: 'verse',
  ref: `John 4:${number}`,
  text: 'Words of another translation',
  version: 'NIV',
});

/** Answers only when it is told to, as a slow network does. */
let answer: (reference: string) => void;

beforeEach(() => {
  startWithOutputs();
  vi.stubGlobal('aiAPI', { recordNavigation: async () => {} });

  // Keeps the resolver of each lookup by its reference. The text sent back is the reference
  // itself, which lets a test recognise the verse by its content.
  const asked = new Map<unknown, (verses: VerseRecord[]) => void>();
  answer = (reference) =>
    asked.get(reference)?.([
      { book: 'John', chapter: 4, verseStart: 1, reference, text: reference, translation: KJV },
    ]);
  vi.spyOn(bibleTextService, 'getTranslation').mockImplementation(vi.fn().mockReturnValue(KJV));
  vi.spyOn(bibleTextService, 'fetchPassageVerses').mockImplementation(
    (reference) => new Promise((resolve) => asked.set(reference, (verse) => resolve({ ok: true, verse }))),
  );
});

it('leaves the screens to the slide that the operator went on to while the words of a verse were awaited', async () => {
  // Left open on purpose, so that the next slide goes live in between. No other card is asked for,
  // so only the changed `picked` can hold this verse back.
  const showing = showCardNow(verse(1));
  await presentSlide({ id: 'next', kind: 'slide', presetId: '', ...textSlideFields('next') }, undefined, {
    operator: { userId: null },
  });
  answer('John 4:1');
  await showing;

  expect(liveSlideId()).toBe('next');
});

it.each([
  [1, 2],
  [2, 1],
])('shows the verse that was asked for last, whichever comes first (%i, %i)', async (...order) => {
  // Both are asked for before either is answered, which makes verse 2 the latest.
  const showing = [showCardNow(verse(1)), showCardNow(verse(2))];
  for (const number of order) {
    answer(`John 4:${number}`);
    // Each is finished before the next is answered. With the order 2, 1, verse 2 is already
    // showing when the words of verse 1 arrive, and those must be dropped.
    await showing[number - 1];
  }

  expect(useUnifiedStore.getState().live.current?.content).toBe('John 4:2');
});
