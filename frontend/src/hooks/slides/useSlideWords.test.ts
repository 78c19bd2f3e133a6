/*
 * Gives the hook two verse slides without text, one after the other, with a stubbed Bible service
 * that answers with words naming the reference asked for. That makes it visible which verse the
 * shown words belong to.
 */
import { renderHook, waitFor } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { bibleTextService } from '@/services/bible/bibleTextService';
import { createVerseSlide } from '@/utils/timeline/createVerseSlide';
import { useSlideWords } from './useSlideWords';

it('shows the words of each verse that came without them, and never those of the one before', async () => {
  const wordless = (reference: string) => ({
    ...createVerseSlide({ text: '', reference, version: 'NIV', presetId: '', translationSource: 'online' }),
    textOmitted: true,
  });
  const translation = { code: 'NIV', source: 'online' } as const;
  vi.spyOn(bibleTextService, 'fetchPassageVerses').mockImplementation(async (reference) => {
    const verse = { book: 'John', chapter: 3, verseStart: 16, reference: '', translation };
    return { ok: true, verse: [{ ...verse, text: `Words of ${reference}` }] };
  });

  const { result, rerender } = renderHook(useSlideWords, { initialProps: wordless('John 3:16') });
  await waitFor(() => expect(result.current.content).toBe('Words of John 3:16'));
  // Once the words are in, the slide no longer counts as lacking them.
  expect(result.current.textOmitted).toBeUndefined();

  rerender(wordless('John 3:17'));
  // The words found are still those of John 3:16, whose address does not match, so the new slide
  // is returned as it came.
  expect(result.current.textOmitted).toBe(true);
  await waitFor(() => expect(result.current.content).toBe('Words of John 3:17'));
});
