/*
 * Holds the coding rules to fixed results, because the relay must reach the same codes by itself.
 * Known codes come first, then the splitting of text into words, the choice of keywords and
 * anchors, the verse fingerprint, and last a whole follower context, which must carry no plain
 * word.
 */
import { tokenizeFollowerWord } from '@shared/autopilot/tokenizeFollowerWord';
import { describe, expect, it, test } from 'vitest';
import {
  charNormalize,
  encodeHintFingerprint,
  encodeSlide,
  extractKeywords,
  followerWordCoder,
  hashFollowerTrigram,
  slideWordCoder,
  tokenizeSlide,
} from './autopilotHash';
import { encodeFollowerContext } from './encodeContext';

const KEY = '0123456789abcdef'.repeat(4);

// Made with `printf %s lord | openssl dgst -sha256 -mac HMAC -macopt key:$KEY`, since the relay must get the same.
test('codes are those that the relay works out', () => {
  expect(encodeSlide('Lord', slideWordCoder(KEY)).wordCodes).toEqual(['1855f84ef71fb345d83b7ac3496c631b']);
  // Only the first four words count, so the input of the hash is "psalm 23 the lord", without
  // "is".
  expect(encodeHintFingerprint('Psalm 23: The Lord is', KEY)).toBe('f5b920abb88f9d6b526744380eaedb9b');
  // Follower codes have a prefix before the word and are written as base64url, so 16 bytes make 22
  // characters here and 32 hex digits in a slide's code.
  expect(followerWordCoder(KEY)("lord's")).toBe('CZpQ0Z9w_UZIfA836p7Slw');
  expect(hashFollowerTrigram("the lord's my", KEY)).toBe('ZwXmbaZwW6E_iZ1CaJrf8w');
});

// Each row holds the text, its slide words, its keywords and its song words. "Come up from the
// water" has two keywords, come and water, so up and from are given back after them to reach four;
// "the" is not among the words that can return. A slide made only of stopwords that cannot return
// has no keywords. Slides drop single letters but keep digits, and song words do the reverse.
test.each([
  [
    "Psalm 23: The Lord's my Shepherd",
    'psalm 23 the lord my shepherd',
    'psalm 23 lord shepherd',
    "psalm the lord's my shepherd",
  ],
  ['Come up from the water', 'come up from the water', 'come water up from', 'come up from the water'],
  ['All of this, and more', 'all of this and more', '', 'all of this and more'],
  [
    "Don't stop-singing 2 times!",
    'don stop singing 2 times',
    'don stop singing 2 times',
    "don't stop singing times",
  ],
  ['A B C – 24/7 don’t', '24 7 don', '24 7 don', 'a b c don t'],
  ['İstanbul nai\u0308ve', 'stanbul na ve', 'stanbul na ve', 'i stanbul nai ve'],
])('the words of "%s"', (text, slideWords, keywords, songWords) => {
  const tokens = tokenizeSlide(text);
  expect(tokens.join(' ')).toBe(slideWords);
  expect(extractKeywords(tokens).join(' ')).toBe(keywords);
  expect(tokenizeFollowerWord(text).join(' ')).toBe(songWords);
});

describe('a slide', () => {
  const anchorLength = (text: string) => encodeSlide(text, slideWordCoder(KEY)).anchorCodes?.length ?? null;

  it('is known by its first two to six telling words', () => {
    expect(anchorLength('Hallelujah!')).toBeNull();
    // Only "lift" and "pit" are left once the anchor stopwords are gone, which is just enough; one
    // word alone gives null.
    expect(anchorLength('Lift me up, out of the pit')).toBe(2);
    expect(anchorLength('one two three four five six seven')).toBe(6);
  });

  it('repeats a word among its words, never among its keywords', () => {
    // Equal words get equal codes, so three word codes hold one distinct value. Keywords pass
    // through a set first.
    const { wordCodes, keywordCodes, wordCount } = encodeSlide('Holy, holy, holy', slideWordCoder(KEY));
    expect([wordCodes.length, new Set(wordCodes).size, keywordCodes.length, wordCount]).toEqual([3, 1, 1, 3]);
  });
});

it('knows a verse by its first four words, which it must have', () => {
  expect(encodeHintFingerprint('A B C', KEY)).toBeNull();
  // Case and punctuation are gone before hashing, and the fifth word, e or f, is not part of the
  // code.
  expect(encodeHintFingerprint('A b c d e', KEY)).toBe(encodeHintFingerprint('a, B. C! D? f', KEY));
  expect(charNormalize(' … ')).toBe('');
});

it('leaves no word of a song in what goes to the relay', () => {
  const songs = {
    items: [{ idx: 0, kind: 'song', songId: 's', expectedS: 60, trigrams: ['amazing grace how'] }],
    decks: [
      { songId: 's', slides: [{ slideKey: 'slide:1', blockId: 0, text: 'Amazing grace,\nhow sweet' }] },
    ],
  };
  const coded = encodeFollowerContext(songs, { hashKey: KEY, hashKeyId: 'id' });

  expect(JSON.stringify(coded)).not.toMatch(/amazing|grace|sweet/i);
  expect(coded?.items[0]?.trigramCodes).toEqual([hashFollowerTrigram('amazing grace how', KEY)]);
  expect(coded?.decks[0]?.slides[0]?.wordCodes).toHaveLength(4);
  // A request without decks does not pass the schema, so the answer is null and not an empty
  // context.
  expect(encodeFollowerContext({ items: [] }, { hashKey: KEY, hashKeyId: 'id' })).toBeNull();
});
