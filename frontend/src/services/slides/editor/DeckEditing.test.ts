/*
 * Runs `DeckEditing` against the real timeline store and library client, and compares what the
 * editor shows with what the library holds. A deck is opened either straight from the library or
 * as a timeline group linked to it, and edits to a linked group must reach both. The timeline is
 * emptied before each case. The library is not: the helpers save their deck under the same id each
 * time and so replace the last one.
 */
import type { SlideSection } from '@shared/slides/deck';
import type { TextElement } from '@shared/slides/textElement';
import type { SlideV3 } from '@shared/timeline/slide';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { renameDeck } from '@/services/library/deckEdits';
import { duplicateTimelineItems } from '@/services/timeline/view/duplicateTimelineItems';
import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import { commitPendingTimelineHistory, redoTimeline, undoTimeline } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { newGroup } from '@/utils/timeline/groups/groupRecords';
import { toSection } from '../deckSections';
import type { BoxRole } from './boxRoles';
import { DeckEditing } from './DeckEditing';
import { readLibraryDeck, type SlideDeckView } from './deckView';

/**
 * Counts as looked up because of `translationSource`, so it gets a card of its own and its text
 * cannot be edited.
 */
const VERSE: TextElement = {
  type: 'scripture',
  text: 'Jesus wept.',
  reference: 'John 11:35',
  version: 'KJV',
  translationSource: 'local',
};

const timeline = () => useUnifiedStore.getState().timeline;
const point = (text: string): TextElement => ({ type: 'sub_point', text });
const sectionOf = (id: string, ...elements: TextElement[]) =>
  toSection({ id, order: 0, wordCount: 0, elements });
/**
 * Reads the stored elements and not the boxes, since different elements can show the same text.
 */
const storedElements = () => SlideLibraryClient.get('deck')?.slides?.[0]?.metadata?.elements;
/**
 * Maps each box's role to its text. A slide without a payload gives an empty object, as does one
 * whose boxes are all empty.
 */
const boxesOf = (slide?: SlideV3) =>
  Object.fromEntries(slide?.payload?.fields.map(({ role, text }) => [role, text]) ?? []);
/**
 * One word or phrase for each card, from its first box. A card with no filled box shows as `_`, so
 * a blank slide between "a" and "b" reads "a _ b".
 */
const sketch = ({ cards }: SlideDeckView) =>
  cards.map(({ slide }) => slide.payload?.fields[0]?.text ?? '_').join(' ');

async function openInLibrary(...slides: SlideSection[]) {
  await SlideLibraryClient.save({ id: 'deck', title: 'Sermon', slides });
  return new DeckEditing({ kind: 'library', deckId: 'deck' });
}

async function openOnTimeline(...sections: SlideSection[]) {
  // The deck is saved first and its slides are read back through the editor, so the group starts
  // out equal to the library's deck. `sourceDeckId` is the link between the two.
  const slides = (await openInLibrary(...sections)).readDeck().cards.map(({ slide }) => slide);
  timeline().insertGroupWithChildren(newGroup('SERMON', 'Sermon', { sourceDeckId: 'deck' }), slides, 0);

  // Takes the first group there is, which is the right one only because the timeline was empty.
  const [group] = timeline().groups.values();
  return new DeckEditing({ kind: 'timeline', slideId: group?.childIds[0] ?? '' });
}

/**
 * Gives an empty key if no card stands at the index.
 */
const keyAt = (editing: DeckEditing, index: number) => editing.readDeck().cards[index]?.key ?? '';

// Groups left from an earlier case would mislead `openOnTimeline`, which looks for the first one.
beforeEach(() => timeline().replaceTimeline({ timelineOrder: [], slides: new Map(), groups: new Map() }));
afterEach(() => vi.restoreAllMocks());

