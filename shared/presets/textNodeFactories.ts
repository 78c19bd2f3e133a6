/*
 * Makes text nodes whose boxes are fractions of the projector canvas, with one factory for general
 * text and one for the rows of a lower third. Both pick a default column by alignment, let
 * explicit options replace single values, and take the height from the font size unless one is
 * given.
 */
import { PROJECTOR_CANVAS_SIZE } from './canvas';
import { type Box, DEFAULT_FONT_FAMILY, DEFAULT_LINE_HEIGHT, mintNodeId, type PresetNode } from './node';

type TextOptions = Pick<
  PresetNode,
  'role' | 'text' | 'fontSize' | 'fontWeight' | 'fontStyle' | 'fill' | 'align' | 'verticalAlign'
> &
  Partial<Omit<Box, 'height'>>;

interface TextNodeOptions extends TextOptions {
  /** From the middle of the canvas to the top of the box. */
  offsetY?: number;
  /**
   * A fraction of the canvas, so 0.9 is nine tenths. Left-aligned text takes its fixed column
   * instead.
   */
  widthPercent?: number;
  heightPercent?: number | 'auto';
}

interface StreamTextNodeOptions extends TextOptions {
  tier: keyof typeof STREAM_TEXT_TIERS;
  heightPercent?: number;
  /**
   * Counts only towards the default height, so it has no effect beside a `heightPercent`.
   */
  lines?: number;
}

const { width: CANVAS_WIDTH, height: CANVAS_HEIGHT } = PROJECTOR_CANVAS_SIZE;
const LEFT_COLUMN = { x: 100 / CANVAS_WIDTH, width: 1720 / CANVAS_WIDTH };
const STREAM_COLUMN = { x: 96 / CANVAS_WIDTH, width: 1728 / CANVAS_WIDTH };

/** The rows of a lower third. `offsetY` measures up from the bottom edge. */
const STREAM_TEXT_TIERS = {
  primary: { fontSize: 48, fontWeight: '600', offsetY: -0.25 },
  secondary: { fontSize: 32, fontWeight: '500', offsetY: -0.11 },
  legal: { fontSize: 20, fontWeight: '400', offsetY: -0.05 },
};

/**
 * The first line takes 1.5 times the font size and each further one `DEFAULT_LINE_HEIGHT` times
 * it. The sum is rounded up to a whole pixel before it becomes a fraction.
 */
function heightOfLines(lines: number, fontSize: number): number {
  return Math.ceil(fontSize * (1.5 + (lines - 1) * DEFAULT_LINE_HEIGHT)) / CANVAS_HEIGHT;
}

/**
 * Size, weight and alignment are left to the callers, whose defaults differ.
 */
function commonFields({
  role,
  text,
  fontStyle = 'normal',
  fill = '#FFFFFF',
  verticalAlign = 'middle',
}: TextOptions) {
  return {
    type: 'text' as const,
    role,
    text,
    fontFamily: DEFAULT_FONT_FAMILY,
    fontStyle,
    fill,
    verticalAlign,
  };
}

export function makeTextNode(options: TextNodeOptions): PresetNode {
  const {
    offsetY = 0,
    widthPercent = 0.9,
    heightPercent = 'auto',
    fontSize = 64,
    fontWeight = '600',
    align = 'center',
  } = options;
  const column = align === 'left' ? LEFT_COLUMN : { x: (1 - widthPercent) / 2, width: widthPercent };
  const { x = column.x, y = 0.5 + offsetY, width = column.width } = options;
  const height = heightPercent === 'auto' ? heightOfLines(1, fontSize) : heightPercent;

  return { id: mintNodeId(), ...commonFields(options), x, y, width, height, fontSize, fontWeight, align };
}

export function makeStreamTextNode(options: StreamTextNodeOptions): PresetNode {
  const tier = STREAM_TEXT_TIERS[options.tier];
  const { fontSize = tier.fontSize, fontWeight = tier.fontWeight, align = 'left', lines = 1 } = options;
  const column = align === 'center' ? { x: 0, width: 1 } : STREAM_COLUMN;
  // The top of a row is fixed by its tier and the box grows downwards. A legal row starts at 0.95,
  // and one line of size 20 is 30 pixels, about 0.028 of the height, so it ends near 0.978.
  const {
    x = column.x,
    y = 1 + tier.offsetY,
    width = column.width,
    heightPercent: height = heightOfLines(lines, fontSize),
  } = options;

  return {
    id: mintNodeId('stream'),
    ...commonFields(options),
    x,
    y,
    width,
    height,
    fontSize,
    fontWeight,
    align,
  };
}
