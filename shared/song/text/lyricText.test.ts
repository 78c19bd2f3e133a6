/*
 * Checks the way from lyric text to slides and back again. The first tests cut bare stanzas by
 * cost, the next read tagged text into labelled slides, and the last write slides out as text with
 * their marks and read them in again. Hand-picked cases pin exact results, while a property test
 * tries random songs for the round trip.
 */
import * as fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { visibleLines } from '../lyricSlides';
import { ensurePronunciations } from '../phonetics/pronunciation';
import { formatSectionLabel } from '../sectionLabels';
import type { LyricSlide } from '../song';
import * as hymns from '../testing/hymns';
import { blocksToSlides, chunkBlockIntoSlides } from './blocksToSlides';
import { chunkStanzaLines } from './lyricChunking';
import { lyricTextToBlocks } from './lyricText';
import { marksOfSlides, slidesToLyricBlocks } from './slidesToText';

// Cuts depend on syllable counts and rhymes, and `chunkStanzaLines` caches them by text, so the
// dictionary has to be there before the first cut.
await ensurePronunciations();

/**
 * A slide without a label starts with the colon, so an empty one reads ":".
 */
const sketch = (slide: LyricSlide) =>
  `${formatSectionLabel(slide.section, slide.sectionNumber) || (slide.customLabel ?? '')}:${slide.lines.join('/')}`;

/**
 * The marks point at blocks by index, so they must come from the same slides as the text.
 */
const reopened = (slides: LyricSlide[]) =>
  blocksToSlides(lyricTextToBlocks(slidesToLyricBlocks(slides)), 3, marksOfSlides(slides));

describe('cutting a stanza', () => {
  // About 16 syllables: two such lines make 32, over the cap of 28, and three pass the 40 for a
  // whole stanza. Only the exact repeat is exempt from the caps.
  const long = 'Hallelujah, glory and honour and majesty for ever';

  it.each<[string, string[], number[]]>([
    ['common metre', hymns.AMAZING_GRACE[0] ?? [], [2, 2]],
    ['long lines', hymns.HOLY_HOLY_HOLY, [2, 2]],
    ['three couplets', hymns.ROCK_OF_AGES, [2, 2, 2]],
    ['two sentences of three lines', hymns.FAIREST_LORD_JESUS, [3, 3]],
    ['rhymed triplets without punctuation', hymns.WHEN_MORNING_GILDS, [3, 3]],
    ['five lines', hymns.DEAR_LORD_AND_FATHER, [2, 3]],
    ['seven lines', hymns.COME_THOU_ALMIGHTY_KING, [3, 2, 2]],
    ['too many syllables', [long, `${long} amen`, `${long} again`], [1, 1, 1]],
    ['the same long line repeated', [long, long, long], [3]],
    ['a line of over 80 characters', ['Sing to the Lord our God', 'strength '.repeat(10)], [1, 1]],
  ])('%s', (_, lines, sizes) => {
    expect(chunkStanzaLines(lines).map((slide) => slide.length)).toEqual(sizes);
  });
});

describe('reading lyric text', () => {
  // Three blank lines make one empty slide; eight newlines leave seven, hence two. A lone "Chorus
  // 1" loses its number. "One!" has the words of the first verse and so shares its number 1, while
  // "two" moves to the free 2.
  it.each([
    ['one\n\n\n\ntwo', [':one', ':', ':two']],
    [`one${'\n'.repeat(8)}two`, [':one', ':', ':', ':two']],
    ['[Chorus 1]\none\n\n\ntwo\n\n\n\nthree', ['Chorus:one', 'Chorus:two', 'Chorus:', 'Chorus:three']],
    ['one\vtwo\u2028three\n\u200b\nक्\u200dष', [':one/two/three', ':क्\u200dष']],
    ['\uf0b7 con\ufffegrega\u0002tion\u0007', [':• congregation']],
    ['[Verse 1]\none\n\n[Verse 1]\ntwo\n\n[V3]\nOne!', ['Verse 1:one', 'Verse 2:two', 'Verse 1:One!']],
    ['[Chorus]\none\n\n[Chorus 2]\ntwo\n\n[Kids]\nthree', ['Chorus 1:one', 'Chorus 2:two', 'Kids:three']],
    ['[Verse]\n주 하나님\n\n[Verse]\n내 영혼이', ['Verse 1:주 하나님', 'Verse 2:내 영혼이']],
  ])('%j', (text, slides) => {
    expect(chunkBlockIntoSlides(text).map(sketch)).toEqual(slides);
  });

  it('keeps a hidden line on its slide and off the screen', () => {
    const blocks = lyricTextToBlocks('Praise Him\n(Praise Him)');
    // Hidden lines are matched by their lower-case key, brackets included, and not by position.
    const slides = blocksToSlides(blocks, 3, { hiddenLineKeys: new Set(['(praise him)']) });

    expect(slides.map(sketch)).toEqual([':Praise Him/(Praise Him)']);
    expect(slides.map(visibleLines)).toEqual([['Praise Him']]);
  });
});

describe('opening a saved song', () => {
  it('keeps a hidden chorus apart from the shown one beside it', () => {
    const blocks = lyricTextToBlocks('[Chorus]\nSing it loud\n\n[Chorus]\nSing it loud');
    const slides = blocksToSlides(blocks, 3, { hiddenBlockIndexes: new Set([1]) });

    expect(reopened(slides).map((slide) => slide.hidden)).toEqual([undefined, true]);
  });

  it('goes on singing a line in square brackets', () => {
    // Neither bracketed word names a known section, so each would be read back as a label and lose
    // its place among the sung lines.
    const lyrics = [['Holy', 'Lord'], ['[Repeat]', 'Holy'], ['[All]']];
    const slides = lyrics.map((lines, index) => ({ id: `${index}`, section: 'verse' as const, lines }));
    const sung = [['Holy', 'Lord'], ['(Repeat)', 'Holy'], ['(All)']];

    expect(reopened(slides).map(({ lines }) => lines)).toEqual(sung);
    expect(reopened(slides.map(({ id, lines }) => ({ id, lines }))).map(({ lines }) => lines)).toEqual(sung);
  });

  it('gives back the same words, cuts and marks', () => {
    // The newline before each tag puts a blank row above it, without which it would be read as a
    // sung line. The doubled empty string makes runs of blank rows likelier.
    const row = fc.constantFrom('', '', '\n[Chorus]', '\n[Verse]', '\n[Kids]', 'Amén', ...hymns.ROCK_OF_AGES);
    const onScreen = (slides: LyricSlide[]) =>
      slides.map((slide) => [slide.section, slide.lines, visibleLines(slide), slide.hidden]);

    fc.assert(
      fc.property(fc.array(row, { maxLength: 30, size: 'max' }), fc.array(fc.nat(6)), (rows, hidden) => {
        // Indexes run from 0 to 6 and may lie past the last block, where they hide nothing.
        const marks = { hiddenBlockIndexes: new Set(hidden), hiddenLineKeys: new Set(['amén']) };
        const slides = blocksToSlides(lyricTextToBlocks(rows.join('\n')), 3, marks);

        expect(onScreen(reopened(slides))).toEqual(onScreen(slides));
      }),
    );
  });
});
