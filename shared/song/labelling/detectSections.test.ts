/*
 * Checks the labeller on short songs spelled as strings of stanza names, such as `a1 refrain a2
 * refrain`. `unitsOf` turns the names into units and `sketch` turns the results back into short
 * codes, so a row reads as song in, labels out. The same stanzas are also cut into slides, drawn
 * at random and used to teach a profile, while the decoder and the plain-text reader are tried
 * directly.
 */
import * as fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { chunk } from '../../utils/collections/chunk';
import { ensurePronunciations } from '../phonetics/pronunciation';
import { SECTION_SHORT_CODE } from '../sections';
import type { SongData } from '../song';
import { AMAZING_GRACE, BLESSED_ASSURANCE, HOLY_HOLY_HOLY, ROCK_OF_AGES } from '../testing/hymns';
import { chunkBlockIntoSlides } from '../text/blocksToSlides';
import { mergeContinuedStanzas, parseLyricStanzas } from '../text/plainStanzas';
import { decodeTypes } from './decoder';
import { type DetectedSection, detectSections } from './detectSections';
import { learnSectionProfile } from './learnProfile';

// Calls with `stanzaOf` count syllables, so the dictionary has to be loaded before a test runs.
await ensurePronunciations();

const [assurance1 = [], assurance2 = [], assurance3 = []] = BLESSED_ASSURANCE.verses;
const [grace1 = [], grace2 = [], grace3 = [], grace4 = []] = AMAZING_GRACE;

const STANZAS: Record<string, string[]> = {
  a1: assurance1,
  a2: assurance2,
  a3: assurance3,
  g1: grace1,
  g2: grace2,
  g3: grace3,
  g4: grace4,
  refrain: BLESSED_ASSURANCE.refrain,
  other: HOLY_HOLY_HOLY,
  ramp: ROCK_OF_AGES.slice(0, 3),
  bridge: ['Higher still', 'Ever higher', 'Lifted up', 'For evermore'],
  longBridge: [
    'All the earth will sing Your name',
    'Every heart will bow in wonder',
    'All the earth will sing Your fame',
    'Like the waves and rolling thunder',
  ],
  lastLine: BLESSED_ASSURANCE.refrain.slice(-1),
  amen: ['Amen, so be it'],
  whoa: ['Whoa oh oh'],
  blank: [],
};

/**
 * A name that comes twice gives the same `lines` array, which the property test below relies on to
 * recognise `whoa`. An unknown name gives a blank unit.
 */
const unitsOf = (order: string) => order.split(' ').map((name) => ({ lines: STANZAS[name] ?? [] }));

const sketch = (results: DetectedSection[]) =>
  results
    .map(({ section, sectionNumber = '' }) => (section ? SECTION_SHORT_CODE[section] + sectionNumber : '-'))
    .join(' ');

describe('a song in stanzas', () => {
  // `ramp` is a pre-chorus in the song whose last refrain comes without it; where the two always
  // come together, both are chorus. An ad-lib copies the result right before it, or else the next
  // one that has a section: in `g1 blank whoa g2` the blank has none, so `whoa` takes V2, and
  // without `g2` it stays empty.
  it.each([
    ['g1 g2 g3 g4', 'V1 V2 V3 V4'],
    ['a1 refrain a2 refrain a3 refrain', 'V1 C V2 C V3 C'],
    ['refrain g1 refrain g2 refrain g3 refrain g4', 'C V1 C V2 C V3 C V4'],
    ['a1 refrain a2 refrain bridge refrain refrain', 'V1 C V2 C B C C'],
    ['a1 refrain a2 refrain bridge bridge refrain', 'V1 C V2 C B B C'],
    ['a1 ramp refrain a2 ramp refrain bridge refrain', 'V1 P C V2 P C B C'],
    ['a1 ramp refrain a2 ramp refrain', 'V1 C C V2 C C'],
    ['a1 refrain a2 refrain lastLine', 'V1 C V2 C T'],
    ['a1 refrain a2 refrain amen', 'V1 C V2 C E'],
    ['g1 refrain g2 refrain g3 refrain g1 refrain refrain', 'V1 C V2 C V3 C V1 C C'],
    ['whoa a1 refrain blank a2 refrain', 'V1 V1 C - V2 C'],
    ['g1 blank whoa g2', 'V1 - V2 V2'],
    ['g1 blank whoa', 'V1 - -'],
  ])('%s', (order, labels) => {
    expect(sketch(detectSections(unitsOf(order)))).toBe(labels);
  });

  it.each([
    ['g1 refrain g2 refrain longBridge refrain', 'V1 C V2 C B C'],
    ['a1 refrain a2 refrain longBridge refrain', 'V1 C V2 C B C'],
    ['g1 refrain g2 refrain g4 refrain', 'V1 C V2 C V3 C'],
  ])('tells a bridge from a verse by its metre: %s', (order, labels) => {
    const units = unitsOf(order);
    // Each unit is its own stanza by default too; passing the list is what marks the stanzas as
    // known, which lets verse runs be split and ceilings be applied.
    expect(sketch(detectSections(units, { stanzaOf: units.map((_, at) => at) }))).toBe(labels);
  });

  it('keeps verses that only share their last line apart from a chorus', () => {
    const units = AMAZING_GRACE.map((lines) => ({ lines: [...lines, 'Alleluia to the King'] }));
    expect(sketch(detectSections(units))).toBe('V1 V2 V3 V4');
  });

  it('respects fixed labels, copies them to the same words, and says what it guessed', () => {
    const fixed = [
      { section: 'verse', sectionNumber: 2 },
      { section: 'tag' },
      undefined,
      undefined,
      { customLabel: 'Kids' },
    ] as const;
    const results = detectSections(unitsOf('a1 refrain a2 refrain other'), { fixed });

    // The fixed verse holds 2, so the open one takes the lowest free number, 1. The second refrain
    // has the words of the fixed tag and copies its type. A custom label has no type and shows as
    // a dash.
    expect(sketch(results)).toBe('V2 T V1 T -');
    expect(results.map(({ decidedBy }) => decidedBy)).toEqual(['fixed', 'fixed', 'prior', 'text', 'fixed']);
  });
});

