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
}

export interface FitResult extends ScaledFields {
  scale: number;
  /** The text does not fit even at the chosen size. */
  overflows: boolean;
}

interface SizeSearch extends TextBlockRequest {
  maxHeight: number;
}

interface FittedSize {
  readonly size: number;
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
  let low = Math.min(search.baseFontSize, SMALLEST_FONT_SIZE);
  let high = search.baseFontSize;
  let best: FittedSize = { size: low, overflows: true };
  let size = high;
  let isTooWide = false;

  while (low <= high) {
    const { across, down } = roomAt(size, search);
    const room = Math.min(across, down);
    if (room >= 1) {
      best = { size, overflows: false };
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

function fittedSizeOf(search: SizeSearch): FittedSize {
  const key = Object.values(search).join('␟');
  const known = fittedSizes.get(key);
  if (known) return known;

  // A size measured in the fallback font would be wrong for good, so it is neither used nor kept.
  const missingFonts = fontVariantsOfText(search).filter((variant) => !isFontAvailable(variant, search.text));
  for (const variant of missingFonts) void loadFont(variant, search.text);
  if (missingFonts.length > 0) return { size: search.baseFontSize, overflows: false };

  const fitted = largestSize(search);
  fittedSizes.set(key, fitted);
  return fitted;
}

function sizeSearchFor(request: FitRequest, designedSize: number): SizeSearch {
  const {
    text,
    role,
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
  const unchanged = { fontSize, letterSpacing, shadow, effectPadding, scale: 1, overflows: false };
  if (!isSemanticRole(request.role) || !fontSize || fontSize < 0 || plainTextOf(request.text).trim() === '')
    return unchanged;

  const { size, overflows } = fittedSizeOf(sizeSearchFor(request, fontSize));
  if (size >= Math.round(fontSize)) return { ...unchanged, overflows };

  const scale = size / fontSize;
  return {
    fontSize: size,
    letterSpacing: letterSpacing && letterSpacing * scale,
    shadow: shadow && scaleShadow(shadow, scale),
    effectPadding: effectPadding && { x: effectPadding.x * scale, y: effectPadding.y * scale },
    scale,
    overflows,
  };
}
