/*
 * Gathers the texts of a slide into named parts: title, subtitle, body, quote, notes and citation.
 * Sermon elements in the metadata are read first, then the slide's own fields, then the remaining
 * metadata. The title is settled before the body, because a main point may serve as either and
 * must not show up twice. The primary text comes last, as it picks from the finished parts.
 */
import { parseEmphasisRuns, plainTextOf } from '@shared/presets/emphasis';
import { sectionRoleOf, shownTextOf, validElements, withoutTitleLine } from '@shared/slides/elements';
import type { TextElement, TextElementType } from '@shared/slides/textElement';
import type { SlideV3 } from '@shared/timeline/slide';

type SourceField =
  | 'title'
  | 'resolvedTitle'
  | 'subtitle'
  | 'quote'
  | 'content'
  | 'ref'
  | 'version'
  | 'speakerNotes'
  | 'metadata';

export type TextSource = Partial<Pick<SlideV3, SourceField>> & { body?: string };

export interface SlideTextParts {
  title?: string;
  subtitle?: string;
  body?: string;
  quote?: string;
  notes?: string;
  reference?: string;
  version?: string;
  primaryText: string;
  hasScripture: boolean;
}

export const BODY_TYPES: readonly TextElementType[] = [
  'main_point',
  'sub_point',
  'sub_sub_point',
  'story',
  'lesson',
  'body',
];
export const QUOTE_TYPES: readonly TextElementType[] = ['definition', 'takeaway', 'quote', 'target'];

/** A main point longer than this is a sentence, not a heading. */
const MAX_HEADING_LENGTH = 80;

/**
 * Empty strings are skipped like undefined ones, so a blank field falls through to the next
 * source.
 */
const firstOf = (...texts: (string | undefined)[]) => texts.find(Boolean);

/** The text without its emphasis marks; as typed when an asterisk in it is no mark. */
export function stripWellFormedEmphasis(text: string): string {
  // One run that still holds an asterisk returns the whole text as typed, its proper marks
  // included.
  return parseEmphasisRuns(text).some((run) => run.text.includes('*')) ? text : plainTextOf(text);
}

/** Reads a slide's texts from its sermon elements first, and from its own fields where it has none. */
export function extractSlideTextParts(source: TextSource, { keepEmphasis = false } = {}): SlideTextParts {
  const { metadata = {} } = source;
  // Elements that show only white space are dropped here. The checks for emptied elements and the
  // citation below go back to the unfiltered list, since they need those as well.
  const elements = validElements(metadata.elements).filter((element) => shownTextOf(element).trim());

  const styled = (text: string | undefined) => (text && !keepEmphasis ? stripWellFormedEmphasis(text) : text);
  const shown = (element: TextElement | undefined) => element && styled(shownTextOf(element));
  // Comparisons and the length limit use this form even when emphasis is kept, so marks can't make
  // equal words look different.
  const plain = (element: TextElement) => stripWellFormedEmphasis(shownTextOf(element));
  // Of several elements of one type the last counts; the main point below is the exception and
  // takes the first.
  const last = (type: TextElementType) => elements.findLast((element) => element.type === type);

  const scripture = last('scripture');
  const mainPoint = elements.find((element) => element.type === 'main_point');
  const fallbackTitle = firstOf(source.resolvedTitle, source.title, metadata.sectionTitle);
  // With a fallback title, the main point leads only if it says the same. Without one, its length
  // decides: 'Be **still**' counts as 8 characters and becomes the title, while a point of 81 goes
  // to the body.
  const leadsAsTitle =
    mainPoint &&
    !last('title') &&
    (fallbackTitle ? plain(mainPoint) === fallbackTitle : plain(mainPoint).length <= MAX_HEADING_LENGTH);

  const titleElement = last('title') ?? (leadsAsTitle ? mainPoint : undefined);
  const plainTitle = titleElement ? plain(titleElement) : fallbackTitle;

  const points = elements.filter((element) => BODY_TYPES.includes(element.type) && element !== mainPoint);
  // A main point that didn't become the title returns to the head of the body, so its words are
  // neither lost nor repeated.
  if (mainPoint && plain(mainPoint) !== plainTitle) points.unshift(mainPoint);
  const quotes = elements.filter((element) => QUOTE_TYPES.includes(element.type));

  // An empty userText, unlike a missing one, marks an element as deliberately blank.
  const isLeftEmpty = (types: readonly TextElementType[]) =>
    validElements(metadata.elements).some(({ type, userText }) => types.includes(type) && userText === '');
  const isBodyEmpty = points.length === 0 && isLeftEmpty(BODY_TYPES);
  const isQuoteEmpty = quotes.length === 0 && isLeftEmpty(QUOTE_TYPES);
  // When the part that matters for this kind of section was left blank, the primary text stays
  // empty instead of borrowing from another part.
  const isMainEmpty = sectionRoleOf(metadata.primaryType) === 'quote' ? isQuoteEmpty : isBodyEmpty;

  // Given the title 'Love', the content 'Love\n\nis patient' becomes 'is patient'.
  const baseBody = withoutTitleLine(firstOf(source.body, metadata.body, source.content) ?? '', plainTitle);
  // Without points the join gives an empty string, which firstOf skips. Scripture stands in last,
  // and only if there are no quotes and the body wasn't left blank.
  const body = firstOf(
    points.map(shown).join('\n'),
    styled(baseBody),
    quotes.length === 0 && !isBodyEmpty ? shown(scripture) : undefined,
  );
  const quote = firstOf(quotes.map(shown).join('\n'), source.quote, metadata.quote);

  // Taken from the unfiltered list, so a scripture element without any text can still supply its
  // reference and version.
  const citation = validElements(metadata.elements).findLast((element) => element.type === 'scripture');
  const reference = firstOf(citation?.reference, source.ref, metadata.reference);

  return {
    title: shown(titleElement) ?? styled(fallbackTitle),
    subtitle: firstOf(shown(last('subtitle')), source.subtitle, metadata.subtitle),
    body,
    quote,
    notes: firstOf(source.speakerNotes, metadata.speakerNotes, metadata.notes),
    reference,
    version: firstOf(citation?.version, source.version, metadata.version),
    primaryText: (!isMainEmpty && firstOf(body, quote, shown(scripture))) || '',
    hasScripture: Boolean(scripture || reference),
  };
}
