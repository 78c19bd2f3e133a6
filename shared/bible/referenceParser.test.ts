/*
 * Checks the whole path from a typed citation to its normal form: decoration stripped, book
 * resolved, numbers read, result written out again. Tables pair one expected form with many
 * spellings, so a new spelling is one more entry in a row. Other cases cover what must be refused,
 * which books are then offered, and that normal forms survive a second reading.
 */
import * as fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { BIBLE_BOOKS } from './books';
import { formatCitation } from './passage';
import { referenceTranslationCode } from './referenceDecoration';
import { isSamePassage, parseReference } from './referenceParser';

/**
 * Gives the first place only, so "John 3:16, 18-20" reads as "John 3:16"; a failed parse gives
 * null.
 */
function read(text: string): string | null {
  const parsed = parseReference(text);
  return parsed.success ? parsed.reference.normalized : null;
}

describe('parseReference', () => {
  it.each([
    [
      'John 3:16',
      ['jhon 3 16', 'jn3.16', 'JOHN 3v16', 'John chapter 3, verse 16', 'St. John 3:16a', 'John 3:16, 18-20'],
    ],
    ['John 3:16', ['“John 3:16”', '— John 3:16 (New King James)', 'John 3:16 niv', 'John 3:16 - XYZ-2']],
    ['John 3:16-18', ['john 3 16 18', 'John 3:16 – 18', 'John 3 verses 16 through 18', 'John 3:16-3:18']],
    ['1 John 1:9', ['1 Jn 1:9', 'I John 1:9', 'First John 1:9', '1st john 1 9', '1john1:9']],
    ['1 Chronicles 16', ['1 Ch 16', '1 chron. ch 16']],
    ['Philippians 4:13', ['phillipians 4:13', 'Phil 4:13', 'filipians 4 13']],
    ['Isaiah 40', ['Is 40', 'isiah 40', 'Isaiah 40:']],
    ['Psalm 23', ['Psalms 23', 'ps23', 'pslam 23']],
    ['Psalms 1-2', ['Psalm 1-2']],
    ['Romans 8:38-9:2', ['Rom 8:38-9:2', 'romans 8 38 to 9 2']],
    ['Song of Solomon 2:4', ['Song of Songs 2:4', "Solomon's Song 2:4"]],
    ['Jude 1:24-25', ['Jude 24-25', 'Jude 1:24-25']],
    ['3 John 1:4', ['III John 4']],
    ['Habakkuk 2', ['habbakuk 2']],
    ['Ecclesiastes 3', ['eclesiastees 3']],
  ])('reads %s however it is written', (expected, spellings) => {
    expect(spellings.map(read)).toEqual(spellings.map(() => expected));
  });

  // A comma can part chapter from verse or verse from verse. After a comma sign, a range may reach
  // only the next chapter: "52,13-53,12" ends in chapter 53, but in "3,16-18,20" the 18 is beyond
  // chapter 4, so it stays a verse and 20 becomes a second place.
  it.each([
    [
      'Isaiah 61:1-4, 8-11',
      ['Isaiah 61:1-4, 8-11', 'Isaiah 61:1-4; 8-11', 'Isaiah 61,1-4.8-11', 'Isa 61.1-4 & 8-11'],
    ],
    [
      'Genesis 1:1-5; 2:3',
      ['Genesis 1:1-5; 2:3', 'Genesis 1.1-5; 2.3', 'Gen 1:1-5, 2:3', 'Genesis 1:1-5 and 2:3'],
    ],
    ['Luke 1:26-38, 46', ['Luke 1:26-38; 46', 'Luke 1:26-38.46', 'Luke 1.26-38.46', 'Luke 1:26-38, 46b']],
    ['Psalm 23, 24', ['Psalm 23, 24', 'Psalm 23 & 24', 'Psalms 23 and 24']],
    ['Psalm 23, 24:1-3', ['Psalm 23, 24:1-3']],
    ['John 3:16', ['John 3,16', 'John 3;16', 'John 3:16,']],
    ['Isaiah 52:13-53:12', ['Isaiah 52.13-53.12', 'Isaiah 52,13-53,12']],
    ['Matthew 5:1-12', ['Mt. 5, 1-12', 'Matthew 5.1-12']],
    ['John 3:16-18, 20', ['John 3,16-18,20', 'John 3 16-18, 20']],
    ['Jude 1:3, 5', ['Jude 3, 5', 'Jude 1:3,5']],
  ])('reads every place of %s, however they are parted', (expected, spellings) => {
    const cited = spellings.map((text) => {
      const parsed = parseReference(text);
      // The error text stands in for a citation, so a failing row shows why that spelling was
      // refused.
      return parsed.success ? formatCitation([parsed.reference, ...parsed.reference.others]) : parsed.error;
    });
    expect(cited).toEqual(spellings.map(() => expected));
  });

  it('knows every book by its name and by each short form', () => {
    for (const { name, aliases } of BIBLE_BOOKS) {
      // Aliases leave out the book's number, so it is taken from the name: "1 Samuel" and "sm"
      // make "1 sm".
      for (const form of [name, ...aliases.map((alias) => (name.match(/^\d /)?.[0] ?? '') + alias)]) {
        // Confidence 1 comes only from an exact match; a mere beginning scores 0.95. An alias
        // shared by two books of the same number would fail here for the later one.
        expect(parseReference(`${form} 1:1`), form).toMatchObject({
          reference: { book: name, confidence: 1 },
        });
      }
    }
  });

  // Refusals come from different stages: "Jo" fits several books, "Love" is two letters from
  // "Luke" where one is allowed, 0 is no chapter, and 18-16 runs backwards. The padded "John 3"
  // fails on length alone, which is measured before trimming.
  it.each([
    '',
    'John',
    '3:16',
    'John 0',
    'John 3:18-16',
    'John 4:1-3:2',
    'John 3:16 for God so loved',
    'Love 1',
    'Verse 2',
    'Chorus 1',
    'Hosanna 2',
    'Amen 1',
    'Hymn 23',
    'Make 1',
    '10,000 Reasons',
    'Jo 3',
    'John 3'.padEnd(250),
  ])('does not take "%s" for a reference', (text) => {
    expect(read(text)).toBeNull();
  });

  // Without its number, "Corinthians" matches no unnumbered book, so the search widens to all
  // books and keeps catalogue order.
  it.each([
    ['Corinthians 13', ['1 Corinthians', '2 Corinthians']],
    ['Jud 3', ['Judges', 'Jude']],
    ['Hezekiah 3', []],
  ])('offers the likely books for "%s"', (text, suggestions) => {
    expect(parseReference(text)).toMatchObject({ success: false, suggestions });
  });

  it('never throws, and reads its own output back', () => {
    // Random strings seldom look like citations, so these pieces are mixed to get past the book's
    // name and into the reading of numbers.
    const piece = fc.constantFrom(
      'John',
      'Jude',
      'ps',
      '1',
      '3',
      '16',
      ' ',
      ':',
      '-',
      ',',
      '(',
      ')',
      'v',
      '"',
    );
    fc.assert(
      fc.property(fc.oneof(fc.string(), fc.string({ unit: piece })), (text) => {
        const normalized = read(text);
        // Refused text is skipped; text that is read must give a normal form that reads back as
        // itself.
        if (normalized) expect(read(normalized)).toBe(normalized);
      }),
      { numRuns: 2000 },
    );
  });
});

it('compares passages rather than spellings', () => {
  // A range that ends on its first verse is written as that verse, so both sides become "Psalm
  // 23:1".
  expect(isSamePassage('ps 23:1', 'Psalms 23:1-1')).toBe(true);
  expect(isSamePassage('John 3:16', 'John 3:17')).toBe(false);
});

// A lower-case last word counts only if it is a known code, so "nasb" is found and "again" is not.
// The "-1" behind the bracket is the mark of a copied name.
it.each([
  ['John 3:16 nasb', 'NASB'],
  ['Acts 3:1-10 (NASB)-1', 'NASB'],
  ['John 3:16 again', undefined],
])('finds the translation in "%s"', (text, code) => {
  expect(referenceTranslationCode(text)).toBe(code);
});
