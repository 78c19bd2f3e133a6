/*
 * Exercises the merge of slide content into a preset's text boxes. The first block builds small
 * presets from bare roles and compares the text still shown, then covers empty boxes, unmatched
 * content and pack styling. The second runs the same sample contents through the layouts of the
 * built-in presets, to prove that real designs and their livestream twins show what they should.
 */
import { describe, expect, it } from 'vitest';
import { buildBuiltInPreset } from '../builtIn/builtInPresets';
import {
  createPassageContent,
  createSlideContent,
  createSongContent,
  createVerseContent,
} from '../content/contentFactories';
import { splitLyricsIntoLineFields } from '../content/lyricLines';
import { PresetLayouts } from '../layouts/presetLayouts';
import type { TextRole } from '../roles/textRole';
import { presetOf, shownTexts, textNode } from '../testing/presetOf';
import { type MergeContent, mergeContentIntoPreset } from './mergeContent';

const verse = createVerseContent({
  text: 'Jesus wept.',
  reference: 'John 11:35',
  version: 'NIV',
  copyright: '© Publisher',
});
const passage = createPassageContent({ text: 'Jesus wept.', reference: 'John 11:35', version: 'KJV' });
const song = createSongContent({ title: 'Hymn', lyrics: 'one\ntwo\nthree', copyright: 'Public Domain' });
/**
 * The same lyrics as separate line fields instead of one text, so the merge has to fold them to
 * suit the boxes that the preset has.
 */
const songInLines: MergeContent = { type: 'song', fields: splitLyricsIntoLineFields('one\ntwo\nthree', 4) };
/**
 * Both roles hold text and compete for one place. In the two cases that use this, the winner is
 * the box listed second, so box order cannot be what decides.
 */
const bodyAndQuote = { body: 'Body', quote: 'Quote' };

