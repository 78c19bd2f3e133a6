/*
 * Computes the boxes of the words, label, points, rule, reference, church name and logo within the
 * safe area. It can serve in two passes: without a placed words box it gives the room left for the
 * words and puts the footer at the bottom, and with one it hangs the footer below the words and
 * the label above them. Heights are added up first, because the room for the words is what the
 * other blocks leave over.
 */
import type { Box, TextAlign } from '@shared/presets/node';
import { clamp } from '@shared/utils/clamp';
import { textBoxHeight } from './letters';
import {
  type LogoCorner,
  normalizeLogoCorner,
  type PostSizeId,
  type PostType,
  safeAreaFor,
  sideColumnWidth,
  type WordsSide,
} from './postPicture';
import { POST_TYPE_LAYOUT } from './postWords';

// Where each block of a picture stands, in its pixels.

export const REFERENCE_PX = 44;
export const CHURCH_NAME_PX = 36;
export const LABEL_PX = 40;
/** Also the least width of a footer that has the line above it. */
export const ACCENT_RULE = { width: 96, height: 4 };
const CHURCH_NAME_LINES = 2;
const GAP = 24;
const SMALL_GAP = 20;
const LOGO_SIDE = 96;

export interface LayoutInput {
  type: PostType;
  size: PostSizeId;
  side?: WordsSide;
  align?: TextAlign;
  /**
   * Without a corner there is no logo and no room is kept for it.
   */
  logoCorner?: LogoCorner | null;
  churchNameLine?: boolean;
  churchNameLineHeight: number;
  /** Only `false` leaves it out. */
  referenceLine?: boolean;
  referenceLineHeight: number;
  /** There is a line above the words. */
  label?: boolean;
  /**
   * The least width that the label should get, as footerNeed is for the footer. The column is
   * shifted away from the edge if needed.
   */
  labelNeed?: number;
  footerNeed?: number;
  points?: Pick<Box, 'width' | 'height'> | null;
  /** Where the words have been placed. */
  wordsBox?: Box | null;
}

export interface PostLayout {
  /** The room that the words may take. */
  words: Box;
  label: Box | null;
  points: Box | null;
  accentRule: Box | null;
  reference: Box | null;
  churchName: Box | null;
  logo: Box | null;
}

interface Bounds {
  left: number;
  right: number;
}

/** The part of the picture's width that a line under or above the words may use. */
function footerColumn(box: Box, align: TextAlign, { left, right }: Bounds, wanted: number) {
  // A need wider than the bounds is cut to them, so the clamps below keep a valid range.
  const need = clamp(wanted, 0, right - left);
  const column = (from: number, to: number) => ({ x: Math.round(from), width: Math.round(to - from) });

  // Starts at the left edge of the words, or further left if the need would not fit between there
  // and the right bound.
  if (align === 'left') return column(clamp(box.x, left, right - need), right);
  if (align === 'right') return column(left, clamp(box.x + box.width, left + need, right));

  const middle = box.x + box.width / 2;
  // Stays centred on the words as far as the nearer bound allows, unless more is needed. With
  // bounds 60 to 1020, a middle of 260 and a need of 600, half is 300 and the column moves to 60
  // to 660.
  const half = Math.max(need / 2, Math.min(middle - left, right - middle));
  const from = clamp(middle - half, left, Math.max(left, right - 2 * half));
  return column(from, Math.min(right, from + 2 * half));
}

export function logoBox(size: PostSizeId, corner: LogoCorner): Box {
  const safe = safeAreaFor(size);
  return {
    x: corner.endsWith('left') ? safe.x : safe.x + safe.width - LOGO_SIDE,
    y: corner.startsWith('top') ? safe.y : safe.y + safe.height - LOGO_SIDE,
    width: LOGO_SIDE,
    height: LOGO_SIDE,
  };
}

/**
 * In a centred column of 960 the spare is 864, so the rule starts 432 from its left.
 */
function accentRuleX({ x, width }: { x: number; width: number }, align: TextAlign): number {
  const spare = width - ACCENT_RULE.width;
  return x + (align === 'left' ? 0 : align === 'right' ? spare : Math.round(spare / 2));
}

