/*
 * Checks how a deck's sections become timeline slides, how they come through a round trip as
 * cards, and how a new slide is inserted. One shared deck is built from cards by
 * `toLibraryDeckSlides`. The cases read it or spread it into changed copies, so none depends on
 * another having run.
 */
import type { SmartSlideCard } from '@shared/slides/deck';
import { deckSlideCards } from '@shared/slides/deckCards';
import type { TextElement } from '@shared/slides/textElement';
import { expect, it } from 'vitest';
import { insertDeckSlideAfter, toLibraryDeckSlides } from './deckSections';
import { deckLibraryItem } from './deckTimelineSlides';

/**
 * `translationSource` marks a verse as looked up, which earns it a slide of its own. The `typed`
 * card below lacks it and stays an authored passage.
 */
const verse = (text: string): TextElement => ({
  type: 'scripture',
  text,
  reference: 'John 1:1',
  translationSource: 'local',
});

const card = (id: string, ...elements: TextElement[]): SmartSlideCard => ({
  id,
  elements,
  order: 0,
  wordCount: 0,
});

const cards = [
  card('opening', { type: 'title', text: '**Hope**' }, { type: 'subtitle', text: 'Advent' }),
  { ...card('aside', { type: 'story', text: 'Not today' }), muted: true },
  {
    ...card('reading', { type: 'sub_point', text: 'He came' }, verse('The Word'), verse('The Light')),
    primaryType: 'scripture',
  },
  card('saying', { type: 'takeaway', text: 'Wait well' }),
  card('typed', { type: 'scripture', text: 'From memory', reference: 'Mark 1:1' }),
];
const deck = { id: 'deck', title: 'Sermon', slides: toLibraryDeckSlides(cards) };

// The muted `aside` leaves no gap in the numbers: `reading` takes 1 for its own words and 2 and 3
// for its verses, so `saying` follows at 4.
it('puts a deck on the timeline without its muted slides, and each verse on a slide of its own', () => {
  const item = deckLibraryItem(deck);
  const children = item.type === 'GROUP' ? item.groupData.children : [];

  expect(
    children.map(({ slideIndex, metadata, layout, payload }) => [
      slideIndex,
      metadata?.sectionId,
      layout,
      payload?.fields[0]?.text,
    ]),
  ).toEqual([
    [0, 'opening', 'title', '**Hope**'],
    [1, 'reading', 'body', 'He came'],
    [2, 'reading', 'verse', 'The Word'],
    [3, 'reading', 'verse', 'The Light'],
    [4, 'saying', 'quote', 'Wait well'],
    [5, 'typed', 'passage', 'From memory'],
  ]);
  // The slide with the section's own words must not carry its verses along in metadata or
  // document.
  expect(JSON.stringify(children[1])).not.toContain('The Light');
});

it("keeps each slide's elements and own metadata when a deck is reordered", () => {
  const noted = deck.slides.map((section) => ({
    ...section,
    metadata: { ...section.metadata, speakerNotes: section.id },
  }));
  // Reversing moves `aside` from position 1 to 3, so its notes survive only if sections are
  // matched by id before position.
  const reordered = toLibraryDeckSlides(deckSlideCards({ ...deck, slides: noted }).reverse(), noted);

  expect(reordered.map(({ metadata }) => [metadata?.speakerNotes, metadata?.elements])).toEqual(
    cards.toReversed().map(({ id, elements }) => [id, elements]),
  );
});

// The title is taken off the text only where it stands as a paragraph of its own, not where the
// text merely begins with the same letters or word.
it.each([
  ['Love\n\nis patient', 'is patient'],
  ['Lovely day', 'Lovely day'],
  ['Love is patient', 'Love is patient'],
])('edits the plain text %j of a slide titled "Love" as %j', (text, edited) => {
  const [only] = deckSlideCards({ ...deck, slides: [{ id: 'a', title: 'Love', text }] });
  expect(only?.elements.map((element) => element.text)).toEqual(['Love', edited]);
});

// An unknown id is found at -1, which becomes 0 and then falls back to the length, 5. The layout
// comes from the slide before, here `typed`.
it.each([
  [null, 0, 'title'],
  ['aside', 2, 'body'],
  ['saying', 4, 'quote'],
  ['unknown', 5, 'passage'],
])('adds a slide after %s at %i, laid out as %s', (afterId, position, layout) => {
  const sections = insertDeckSlideAfter(deck.slides, afterId, 'new');

  expect(sections[position]).toMatchObject({ id: 'new', metadata: { payload: { layout, fields: [] } } });
  expect(sections.toSpliced(position, 1)).toEqual(deck.slides);
});
