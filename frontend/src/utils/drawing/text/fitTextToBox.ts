import { plainTextOf } from '@shared/presets/emphasis';
import { type PresetNode, SMALLEST_FONT_SIZE } from '@shared/presets/node';
import { hasRolePrefix, isSemanticRole, LYRIC_ROLE_PREFIXES } from '@shared/presets/roles/textRole';
import { scaleShadow } from '@shared/presets/style/shadow';
import { BAR_SIDE_PADDING_RATIO, DEFAULT_BAR_PADDING } from '@shared/presets/style/textBars';
import { clamp } from '@shared/utils/clamp';
import { LRUCache } from 'lru-cache';
import { fontVariantsOfText, isFontAvailable, loadFont } from '../fonts/fontLoader';
import { LINE_BREAKS, measureTextBlock, type TextBlockRequest } from './measureText';
import type { Typeface } from './textStyle';

type ScaledFields = Pick<PresetNode, 'fontSize' | 'letterSpacing' | 'shadow' | 'effectPadding'>;

/** All lengths are in canvas pixels. */
export interface FitRequest
  extends Typeface,
    ScaledFields,
    Pick<PresetNode, 'width' | 'height' | 'lineBackground'> {
  text: string;
  role: string | undefined;
  /** What runs over the box is cut off where it is drawn, so that the rest stays large enough to read. */
  isClipped?: boolean;
}

export interface FitResult extends ScaledFields {
  scale: number;
  /** The text does not fit at a size that can be read from afar. */
  overflows: boolean;
  /** More than one where short lines are set side by side. */
  columns: number;
}

interface SizeSearch extends TextBlockRequest {
  maxHeight: number;
  smallestSize: number;
  columns: number;
  mayUseColumns: boolean;
  isClipped: boolean;
}

interface FittedSize {
  readonly size: number;
  readonly columns: number;
  readonly overflows: boolean;
}

/** Text that would be drawn at less than this share of its designed size had better break. */
export const READABLE_SHARE = 2 / 3;

const fittedSizes = new LRUCache<string, FittedSize>({ max: 200 });

/** About the factors by which the size may change. The text fits when both are at least 1. */
function roomAt(size: number, search: SizeSearch): Record<'across' | 'down', number> {
  const { width, height } = measureTextBlock(size, search);
  const down = Math.max(0, search.maxHeight) / (height || 1);

  // Wrapped text grows in both directions, so its height follows the square of its size.
  return {
    across: search.maxWidth / (width || 1),
    down: search.lineBreaks === 'never' ? down : Math.sqrt(down),
  };
}

/** The largest whole size that fits. Each measurement lays text out, so each also aims the next one. */
function searchSize(search: SizeSearch): FittedSize & { isTooWide: boolean } {
  let low = Math.min(search.baseFontSize, search.smallestSize);
  let high = search.baseFontSize;
  const { columns } = search;
  let best: FittedSize = { size: low, columns, overflows: true };
  let size = high;
  let isTooWide = false;

  while (low <= high) {
    const { across, down } = roomAt(size, search);
    const room = Math.min(across, down);
    if (room >= 1) {
      best = { size, columns, overflows: false };
      low = size + 1;
    } else {
      isTooWide = across < down;
      high = size - 1;
    }
    size = clamp(Math.floor(size * room), low, high);
  }
  return { ...best, isTooWide };
}

/** Lets lines break more freely for as long as their width, and not their number, makes the text small. */
function largestSize(search: SizeSearch): FittedSize {
  const { isTooWide, ...fitted } = searchSize(search);
  const freer = LINE_BREAKS[LINE_BREAKS.indexOf(search.lineBreaks) + 1];
  const isSmall = fitted.overflows || fitted.size < READABLE_SHARE * search.baseFontSize;

  return isTooWide && isSmall && freer ? largestSize({ ...search, lineBreaks: freer }) : fitted;
}