describe('a song in slides of two lines', () => {
  const slidesOf = (order: string) =>
    unitsOf(order).flatMap(({ lines }) => chunk(lines, 2).map((two) => ({ lines: two })));

  it.each([
    ['g1 g2 g3', 'apart', 'V1 V1 V2 V2 V3 V3'],
    ['a1 other a2 other', 'apart', 'V1 V1 C C V2 V2 C C'],
    ['a1 other a2 other', 'in one stanza', 'V1 V1 C C V2 V2 C C'],
  ])('%s, %s', (order, stanzas, labels) => {
    const units = slidesOf(order);
    const stanzaOf = units.map((_, at) => (stanzas === 'apart' ? at : 0));

    expect(sketch(detectSections(units, { stanzaOf }))).toBe(labels);
  });

  it('finds the verses of a hymn without punctuation by its metre', () => {
    const units = slidesOf('g1 g2 g4').map(({ lines }) => ({
      lines: lines.map((line) => line.replace(/[.!;,]/g, '')),
    }));
    expect(sketch(detectSections(units, { stanzaOf: [0, 1, 2, 3, 4, 5] }))).toBe('V1 V1 V2 V2 V3 V3');
  });
});

it('labels every sung unit of any song', () => {
  fc.assert(
    fc.property(
      fc.array(fc.constantFrom(...Object.keys(STANZAS)), { maxLength: 14 }),
      fc.boolean(),
      (order, isKnown) => {
        // The leading `a1` keeps the song from being empty or made of ad-libs and blanks alone.
        const units = unitsOf(['a1', ...order].join(' '));
        const results = detectSections(units, {
          stanzaOf: isKnown ? units.map((_, at) => at >> 1) : undefined,
        });

        // An ad-lib only borrows a neighbour's label, and a blank slide before it has none to lend.
        const isJudged = (at: number) => units[at]?.lines !== STANZAS.whoa;

        expect(results.filter((_, at) => isJudged(at)).map(({ section }) => section !== undefined)).toEqual(
          units.filter((_, at) => isJudged(at)).map(({ lines }) => lines.length > 0),
        );
      },
    ),
  );
});

it('gives tied sections one type, against the choice each would make alone', () => {
  const steps = (tie?: string) => [
    { options: new Map([['verse', 1]] as const) },
    {
      options: new Map([
        ['chorus', 0.6],
        ['tag', 0.4],
      ] as const),
      tie,
    },
    {
      options: new Map([
        ['chorus', 0.1],
        ['tag', 0.9],
      ] as const),
      tie,
    },
  ];

  expect(decodeTypes(steps())).toEqual(['verse', 'chorus', 'tag']);
  // By weight alone a shared tag would win, with 0.4 × 0.9 = 0.36 against 0.6 × 0.1 = 0.06 for
  // chorus; the transition weights turn it round.
  expect(decodeTypes(steps('same'))).toEqual(['verse', 'chorus', 'chorus']);
});

it('names sections as the imported songs of this church do', () => {
  const units = unitsOf('a1 refrain a2 refrain amen');
  const tags = ['[Verse 1]', '[Chorus]', '[Verse 2]', '[Chorus]', '[Outro]'];
  const text = units.map(({ lines }, at) => [tags[at], ...lines].join('\n')).join('\n\n');
  const slides = chunkBlockIntoSlides(text).map((slide) => ({
    ...slide,
    sectionNumber: slide.sectionNumber ?? 1,
  }));
  const song: SongData = { id: 'song', title: 'Song', slides, metadata: { tags: ['imported-from-pptx'] } };
  const labelsWith = (library: SongData[]) =>
    sketch(detectSections(units, { profile: learnSectionProfile(library.values()) }));

  // Three songs are just enough to make a habit, so the lone chorus gets a number and the ending
  // is called an outro. Without its metadata tag the third song does not count, and two are too
  // few.
  expect(labelsWith([song, song, song])).toBe('V1 C1 V2 C1 O1');
  expect(labelsWith([song, song, { ...song, metadata: {} }])).toBe('V1 C V2 C E');
});

it('reads plain stanzas, and joins those cut in the middle of a phrase', () => {
  const stanzas = mergeContinuedStanzas(
    parseLyricStanzas('Glory to the\n\nnewborn King\n\n\n\n[Chorus]\nPeace on\n\nearth'),
  );

  // One blank line within a phrase is closed up, but a wider gap leaves an empty stanza. Under a
  // heading the two halves stay apart, and both carry its type.
  expect(stanzas).toEqual([
    { lines: ['Glory to the', 'newborn King'] },
    { lines: [] },
    { lines: ['Peace on'], section: 'chorus', sectionExplicit: true },
    { lines: ['earth'], section: 'chorus', sectionExplicit: true },
  ]);
});
