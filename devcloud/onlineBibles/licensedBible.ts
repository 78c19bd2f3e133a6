import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { BIBLE_BOOKS } from '@shared/bible/books';

interface Verse {
  book: string;
  chapter: number;
  verse: number;
  text: string;
}

/** Ends every verse of the licensed translation, so that its text can be told from any other wherever it turns up. */
export const LICENSED_MARKER = 'Luminora';

/** Made up. Its words are those of the King James Version. */
export const LICENSED_BIBLE = {
  id: 'harbour-light-1',
  code: 'HLT',
  name: 'Harbour Light Translation',
  copyright: 'Harbour Light Translation © 2024 Harbour Light Press. Used by permission.',
};

let texts: Record<string, string> | undefined;

function textAt(book: string, chapter: number, verse: number): string | undefined {
  texts ??= JSON.parse(
    readFileSync(createRequire(import.meta.url).resolve('kjv/json/verses-1769.json'), 'utf8'),
  );
  const name = book === 'Song of Solomon' ? "Solomon's Song" : book;
  const text = texts?.[`${name} ${chapter}:${verse}`];
  // "#" opens a paragraph and brackets mark the translators' italics.
  return text && `${text.replace(/[#[\]]/g, '').trim()} ${LICENSED_MARKER}.`;
}

export function versesOfChapter(book: string, chapter: number): Verse[] {
  const verses: Verse[] = [];
  for (let verse = 1; ; verse++) {
    const text = textAt(book, chapter, verse);
    if (!text) return verses;
    verses.push({ book, chapter, verse, text });
  }
}

/** The verses with all of these words. */
export function findVerses(words: string, limit: number): Verse[] {
  const wanted = words
    .toLowerCase()
    .split(/[^\p{L}]+/u)
    .filter(Boolean);
  const found: Verse[] = [];

  for (const { name, chapters } of BIBLE_BOOKS) {
    for (let chapter = 1; chapter <= chapters; chapter++) {
      const matches = versesOfChapter(name, chapter).filter(({ text }) => {
        const spoken = new Set(text.toLowerCase().split(/[^\p{L}]+/u));
        return wanted.every((word) => spoken.has(word));
      });
      found.push(...matches);
      if (found.length >= limit) return found.slice(0, limit);
    }
  }
  return found;
}
