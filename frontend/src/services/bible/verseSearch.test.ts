/*
 * Checks how loosely typed citations are read, against a fake in which each chapter has eight
 * verses.
 */
import { formatReference } from '@shared/bible/passage';
import { expect, it, vi } from 'vitest';
import { bibleTextService } from './bibleTextService';
import { searchVerses } from './verseSearch';

const CHAPTER_LENGTH = 8;

// A single f adds one verse, while ff runs to the end of the chapter, so from verse 8 it stays at
// 8. Where two places are typed, the second is only named as left out.
it.each<[query: string, passage: string, leftOut?: string]>([
  ['1. Cor 13,4', '1 Corinthians 13:4'],
  ['3.John 4', '3 John 1:4'],
  ['John 3:6 and 7', 'John 3:6', 'John 3:7'],
  ['Ps 121:1f', 'Psalm 121:1-2'],
  ['Ps 121,1ff.', 'Psalm 121:1-8'],
  ['Ps 121:8 ff', 'Psalm 121:8'],
  ['Ps 121:1f and 5ff', 'Psalm 121:1-2', 'Psalm 121:5'],
])('reads "%s"', async (query, passage, leftOut) => {
  vi.spyOn(bibleTextService, 'fetchPassageVerses').mockImplementation(async (address) => {
    if (typeof address === 'string') throw new Error('Expected an address');
    // A start without an end means that one verse; no start at all means verses 1 to 8.
    const { book, chapter, verseStart = 1, verseEnd = address.verseStart ?? CHAPTER_LENGTH } = address;
    const verse = Array.from({ length: verseEnd - verseStart + 1 }, (_, index) => ({
      ...{ book, chapter, verseStart: verseStart + index, reference: '', text: '' },
      translation: { code: 'KJV', source: 'local' as const },
    }));
    return { ok: true, verse };
  });

  const result = await searchVerses(query, 'KJV');
  if (result.kind !== 'passage') throw new Error(`Not read as a passage: ${result.kind}`);
  expect([formatReference(result.address), result.leftOut]).toEqual([passage, leftOut]);
});
