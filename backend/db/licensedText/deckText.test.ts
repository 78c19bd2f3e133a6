/*
 * Runs one small deck through sealing, reopening, dating and removal. The deck holds a licensed
 * online verse, a verse that needs no sealing and a licensed verse kept on this computer, so each
 * check also shows what must stay untouched. Every test starts with a cipher set up in a fresh
 * folder, and the first one swaps in a second folder to lose its key.
 */
import { tempFolder } from '@backend/testing/tempFolder';
import type { PlainTextSlideData, SlideSection } from '@shared/slides/deck';
import { beforeEach, expect, it } from 'vitest';
import { initLicensedTextCipher } from './cipher';
import { licensedDeckCodec, removeDeckLicensedText, stampDeckFetchDates } from './deckText';
import { testVault } from './testing/testVault';

/**
 * The same words stand in five places, so a single place that the rewriting misses shows up in the
 * checks on the JSON.
 */
function verseSection(text: string, version: string, keepOnThisComputer?: boolean): SlideSection {
  return {
    id: version,
    text,
    body: text,
    metadata: {
      keepOnThisComputer,
      body: text,
      elements: [{ type: 'scripture', text, reference: 'John 1:1', version, translationSource: 'online' }],
      payload: { type: 'slide', layout: 'passage', fields: [{ role: 'passage-text', text }] },
    },
  };
}

const deck: PlainTextSlideData = {
  id: 'deck',
  title: 'Sermon',
  content: 'borrowed words\n\nfree words\n\nimported words',
  slides: [
    verseSection('borrowed words', 'NIV'),
    verseSection('free words', 'KJV'),
    verseSection('imported words', 'NIV', true),
  ],
};

/**
 * The raw JSON goes along because the codec looks for sealed text in it before it walks the deck.
 */
const reopen = (json: string) => licensedDeckCodec.fromStored(JSON.parse(json), json);

beforeEach(() => initLicensedTextCipher(tempFolder(), testVault()));

it('seals only licensed text, and marks what a lost key took away', async () => {
  const json = JSON.stringify(licensedDeckCodec.toStored(deck));
  expect(json).not.toContain('borrowed');
  expect(json).toContain('"text":"imported words"');
  expect(reopen(json)).toEqual(deck);

  // A new folder holds no key, so what the earlier key sealed can no longer be opened.
  await initLicensedTextCipher(tempFolder(), testVault());
  const bereft = reopen(json);
  expect(JSON.stringify(bereft)).not.toContain('sealed');
  expect(bereft.content).toBe('free words\n\nimported words');
  expect(bereft.slides?.[0]).toMatchObject({
    text: '',
    textOmitted: true,
    metadata: { elements: [{ reference: 'John 1:1', textOmitted: true }] },
  });
});

it('dates licensed verses once, and removes those that a policy covers once', () => {
  const dated = stampDeckFetchDates(deck, 'today') ?? deck;
  expect(dated.slides?.map((section) => section.metadata?.elements?.[0]?.fetchedAt)).toEqual([
    'today',
    undefined,
    undefined,
  ]);
  // Nothing is left to date: the first verse has its date, the second is not licensed and the
  // third is kept here.
  expect(stampDeckFetchDates(dated, 'tomorrow')).toBeNull();

  expect(removeDeckLicensedText(dated, { all: false, translations: ['ESV'] })).toBeNull();
  const cleaned = removeDeckLicensedText(dated, { all: false, translations: ['niv'] }) ?? dated;
  expect(JSON.stringify(cleaned)).not.toMatch(/borrowed|today/);
  // The third verse is NIV too, yet it stays because of its keepOnThisComputer flag.
  expect(cleaned.slides?.slice(1)).toEqual(deck.slides?.slice(1));
  expect(removeDeckLicensedText(cleaned, { all: true, translations: [] })).toBeNull();
});