describe('mergeContentIntoPreset', () => {
  // Each row gives the box roles in order, the content, and the text shown per role; a role absent
  // from the last column must have been hidden. "authored" is the text a box starts with, so it
  // survives only where the merge left the box alone. In "a verse is not shown twice", both boxes
  // could show the verse, but "verse" ranks 0 in the priority list and "passage-text", which is
  // not in it, ranks last, so only the first stays. The song title is hidden as meant for other
  // content.
  it.each<[string, TextRole[], MergeContent, Record<string, string>]>([
    [
      'content wins over a plain-text box',
      ['plain-text', 'verse'],
      verse,
      { 'plain-text': 'authored', verse: 'Jesus wept.' },
    ],
    [
      'custom content fills plain text',
      ['plain-text', 'verse'],
      { type: 'custom', fields: [{ role: 'plain-text', text: 'Hi' }] },
      { 'plain-text': 'Hi' },
    ],
    [
      'twin boxes get a verse',
      ['plain-text', 'passage-text', 'passage-address'],
      verse,
      { 'plain-text': 'authored', 'passage-text': 'Jesus wept.', 'passage-address': 'John 11:35' },
    ],
    [
      'twin boxes get a passage',
      ['verse', 'verse-address', 'verse-version'],
      passage,
      { verse: 'Jesus wept.', 'verse-address': 'John 11:35 KJV' },
    ],
    ['a verse is not shown twice', ['passage-text', 'verse', 'song-title'], verse, { verse: 'Jesus wept.' }],
    [
      'the body beats the quote',
      ['slide-quote', 'slide-body'],
      createSlideContent(bodyAndQuote),
      { 'slide-body': 'Body' },
    ],
    [
      'a preferred quote beats the body',
      ['slide-body', 'slide-quote'],
      createSlideContent({ ...bodyAndQuote, meta: { preferQuoteRole: true } }),
      { 'slide-quote': 'Quote' },
    ],
    [
      'an empty body does not hide the quote',
      ['slide-body', 'slide-quote'],
      createSlideContent({ quote: 'Quote' }),
      { 'slide-quote': 'Quote' },
    ],
    [
      'a body box stands in for a quote box',
      ['slide-body'],
      createSlideContent({ quote: 'Quote' }),
      { 'slide-body': 'Quote' },
    ],
    ['lines join for one box', ['song-lyrics'], songInLines, { 'song-lyrics': 'one\ntwo\nthree' }],
    [
      'lyrics split over line boxes',
      ['song-lyric-line-1', 'song-lyric-line-2'],
      song,
      { 'song-lyric-line-1': 'one', 'song-lyric-line-2': 'two\nthree' },
    ],
    [
      'lines that shared a box spread out over more boxes',
      ['song-lyric-line-1', 'song-lyric-line-2', 'song-lyric-line-3'],
      { type: 'song', fields: splitLyricsIntoLineFields('one\ntwo\nthree', 1) },
      { 'song-lyric-line-1': 'one', 'song-lyric-line-2': 'two', 'song-lyric-line-3': 'three' },
    ],
    [
      'no line is lost beside a box for all the lyrics',
      ['song-lyrics', 'song-lyric-line-1'],
      songInLines,
      { 'song-lyric-line-1': 'one\ntwo\nthree' },
    ],
    [
      'no line is lost to fewer boxes',
      ['song-lyric-line-1', 'song-lyric-line-2'],
      songInLines,
      { 'song-lyric-line-1': 'one', 'song-lyric-line-2': 'two\nthree' },
    ],
  ])('%s', (_name, roles, content, expected) => {
    const preset = presetOf(roles.map((role) => textNode(role)));
    // A deep copy, because the result shares untouched nodes with the input: a write to one of
    // them would change both, and only a separate copy reveals it.
    const before = structuredClone(preset);

    expect(shownTexts(mergeContentIntoPreset(preset, content).preset.nodes)).toEqual(expected);
    expect(preset).toEqual(before);
  });

  it('keeps empty boxes for typing, but never one the author hid', () => {
    // The title wins its place with no text, so the option empties it and keeps it visible. The
    // hidden body is left out before matching and returned as it was, although the content has a
    // body text.
    const preset = presetOf([textNode('slide-title'), textNode('slide-body', { visible: false })]);
    const { nodes } = mergeContentIntoPreset(preset, createSlideContent({ body: 'Body' }), {
      keepEmptyFillable: true,
    }).preset;

    expect(nodes).toMatchObject([{ text: '', visible: true, isPlaceholder: true }, { visible: false }]);
  });

  it('reports content that the design cannot show', () => {
    // Plain text takes only custom content, so no box competes for the verse and the content type
    // itself is reported.
    expect(mergeContentIntoPreset(presetOf([textNode('plain-text')]), verse).unmatchedRoles).toEqual([
      'verse',
    ]);
    expect(mergeContentIntoPreset(presetOf([textNode('song-lyrics')]), song).unmatchedRoles).toEqual([
      'song-copyright',
    ]);
  });

  it('lets the pack beat the node, and a manual override beat the pack', () => {
    const tokenBinding = { bucket: 'heading', linkedProperties: ['fontFamily', 'lineHeight', 'fill'] };
    // All three nodes start from the same values, so any difference in the result comes from the
    // binding or the override.
    const own = { fontFamily: 'Lato', lineHeight: 1, fill: '#111111' };
    const preset = presetOf([
      textNode('verse', { ...own, tokenBinding }),
      textNode('verse-address', { ...own, tokenBinding, manualOverrides: { fontFamily: 'Anton' } }),
      textNode('verse-version', own),
    ]);
    const packTokens = { heading: { fontFamily: 'Lora', lineHeight: 2, defaultFill: '#FF0000' } };

    // The override holds for its own property only: the second node keeps Anton but takes the
    // pack's line height of 2. A linked fill stays #111111 despite the pack's defaultFill, and the
    // node without a binding keeps everything.
    expect(mergeContentIntoPreset(preset, verse, { packTokens }).preset.nodes).toMatchObject([
      { fontFamily: 'Lora', lineHeight: 2, fill: '#111111', align: 'center' },
      { fontFamily: 'Anton', lineHeight: 2 },
      own,
    ]);
  });
});

describe('the built-in presets', () => {
  // The columns are the preset's kind, a layout of it, the content, and every text that may be
  // visible. The passage layout shows no version, so NIV is absent from its row.
  it.each([
    ['song', 'lyrics', song, ['one\ntwo\nthree']],
    ['song', 'song-title', song, ['Hymn', 'Public Domain']],
    ['scripture', 'verse', verse, ['Jesus wept.', 'John 11:35', 'NIV', '© Publisher']],
    ['slide', 'passage', verse, ['Jesus wept.', 'John 11:35', '© Publisher']],
    ['slide', 'title', createSlideContent({ title: 'Title', subtitle: 'Sub' }), ['Title', 'Sub']],
    ['slide', 'body', createSlideContent({ title: 'Title', body: 'Body' }), ['Title', 'Body']],
    ['slide', 'quote', createSlideContent({ quote: 'Quote' }), ['Quote']],
  ] as const)(
    '%s shows its content, and no sample text, in %s and its twin',
    (kind, layout, content, texts) => {
      const preset = buildBuiltInPreset(kind);

      for (const layoutId of [layout, `${layout}-livestream`]) {
        // The merge fills only the top-level nodes, so the layout's nodes are put in their place
        // first.
        const merged = mergeContentIntoPreset(
          { ...preset, nodes: PresetLayouts.getMainNodes(preset, layoutId) },
          content,
        );
        // Sorted on both sides because only the set of texts matters, not which box holds which.
        // The match is exact, so a sample text left visible fails as surely as a missing one.
        expect(Object.values(shownTexts(merged.preset.nodes)).sort()).toEqual([...texts].sort());
      }
    },
  );
});
