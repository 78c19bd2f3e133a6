import { TEXT_ELEMENT_TYPES } from '@cloud/slideDesigner';
import { isRecord } from '../utils/isRecord';
import type { SectionRole } from './deck';
import type { TextElement, TextElementType } from './textElement';

const SECTION_ROLES = new Map<unknown, SectionRole>([
  ['title', 'title'],
  ['subtitle', 'subtitle'],
  ['quote', 'quote'],
  ['target', 'quote'],
  ['definition', 'quote'],
  ['takeaway', 'quote'],
]);

const HEADING_TYPES: readonly TextElementType[] = ['title', 'subtitle'];

const WORDS_PER_SECOND = 2.5;
const MIN_DURATION_SECONDS = 3;

/** The usable entries of a stored element list. */
export function validElements(list: unknown): TextElement[] {
  const isElement = (entry: unknown): entry is TextElement =>
    isRecord(entry) &&
    typeof entry.text === 'string' &&
    TEXT_ELEMENT_TYPES.some((type) => type === entry.type);
  return Array.isArray(list) ? list.filter(isElement) : [];
}

export function shownTextOf(element: TextElement): string {
  return element.userText ?? element.text;
}

/** A verse whose text has been looked up. It becomes a verse slide of its own. */
export function isFilledScripture(element: TextElement): boolean {
  return element.type === 'scripture' && Boolean(element.reference?.trim() && element.translationSource);
}

export function sectionRoleOf(primaryType: string | undefined): SectionRole {
  return SECTION_ROLES.get(primaryType) ?? 'body';
}

/** What leads a slide: its first element that is more than a heading. */
export function primaryTypeOf(elements: readonly TextElement[]): TextElementType {
  return (elements.find((element) => !HEADING_TYPES.includes(element.type)) ?? elements[0])?.type ?? 'body';
}

export function countWords(text: string): number {
  return text.split(/\s+/).filter(Boolean).length;
}

/** The words to be read, headings apart. */
export function wordCountOf(elements: readonly TextElement[]): number {
  const read = elements.filter(({ type }) => type !== 'title' && type !== 'main_point');
  return countWords(read.map(shownTextOf).join(' '));
}

/** Seconds; none for a slide without words. */
export function suggestedDurationOf(wordCount: number): number | undefined {
  return wordCount > 0 ? Math.max(MIN_DURATION_SECONDS, Math.round(wordCount / WORDS_PER_SECOND)) : undefined;
}

/** Cuts a title that is repeated as the text's first line. "Love" takes nothing from "Lovely day". */
export function withoutTitleLine(text: string, title: string | undefined): string {
  const heading = title?.trim();
  if (!heading) return text;

  const trimmed = text.trim();
  const rest = trimmed.slice(heading.length);
  return trimmed.startsWith(heading) && /^(?:$|[ \t]*[\r\n])/.test(rest) ? rest.trim() : trimmed;
}