export function layoutPostBoxes(input: LayoutInput): PostLayout {
  const { type, size, side = 'center', align = POST_TYPE_LAYOUT[type].align, points } = input;
  const safe = safeAreaFor(size);
  const right = safe.x + safe.width;
  const bottom = safe.y + safe.height;
  const corner = input.logoCorner && normalizeLogoCorner(size, input.logoCorner);
  const logo = corner ? logoBox(size, corner) : null;
  const isLogoAbove = corner?.startsWith('top') ?? false;

  const hasReference = input.referenceLine !== false;
  // The rule belongs to the reference and goes when that is left out.
  const hasRule = hasReference && POST_TYPE_LAYOUT[type].hasAccentRule;
  const referenceHeight = textBoxHeight(REFERENCE_PX, input.referenceLineHeight, 1);
  const churchNameHeight = textBoxHeight(CHURCH_NAME_PX, input.churchNameLineHeight, CHURCH_NAME_LINES);
  const footerHeight =
    (points ? points.height + GAP : 0) +
    (hasRule ? SMALL_GAP : 0) +
    (hasReference ? referenceHeight : 0) +
    (input.churchNameLine ? churchNameHeight : 0);
  // A logo at the bottom stands beside the footer and not below it, so the taller of the two sets
  // the room.
  const footerRoom = GAP + Math.max(footerHeight, logo && !isLogoAbove ? LOGO_SIDE : 0);
  const labelHeight = textBoxHeight(LABEL_PX, input.referenceLineHeight, 1);
  const labelReserve = input.label ? labelHeight + SMALL_GAP : 0;

  const column = side === 'center' ? safe.width : sideColumnWidth(size);
  // A logo at the top pushes down both the label and the words.
  const labelTop = safe.y + (isLogoAbove ? LOGO_SIDE + GAP : 0);
  const wordsTop = labelTop + labelReserve;
  const words = {
    x: side === 'right' ? right - column : safe.x,
    y: wordsTop,
    width: column,
    height: bottom - footerRoom - wordsTop,
  };

  const box = input.wordsBox ?? words;
  const footerTop = input.wordsBox ? box.y + box.height + GAP : bottom - footerHeight;
  // Widened when the placed words reach beyond the safe area, so that the lines can still follow
  // them.
  const bounds = { left: Math.min(safe.x, box.x), right: Math.max(right, box.x + box.width) };
  const footerBounds = { ...bounds };
  // The footer gives way to a bottom logo only where the two overlap in height. Placed words that
  // end high up can leave it the full width.
  if (logo && !isLogoAbove && footerTop < logo.y + LOGO_SIDE && footerTop + footerHeight > logo.y) {
    if (logo.x === safe.x) footerBounds.left = safe.x + LOGO_SIDE + GAP;
    else footerBounds.right = right - LOGO_SIDE - GAP;
  }
  const footer = footerColumn(box, align, footerBounds, input.footerNeed ?? 0);

  // Sits 20 px above the words, but never higher than the top kept for it.
  const label = input.label
    ? {
        ...footerColumn(box, align, bounds, input.labelNeed ?? 0),
        y: Math.max(labelTop, box.y - SMALL_GAP - labelHeight),
        height: labelHeight,
      }
    : null;

  let next = footerTop;
  // Each call moves the cursor down, so the order of the calls below is the order on the picture.
  const place = (block: Omit<Box, 'y'>, gap = 0): Box => {
    const placed = { ...block, y: next };
    next += block.height + gap;
    return placed;
  };

  // The properties are evaluated from top to bottom, so moving points, accentRule, reference or
  // churchName would move the blocks. The rule takes 4 px and a gap of 16, together the 20
  // reserved in footerHeight.
  return {
    words,
    label,
    logo,
    points: points ? place({ ...footer, ...points, width: Math.min(footer.width, points.width) }, GAP) : null,
    accentRule: hasRule
      ? place({ ...ACCENT_RULE, x: accentRuleX(footer, align) }, SMALL_GAP - ACCENT_RULE.height)
      : null,
    reference: hasReference ? place({ ...footer, height: referenceHeight }) : null,
    churchName: input.churchNameLine ? place({ ...footer, height: churchNameHeight }) : null,
  };
}
