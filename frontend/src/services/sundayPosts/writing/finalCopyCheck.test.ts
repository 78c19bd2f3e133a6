/*
 * Pins down when the final-copy check clears, warns or asks for a replacement. Each test goes
 * through one helper that builds a fresh checker over a small song library and fake Bible lookups,
 * so no cached answer leaks from one test to the next. The cases cover the run length that counts,
 * the exemptions, failing lookups and the cap on reasons.
 */
import type { SongData } from '@shared/song/song';
import { expect, it, test, vi } from 'vitest';
import { createFinalCopyCheck, type FinalCopyDependencies } from './finalCopyCheck';

/**
 * Serves both as the words of a library song and as the whole text of the fake public-domain
 * Bible.
 */
const PSALM = 'I will lift up mine eyes unto the hills';

/**
 * A slash between spaces marks a line break in the words, and the title doubles as the id.
 */
const song = (title: string, words: string, more: Partial<SongData> = {}): SongData => ({
  id: title,
  title,
  slides: [{ id: 'a', lines: words.split(' / ') }],
  ...more,
});

const LIBRARY = [
  song(
    'Morning Mercies Rise Over Every Mountain',
    'morning mercies rise over every mountain / carry us gently home again',
  ),
  song('Old Hymn', 'shelter from every stormy blast forever', { copyright: 'Public Domain' }),
  song('Psalm Song', PSALM),
];

function check(texts: string[], changes: Partial<FinalCopyDependencies> = {}, aired: object[] = []) {
  // Only the psalm is lowercased here, so the fake relies on the runs arriving in lower case.
  const appearsInPublicDomainBible = vi.fn(async (run: string) => PSALM.toLowerCase().includes(run));
  const judge = createFinalCopyCheck({
    librarySongs: () => LIBRARY,
    churchTranslations: () => ['KJV'],
    canReadTranslation: (code) => code === 'KJV',
    fetchVerseText: async () => 'For God so loved the world that he gave his Son',
    appearsInPublicDomainBible,
    ...changes,
  });
  const spans = texts.map((text) => ({ text, source: 'generated' as const }));
  return judge({ spans, airedVerses: () => aired as { reference: string; translation: string }[] });
}

// The first and third cases mark the border: "carry us gently home again" has five words and is
// replaced, while "carry us gently home" has four and passes.
it.each([
  ['five words of a song', 'May it carry us gently home again soon', 'replace'],
  ['words over two lines of it', 'every mountain: carry us gently', 'replace'],
  ['four words of it', 'May it carry us gently home soon', 'clear'],
  ['its title', 'We sang Morning Mercies Rise Over Every Mountain', 'clear'],
  ['a song in the public domain', 'A shelter from every stormy blast', 'clear'],
  ['a song that quotes a psalm', 'We will lift up mine eyes unto the hills', 'clear'],
  ['a verse with its reference', 'God so loved the world (John 3:16)', 'warn'],
  ['a reference alone', 'Read John 3:16 with us this week', 'clear'],
])('%s: "%s" is %s', async (_case, text, verdict) => {
  expect((await check([text])).verdict).toBe(verdict);
});

// The text cites nothing, so the match can come only from the aired list. The lowercase kjv also
// shows that codes are normalised before use.
it('credits the Bible words that it finds, also those that only aired', async () => {
  const aired = [{ reference: 'John 3:16', translation: 'kjv' }];
  expect(await check(['See how God so loved the world'], {}, aired)).toMatchObject({
    verdict: 'warn',
    reasons: [{ kind: 'bible_text', matchedRunWords: 5, suggestedCredit: '(John 3:16, KJV)' }],
  });
});

// The two cases take different paths, no readable translation at all and a fetch without text, and
// must end in the same label.
test.each([
  ['cannot be read', { canReadTranslation: () => false }],
  ['does not answer', { fetchVerseText: async () => null }],
])('a cited verse whose translation %s is a warning', async (_case, changes) => {
  const { verdict, reasons } = await check(['Read John 3:16 with us this week'], changes);
  expect([verdict, reasons.map(({ label }) => label)]).toEqual([
    'warn',
    ["John 3:16 (couldn't check the translation)"],
  ]);
});

it('takes the words for a song’s when the Bibles cannot be searched', async () => {
  // A rejected lookup must count against the words, so the psalm song loses the exemption it has
  // in the table above.
  const appearsInPublicDomainBible = () => Promise.reject(new Error('busy'));
  expect((await check([PSALM], { appearsInPublicDomainBible })).verdict).toBe('replace');
});

it('names the five worst reasons', async () => {
  // The index in each line keeps the seven songs apart, so there are seven matches to cut down to
  // five.
  const lines = Array.from({ length: 7 }, (_, index) => `rivers${index} of living water flow${index} gladly`);
  const librarySongs = () => lines.map((line, index) => song(`Song ${index}`, line));

  const { reasons } = await check([lines.join('. ')], { librarySongs });
  expect(reasons).toHaveLength(5);
});
