import type { DeckLayout } from '@shared/slides/deckLayouts';
import { isFilledScripture, shownTextOf } from '@shared/slides/elements';
import type { TextElement, TextElementType } from '@shared/slides/textElement';
import { BODY_TYPES, extractSlideTextParts, QUOTE_TYPES } from '@/services/timeline/content/textParts';
import { type BoxRole, boxRoleOf, comparable } from './boxRoles';
import { ELEMENT_OF_BOX, inLayout, rewordSection, type SlideWords } from './slideElements';

/** The elements that a box shows. It falls back on a later group when an earlier one has nothing to say. */
const FEEDING_TYPES: Record<Exclude<BoxRole, 'passage-address'>, (readonly TextElementType[])[]> = {
  'slide-title': [['title'], ['main_point']],
  'slide-subtitle': [['subtitle']],
  'slide-body': [BODY_TYPES, QUOTE_TYPES, ['scripture']],
  'slide-quote': [QUOTE_TYPES, BODY_TYPES, ['scripture']],
  'passage-text': [BODY_TYPES, QUOTE_TYPES, ['scripture']],
};

/** A design may show a quote in its body box, and the other way round. */
const STAND_INS: Partial<Record<BoxRole, BoxRole>> = {
  'slide-body': 'slide-quote',
  'slide-quote': 'slide-body',
};

/** The words after one box has been given a new text; null when that changes nothing. */
export function applyRoleText(
  role: BoxRole,
  text: string,
  words: SlideWords,
  layout: DeckLayout,
): SlideWords | null {
  // The text of a verse that was looked up stands on a slide of its own, and is never typed over.
  const own = words.elements.filter((element) => !isFilledScripture(element));
  const shown = boxTextOf(role, { ...words, elements: own }, layout);
  const typed = text.trim();
  if (typed === shown.trim()) return null;

  const edits = role === 'passage-address' ? citeAs(typed, own) : retype(role, typed, shown, own);
  const elements = [
    ...words.elements.flatMap((element) => edits.get(element) ?? element),
    ...(edits.get(undefined) ?? []),
  ];
  // The section's title stands in for a missing one, and would come back in a cleared box.
  const edited = { ...words, elements, ...(role === 'slide-title' && { sectionTitle: undefined }) };
  const kept = keepPointsInBody(edited, headingPointOf(words));
  return typed || !boxTextOf(role, kept, layout) ? kept : leftEmpty(role, kept);
}

/** Or the words of another box would come into the one that was cleared. */
function leftEmpty(role: BoxRole, { elements, ...words }: SlideWords): SlideWords {
  const type = ELEMENT_OF_BOX[role];
  const others = elements.filter((element) => element.type !== type || shownTextOf(element).trim());
  return { ...words, elements: [...others, { type, text: '', userText: '' }] };
}

/** The main point that stands in for a title, as the first one does while it is short. */
function headingPointOf({ elements, sectionTitle }: SlideWords): TextElement | undefined {
  const point = elements.find(({ type, text }) => type === 'main_point' && text.trim());
  if (!point || elements.some(({ type, text }) => type === 'title' && text.trim())) return undefined;

  const { title } = extractSlideTextParts({ metadata: { elements, sectionTitle } }, { keepEmphasis: true });
  return title === shownTextOf(point) ? point : undefined;
}

/** A point that would become the title by an edit of another text, or by getting shorter, stays in its box. */
function keepPointsInBody(words: SlideWords, headingBefore: TextElement | undefined): SlideWords {
  const heading = headingPointOf(words);
  if (!heading || heading === headingBefore) return words;

  const elements = words.elements.map(
    (element): TextElement => (element === heading ? { ...element, type: 'sub_point' } : element),
  );
  return keepPointsInBody({ ...words, elements }, headingBefore);
}

/** What replaces each element; under no element, what is added at the end. */
type ElementEdits = Map<TextElement | undefined, TextElement[]>;

export function boxTextOf(role: BoxRole, words: SlideWords, layout: DeckLayout): string {
  const { metadata } = rewordSection({ id: 'box', text: '' }, inLayout(words, layout), layout);
  const textOf = (box: BoxRole | undefined) =>
    metadata?.payload?.fields.find((field) => boxRoleOf(field.role) === box)?.text;

  return textOf(role) ?? textOf(STAND_INS[role]) ?? '';
}

function retype(
  role: keyof typeof FEEDING_TYPES,
  typed: string,
  shown: string,
  own: TextElement[],
): ElementEdits {
  const feeders = feedersOf(FEEDING_TYPES[role], shown, own);
  const lines = typed.split('\n');

  if (feeders.length > 1 && feeders.length === lines.length && lines.every((line) => line.trim())) {
    return new Map(feeders.map((element, at) => [element, [withText(element, lines[at] ?? '')]]));
  }

  const type = ELEMENT_OF_BOX[role];
  const [
    first = own.findLast((element) => element.type === type && !shownTextOf(element).trim()),
    ...others
  ] = feeders;
  // A main point is the title only while it is short, so a typed title becomes one outright.
  const retyped = {
    ...withText(first ?? { type, text: '' }, typed),
    ...(role === 'slide-title' && { type }),
  };

  return new Map([
    [first, [retyped]],
    ...others.map((element): [TextElement, TextElement[]] => [element, []]),
  ]);
}

/** The elements whose text makes up whole lines of the box, in the order in which it shows them. */
function feedersOf(groups: (readonly TextElementType[])[], shown: string, own: TextElement[]): TextElement[] {
  const linesOf = (text: string) => `\n${text.trim().split('\n').map(comparable).join('\n')}\n`;
  const placeOf = (element: TextElement) => linesOf(shown).indexOf(linesOf(shownTextOf(element)));
  const inBox = own.filter((element) => shownTextOf(element).trim() && placeOf(element) >= 0);

  const feeders = groups.map((types) => inBox.filter(({ type }) => types.includes(type)));
  return feeders.find((group) => group.length > 0)?.sort((a, b) => placeOf(a) - placeOf(b)) ?? [];
}

function withText({ userText: _, ...element }: TextElement, text: string): TextElement {
  return { ...element, text };
}

/** The box shows the version after the reference. It stays the version while it is left there. */
function citeAs(typed: string, own: TextElement[]): ElementEdits {
  const passage = own.findLast(({ type }) => type === 'scripture');
  const { version, ...rest }: TextElement = passage ?? { type: 'scripture', text: '' };
  const cited =
    version && typed.endsWith(` ${version}`)
      ? { ...rest, version, reference: typed.slice(0, -version.length).trim() }
      : { ...rest, reference: typed };

  return new Map([[passage, [cited]]]);
}
