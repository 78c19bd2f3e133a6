/*
 * Builds the text nodes of a new preset. The role chooses a template of size and style, the
 * position is turned into coordinates from that size, and the caller's font size and alignment are
 * applied on top. Sizes and coordinates are fractions of the canvas, while font sizes are not.
 */
import { DEFAULT_FONT_FAMILY, mintNodeId, type PresetNode, type TextAlign } from '@shared/presets/node';
import { roleDefaultText } from '@shared/presets/roles/roleRegistry';
import { roleFieldsOf, type TextRole } from '@shared/presets/roles/textRole';

type Row = 'top' | 'center' | 'bottom';

/** One of the texts that a new preset starts with. */
export interface TextPlacement {
  role: TextRole;
  position: 'center' | `${Row}-${TextAlign}`;
  fontSize?: number;
  align?: TextAlign;
}

type Template = Pick<
  PresetNode,
  'width' | 'height' | 'fontSize' | 'fontWeight' | 'fill' | 'verticalAlign' | 'lineHeight'
>;

const MARGIN = 0.05;

const PLAIN_TEXT: Template = { width: 0.8, height: 0.2, fontSize: 48 };
const HEADING: Template = { width: 0.86, height: 0.13, fontSize: 64, fontWeight: 'bold' };
const WORDS: Template = { width: 0.86, height: 0.6, fontSize: 80, fontWeight: '600', lineHeight: 1.3 };
const CREDIT: Template = {
  width: 0.86,
  height: 0.08,
  fontSize: 22,
  fill: '#D5DAE6',
  verticalAlign: 'bottom',
};

/**
 * A role that is not listed here gets `PLAIN_TEXT`.
 */
const ROLE_TEMPLATES: Partial<Record<TextRole, Template>> = {
  'song-lyrics': { ...WORDS, height: 0.72 },
  verse: WORDS,
  'verse-address': HEADING,
  'verse-copyright': CREDIT,
  'slide-title': HEADING,
  'slide-body': WORDS,
};

/**
 * Works alike for both axes. A heading 0.13 high starts at 0.05 at the top, at 1 - 0.05 - 0.13 =
 * 0.82 at the bottom, and at 0.435 in between.
 */
function placeAlong(size: number, isAtStart: boolean, isAtEnd: boolean): number {
  if (isAtStart) return MARGIN;
  return isAtEnd ? 1 - MARGIN - size : (1 - size) / 2;
}

export function createDefaultTextNode({
  role,
  position,
  fontSize,
  align = 'center',
}: TextPlacement): PresetNode {
  const template = ROLE_TEMPLATES[role] ?? PLAIN_TEXT;

  // The order matters: the template is spread after the general fill and vertical alignment to
  // replace them, and the font size comes last, where 0 or none leaves the template's.
  return {
    id: mintNodeId(),
    type: 'text',
    ...roleFieldsOf(role),
    text: roleDefaultText(role),
    x: placeAlong(template.width, position.endsWith('left'), position.endsWith('right')),
    y: placeAlong(template.height, position.startsWith('top'), position.startsWith('bottom')),
    fontFamily: DEFAULT_FONT_FAMILY,
    fill: '#FFFFFF',
    verticalAlign: 'middle',
    align,
    ...template,
    fontSize: fontSize || template.fontSize,
  };
}
