/*
 * Picks the text that a node shows from its role and the content at hand. Content comes in two
 * forms, which isSlideContent tells apart: a slide document, read through named slots and the
 * fields that mirror them, and a flat record, read by field name. Without content the node falls
 * back on its own text or its role's default.
 */
import type { PresetNode } from '@shared/presets/node';
import { roleDefaultText } from '@shared/presets/roles/roleRegistry';
import { effectiveRoleOf, INDEXED_LYRIC_ROLES, type TextRole } from '@shared/presets/roles/textRole';
import type { SlideContent, SlotName } from '@shared/timeline/slideContent';

/** The older form of a slide's content: texts under loose field names. */
type FlatContent = Readonly<Record<string, string | undefined>>;
export type NodeContent = SlideContent | FlatContent;

/**
 * Leaves out the fields that hold no single text, since documentText trims whatever it reads
 * through this type.
 */
type TextField = Exclude<keyof SlideContent, 'lyricLines' | 'slots' | 'textOmitted'>;

const PRIMARY: [SlotName, TextField] = ['primary', 'primaryText'];

/** The slot of a role, and the field that the slot mirrors. Other roles show the primary text. */
const DOCUMENT_SOURCES: Partial<Record<TextRole, [SlotName, TextField]>> = {
  'verse-address': ['reference', 'reference'],
  'passage-address': ['reference', 'reference'],
  'verse-version': ['version', 'version'],
  'verse-copyright': ['legal', 'copyright'],
  'song-copyright': ['legal', 'copyright'],
  'song-title': ['heading', 'title'],
  'song-number': ['number', 'songNumber'],
  'song-section': ['section-label', 'sectionLabel'],
  'slide-title': ['heading', 'title'],
  'slide-subtitle': ['subheading', 'subtitle'],
  'slide-quote': ['quote', 'quote'],
  'slide-notes': ['notes', 'notes'],
};

/**
 * The names are tried from left to right, so the specific one comes before the general one. An
 * empty list makes the role show nothing, whereas a role that is not listed reads the text field.
 */
const FLAT_FIELDS: Partial<Record<TextRole, string[]>> = {
  verse: ['verse'],
  'verse-address': ['address', 'reference'],
  'verse-version': ['version'],
  'verse-copyright': ['copyright'],
  'song-lyrics': ['lyrics'],
  'song-bar': ['lyrics'],
  'song-title': ['song-title', 'title'],
  'song-copyright': ['song-copyright', 'copyright'],
  'song-number': ['songNumber'],
  'slide-title': ['slide-title', 'title'],
  'slide-subtitle': ['slide-subtitle', 'subtitle'],
  'slide-body': ['body'],
  'slide-text': ['body'],
  'slide-quote': ['quote'],
  'slide-notes': [],
};

/**
 * Both fields must be strings; a flat record that happens to have both is read as a document too.
 */
function isSlideContent(content: NodeContent): content is SlideContent {
  return typeof content.contentType === 'string' && typeof content.primaryText === 'string';
}

export function primaryTextOf(content: NodeContent | null | undefined): string {
  if (!content) return '';
  return isSlideContent(content) ? content.primaryText : (content.text ?? '');
}

function documentText(role: TextRole, content: SlideContent): string {
  const lineIndex = (INDEXED_LYRIC_ROLES as readonly TextRole[]).indexOf(role);
  // A lyric role past the last line stays empty instead of falling back on the primary text.
  if (lineIndex >= 0) return content.lyricLines?.[lineIndex] ?? '';

  const [slot, field] = DOCUMENT_SOURCES[role] ?? PRIMARY;
  // A blank slot gives way to its field: with a heading slot of spaces and the title 'Grace', a
  // song-title shows 'Grace'.
  return [content.slots?.[slot], content[field]].find((text) => text?.trim()) ?? '';
}

/** The text that a node shows: its own on the outputs, else the one that its role picks from the content. */
export function resolveRoleText(
  node: Pick<PresetNode, 'text' | 'role' | 'textType'>,
  content?: NodeContent | null,
): string {
  const role = effectiveRoleOf(node) ?? 'plain-text';

  // An empty text of the node's own is kept here; only a missing one brings in the default.
  if (!content) return node.text ?? roleDefaultText(role);
  if (isSlideContent(content))
    return role === 'plain-text' && node.text ? node.text : documentText(role, content);

  const fields = FLAT_FIELDS[role] ?? ['text'];
  // The first string wins even when it is empty, unlike in documentText, which passes over blanks.
  return fields.map((field) => content[field]).find((text) => typeof text === 'string') ?? '';
}