describe.each([
  ['library', openInLibrary],
  ['timeline', openOnTimeline],
])('a %s deck', (_, open) => {
  it('takes every operation, keeps the library in step, and undoes and redoes them all', async () => {
    const editing = await open(sectionOf('1', point('a')), sectionOf('2', point('b')));
    const at = (index: number) => keyAt(editing, index);
    // Each step is a function, so its keys are looked up when it runs, after the steps before it
    // have moved the cards. The text "b" vanishes under the `title` layout, which has no box for
    // it, and is back under `quote`: a change of layout hides words but does not drop them.
    const steps = [
      [() => editing.runOp({ type: 'duplicate', key: at(0) }), 'a a b'],
      [() => editing.runOp({ type: 'setText', key: at(1), role: 'slide-body', text: '**c**' }), 'a **c** b'],
      [() => editing.runOp({ type: 'add', key: at(2) }), 'a **c** b _'],
      [() => editing.runOp({ type: 'move', key: at(0), beforeKey: at(3) }), '**c** b a _'],
      [() => editing.runOp({ type: 'setLayout', key: at(1), layout: 'title' }), '**c** _ a _'],
      [() => editing.runOp({ type: 'delete', key: at(2) }), '**c** _ _'],
      [() => editing.runOp({ type: 'setLayout', key: at(1), layout: 'quote' }), '**c** b _'],
    ] as const;
    const expectBoth = (slides: string) =>
      expect([editing.readDeck(), readLibraryDeck('deck')].map(sketch)).toEqual([slides, slides]);

    for (const [run, slides] of steps) {
      await run();
      expectBoth(slides);
    }

    // The rename comes after the edits and must outlast their undoing, which gives back the slides
    // but not the title.
    await renameDeck('deck', 'Renamed');
    // All seven are started without waiting for one another. The result is right only if each
    // takes back exactly one step, in order.
    await Promise.all(steps.map(() => editing.undo()));
    expectBoth('a b');
    expect(SlideLibraryClient.get('deck')?.title).toBe('Renamed');

    await Promise.all(steps.map(() => editing.redo()));
    expectBoth('**c** b _');
  });

  // The first section shows as two cards, "a" and its verse. Deleting one must leave the other,
  // though both come from the same stored section.
  it.each([
    [0, 'Jesus wept. b'],
    [1, 'a b'],
  ])('deletes only card %i of a section that builds two', async (index, slides) => {
    const editing = await open(sectionOf('1', point('a'), VERSE), sectionOf('2', point('b')));
    await editing.runOp({ type: 'delete', key: keyAt(editing, index) });

    expect([editing.readDeck(), readLibraryDeck('deck')].map(sketch)).toEqual([slides, slides]);
  });

  // A section's cards stay together, so whatever is put after "a" lands behind the verse. The
  // blank slide goes there first, and the copy, made second, comes between the verse and the
  // blank. Only the words are copied, not the verse.
  it("adds and copies behind a section's words and its verse", async () => {
    const editing = await open(sectionOf('1', point('a'), VERSE), sectionOf('2', point('b')));
    await editing.runOp({ type: 'add', key: keyAt(editing, 0) });
    await editing.runOp({ type: 'duplicate', key: keyAt(editing, 0) });

    const slides = 'a Jesus wept. a _ b';
    expect([editing.readDeck(), readLibraryDeck('deck')].map(sketch)).toEqual([slides, slides]);
  });

  // The cards start as "x a Jesus b", with "a" and "Jesus" in one section. A card dropped before
  // "Jesus" cannot split them: "x", which comes from the front, lands behind the pair, and "b",
  // from the back, lands ahead of it. Moving either half takes the other along. "a" before "b" is
  // where the pair already stands, so nothing changes.
  it.each([
    ['x', 'Jesus', 'a Jesus x b'],
    ['b', 'Jesus', 'x b a Jesus'],
    ['a', 'b', 'x a Jesus b'],
    ['Jesus', 'x', 'a Jesus x b'],
    ['a', null, 'x b a Jesus'],
  ])(
    "keeps a section's words and its verse together when %s goes before %s: %s",
    async (name, before, slides) => {
      const verse = { ...VERSE, text: 'Jesus' };
      const editing = await open(
        sectionOf('1', point('x')),
        sectionOf('2', point('a'), verse),
        sectionOf('3', point('b')),
      );
      // No card has null as its text, so null stays null, which as `beforeKey` means the end.
      const keyOf = (text: string | null) =>
        editing.readDeck().cards.find(({ slide }) => slide.payload?.fields[0]?.text === text)?.key ?? null;
      await editing.runOp({ type: 'move', key: keyOf(name) ?? '', beforeKey: keyOf(before) });
      expect([editing.readDeck(), readLibraryDeck('deck')].map(sketch)).toEqual([slides, slides]);

      // A single undo puts both cards of a section back.
      await editing.undo();
      expect([editing.readDeck(), readLibraryDeck('deck')].map(sketch)).toEqual(Array(2).fill('x a Jesus b'));
    },
  );

  it('does not say "Saved" when the library refuses a write, and goes on afterwards', async () => {
    const editing = await open(sectionOf('1', point('a')));
    // Only the first update fails. The next one reaches the real client again, so the second edit
    // can be saved.
    vi.spyOn(SlideLibraryClient, 'update').mockRejectedValueOnce(new Error('disk full'));

    await editing.runOp({ type: 'duplicate', key: keyAt(editing, 0) });
    expect(editing.store.getState().status).toBe('error');

    await editing.runOp({ type: 'setText', key: keyAt(editing, 0), role: 'slide-body', text: 'b' });
    expect(editing.store.getState().status).toBe('saved');
  });

  it('leaves Bible text alone', async () => {
    const editing = await open(sectionOf('1', VERSE));
    await editing.runOp({ type: 'setText', key: keyAt(editing, 0), role: 'passage-text', text: 'Other' });
    // A copy would show as a second "Jesus wept.", so the one line below checks that neither
    // operation had an effect.
    await editing.runOp({ type: 'duplicate', key: keyAt(editing, 0) });

    expect(sketch(editing.readDeck())).toBe('Jesus wept.');
  });
});