/** Whether the words leave their box at this size. The air around them may, and so may a single line in a low box. */
function runsOver(size: number, search: SizeSearch): boolean {
  const { height } = measureTextBlock(size, { ...search, lineBreaks: 'anywhere' });
  const air = 0.25 * size;
  return height - air > search.maxHeight && height > measureTextBlock(size, { ...search, text: 'x' }).height;
}

/**
 * Text that is too long for a readable size would run over what lies around its box, or out of the picture.
 * So a list is set in two columns, and what is still too long in smaller letters.
 */
function sizeWithinBox(search: SizeSearch): FittedSize {
  const readable = largestSize(search);
  if (!readable.overflows || search.isClipped || !runsOver(readable.size, search)) return readable;

  const set: SizeSearch = search.mayUseColumns ? { ...search, columns: 2, lineBreaks: 'anywhere' } : search;
  const inColumns = largestSize(set);
  return inColumns.overflows ? { ...largestSize({ ...set, smallestSize: 1 }), overflows: true } : inColumns;
}

function fittedSizeOf(search: SizeSearch): FittedSize {
  const key = Object.values(search).join('␟');
  const known = fittedSizes.get(key);
  if (known) return known;

  // A size measured in the fallback font would be wrong for good, so it is neither used nor kept.
  const missingFonts = fontVariantsOfText(search).filter((variant) => !isFontAvailable(variant, search.text));
  for (const variant of missingFonts) void loadFont(variant, search.text);
  if (missingFonts.length > 0) return { size: search.baseFontSize, columns: 1, overflows: false };

  const fitted = sizeWithinBox(search);
  fittedSizes.set(key, fitted);
  return fitted;
}

function sizeSearchFor(request: FitRequest, designedSize: number): SizeSearch {
  const {
    text,
    role,
    isClipped = false,
    lineBackground,
    fontFamily,
    fontWeight,
    fontStyle,
    textTransform,
    lineHeight,
    letterSpacing,
  } = request;
  const barPadding = lineBackground?.isEnabled ? lineBackground.height || DEFAULT_BAR_PADDING : 0;

  return {
    text,
    maxWidth: request.width - 2 * BAR_SIDE_PADDING_RATIO * barPadding,
    maxHeight: request.height - 2 * barPadding,
    smallestSize: SMALLEST_FONT_SIZE,
    columns: 1,
    mayUseColumns: role === 'slide-body' && !lineBackground?.isEnabled && text.trim().includes('\n'),
    isClipped,
    baseFontSize: Math.max(1, Math.round(designedSize)),
    fontFamily,
    fontWeight,
    fontStyle,
    textTransform,
    lineHeight,
    letterSpacing,
    lineBreaks: hasRolePrefix(role, LYRIC_ROLE_PREFIXES) ? 'never' : 'between-words',
  };
}

/** Shrinks the text of a box that has a role until it fits. Free text keeps its size, and no text grows. */
export function fitTextToBox(request: FitRequest): FitResult {
  const { fontSize, letterSpacing, shadow, effectPadding } = request;
  const unchanged = {
    fontSize,
    letterSpacing,
    shadow,
    effectPadding,
    scale: 1,
    overflows: false,
    columns: 1,
  };
  if (!isSemanticRole(request.role) || !fontSize || fontSize < 0 || plainTextOf(request.text).trim() === '')
    return unchanged;

  const { size, overflows, columns } = fittedSizeOf(sizeSearchFor(request, fontSize));
  if (size >= Math.round(fontSize)) return { ...unchanged, overflows, columns };

  const scale = size / fontSize;
  return {
    fontSize: size,
    letterSpacing: letterSpacing && letterSpacing * scale,
    shadow: shadow && scaleShadow(shadow, scale),
    effectPadding: effectPadding && { x: effectPadding.x * scale, y: effectPadding.y * scale },
    scale,
    overflows,
    columns,
  };
}
