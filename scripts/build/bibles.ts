/*
 * Writes the King James text of the kjv package into KJV.sqlite. A generator splits each key of
 * the source into book, chapter and verse, cleans the text and yields one verse at a time to the
 * writer.
 */
import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { writeBibleFile } from '@backend/services/bible/writeBibleFile';

/**
 * The first group is greedy and takes names with digits and spaces: "1 John 3:16" gives "1 John",
 * 3 and 16.
 */
const VERSE_KEY = /^(.+) (\d+):(\d+)$/;

/** Writes the bundled translations into a folder. */
export function buildBibles(folder: string): void {
  const path = join(folder, 'KJV.sqlite');
  mkdirSync(folder, { recursive: true });
  // An earlier file is removed so that the writer starts afresh; with force, a missing one is no
  // error.
  rmSync(path, { force: true });
  writeBibleFile(path, { name: 'King James Version' }, kingJamesVerses());
}

function* kingJamesVerses() {
  const source = createRequire(import.meta.url).resolve('kjv/json/verses-1769.json');
  const texts: Record<string, string> = JSON.parse(readFileSync(source, 'utf8'));

  for (const [key, text] of Object.entries(texts)) {
    // A key of another form leaves book undefined, and the check below then stops the build
    // instead of dropping a verse.
    const [, book, chapter, verse] = VERSE_KEY.exec(key) ?? [];
    if (!book) throw new Error(`Unexpected verse key: ${key}`);

    yield {
      book: book === "Solomon's Song" ? 'Song of Solomon' : book,
      chapter: Number(chapter),
      verse: Number(verse),
      // "#" opens a paragraph and brackets mark the translators' italics; neither belongs on a screen.
      text: text
        .replace(/[#[\]]/g, '')
        .replace(/\s+/g, ' ')
        .trim(),
    };
  }
}