it("leaves the library's deck alone when a copy of it or of one slide is edited", async () => {
  const editing = await openOnTimeline(sectionOf('1', point('Noah')), sectionOf('2', point('the ark')));
  const [groupId = ''] = timeline().timelineOrder;
  // Copies the whole group as well as its second slide.
  duplicateTimelineItems([groupId, keyAt(editing, 1)]);

  // The copied group comes right after the first on the timeline. The copied slide stays inside
  // the first group, as its third card.
  const [copiedDeck = '', copiedSlide = ''] = [
    timeline().groups.get(timeline().timelineOrder[1] ?? '')?.childIds[0],
    keyAt(editing, 2),
  ];
  // Changes a text and deletes a slide in each copy, as either could write to the library.
  for (const slideId of [copiedDeck, copiedSlide]) {
    const copy = new DeckEditing({ kind: 'timeline', slideId });
    await copy.runOp({ type: 'setText', key: slideId, role: 'slide-body', text: 'Moses' });
    await copy.runOp({ type: 'delete', key: slideId });
  }
  expect(sketch(readLibraryDeck('deck'))).toBe('Noah the ark');
});

describe('typing in a box', () => {
  // Has no `translationSource`, unlike `VERSE`, so its address can be typed over.
  const passage: TextElement = { type: 'scripture', text: 'Love is', reference: '1 Cor 13', version: 'ESV' };
  const heading: TextElement = { type: 'title', text: 'Love' };
  // Twenty words, 99 characters: too long for a main point to serve as the title, so it shows in
  // the body.
  const long = 'word '.repeat(20).trim();
  const main = (text: string): TextElement => ({ type: 'main_point', text });

  // Each row gives the elements, the box, what is typed and what must be stored. Lines go to
  // points in order, so "a\nc" over "a" and "b" changes only the second, and a lone "c" leaves one
  // point. A main point becomes a `sub_point` where it would otherwise move up into the title box:
  // when the title is cleared, or when it is cut to "Love". Cleared elements can stay with empty
  // text. In an address, "John 3 ESV" leaves the version out of the reference, and "A hymn" stores
  // no version.
  it.each<[string, TextElement[], BoxRole, string, TextElement[]]>([
    ['line for line', [point('a'), point('b')], 'slide-body', 'a\nc', [point('a'), point('c')]],
    ['into one', [point('a'), point('b')], 'slide-body', 'c', [point('c')]],
    ['an unfed box', [point('a')], 'slide-title', 'Love', [point('a'), heading]],
    [
      'over a point',
      [heading, main('God saves'), point('a')],
      'slide-title',
      '',
      [{ type: 'title', text: '' }, point('God saves'), point('a')],
    ],
    ['a point cut short', [main(long), point('a')], 'slide-body', 'Love\na', [point('Love'), point('a')]],
    [
      'beside a quote',
      [point('a'), { type: 'quote', text: 'Love' }],
      'slide-body',
      '',
      [
        { type: 'quote', text: 'Love' },
        { type: 'sub_point', text: '', userText: '' },
      ],
    ],
    ['beside a verse', [point('a'), VERSE], 'slide-body', 'c', [point('c'), VERSE]],
    ['a long title', [main('Love')], 'slide-title', long, [{ type: 'title', text: long }]],
    ['a reference', [passage], 'passage-address', 'John 3 ESV', [{ ...passage, reference: 'John 3' }]],
    [
      'no version',
      [passage],
      'passage-address',
      'A hymn',
      [{ type: 'scripture', text: 'Love is', reference: 'A hymn' }],
    ],
  ])('%s', async (_, elements, role, text, stored) => {
    const editing = await openInLibrary(sectionOf('1', ...elements));
    await editing.runOp({ type: 'setText', key: keyAt(editing, 0), role, text });

    expect(storedElements()).toEqual(stored);
    // An emptied box is missing from the payload, so a missing one counts as empty text. What was
    // typed must show in the same box, even if it is stored in pieces.
    expect(boxesOf(editing.readDeck().cards[0]?.slide)[role] ?? '').toBe(text);
  });
});

// The quote stays stored but hidden while the layout is `body`, so clearing the body leaves no
// filled box at all. It must neither move into the emptied box nor be lost. One key serves for all
// four operations.
it('types into a box again that was cleared beside a quote, which keeps its own layout', async () => {
  const editing = await openOnTimeline(sectionOf('1', point('a'), { type: 'quote', text: 'Love' }));
  const key = keyAt(editing, 0);
  const shown = () =>
    [editing.readDeck(), readLibraryDeck('deck')].map(({ cards }) => boxesOf(cards[0]?.slide));
  const both = (boxes: object) => [boxes, boxes];

  await editing.runOp({ type: 'setText', key, role: 'slide-body', text: '' });
  expect(shown()).toEqual(both({}));
  await editing.runOp({ type: 'setLayout', key, layout: 'quote' });
  expect(shown()).toEqual(both({ 'slide-quote': 'Love' }));
  await editing.runOp({ type: 'setLayout', key, layout: 'body' });
  await editing.runOp({ type: 'setText', key, role: 'slide-body', text: 'b' });
  expect(shown()).toEqual(both({ 'slide-body': 'b' }));
});

it('edits a plain slide without losing its other words, and makes it a group for a second one', async () => {
  // Has no payload and no elements, only the plain fields. The first edit has to carry over the
  // subtitle and content that it does not touch.
  const plain: SlideV3 = {
    id: '',
    kind: 'slide',
    presetId: '',
    title: 'Welcome',
    subtitle: 'Sunday',
    content: 'Coffee',
  };
  // Puts another slide in front, so that the group must be made at position 1 and not simply at
  // the start.
  timeline().insertSlide({ ...plain, title: 'Before' }, 0);
  const key = timeline().insertSlide(plain, 1) ?? '';
  const editing = new DeckEditing({ kind: 'timeline', slideId: key });

  await editing.runOp({ type: 'setText', key, role: 'slide-title', text: '' });
  expect(boxesOf(timeline().slides.get(key))).toEqual({ 'slide-subtitle': 'Sunday', 'slide-body': 'Coffee' });

  await editing.runOp({ type: 'add', key });
  expect(timeline().groups.get(timeline().timelineOrder[1] ?? '')).toMatchObject({
    kind: 'SERMON',
    totalSlides: 2,
  });

  // One undo takes back both the new slide and the group around it, and the first slide returns
  // under its old key.
  await editing.undo();
  expect(timeline().timelineOrder.slice(1)).toEqual([key]);
  expect(timeline().groups.size).toBe(0);
});

it('is followed by its library copy when the service takes an edit back, unless that has changed since', async () => {
  const editing = await openOnTimeline(sectionOf('1', point('a')), sectionOf('2', point('b')));
  const library = () => sketch(readLibraryDeck('deck'));
  // Closes the history step that holds the inserted group. Otherwise the undo below could take the
  // whole deck away along with the edit.
  commitPendingTimelineHistory();
  await editing.runOp({ type: 'delete', key: keyAt(editing, 1) });
  expect(library()).toBe('a');

  undoTimeline();
  // The library follows the service's undo in its own time, so the check has to wait for it.
  await vi.waitFor(() => expect(library()).toBe('a b'));
  redoTimeline();
  await vi.waitFor(() => expect(library()).toBe('a'));

  // The library's deck now differs from what the last edit left there. Undo still gives the
  // service its slide back, but must not write over the newer text.
  await SlideLibraryClient.update('deck', { slides: [sectionOf('1', point('from the office'))] });
  undoTimeline();
  await Promise.resolve();
  expect([sketch(editing.readDeck()), library()]).toEqual(['a b', 'from the office']);
});

it("leaves the service's Undo with the edit before those that were taken back in the editor", async () => {
  const editing = await openOnTimeline(sectionOf('1', point('a')));
  const key = keyAt(editing, 0);
  commitPendingTimelineHistory();
  for (const text of ['b', 'c', 'd']) await editing.runOp({ type: 'setText', key, role: 'slide-body', text });
  // Runs twice, once for each edit taken back: "d" and then "c", which leaves "b".
  for (const _ of 'dc') {
    await editing.undo();
    // Closes any step that the editor's undo may have left open, so that it would show up below as
    // an extra one.
    commitPendingTimelineHistory();
  }

  // Goes from "b" straight to "a". Had the editor's undos been recorded as edits, this would bring
  // back "c".
  undoTimeline();
  expect(sketch(editing.readDeck())).toBe('a');
  redoTimeline();
  expect(sketch(editing.readDeck())).toBe('b');
});
