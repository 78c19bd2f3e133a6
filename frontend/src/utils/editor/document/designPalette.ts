/*
 * Boils a design down to at most ten clearly different colours. Node colours are gathered page by
 * page, stripped of their alpha and compared with those already taken, so the earliest of several
 * near-equal colours stays. The canvas background is tried last, and a list already filled by the
 * nodes leaves it out.
 */
import { colorToHex, parseColorRgba } from '@shared/color/color';
import type { PresetLayoutSet } from '@shared/presets/document';
import { listLayoutPages } from '@shared/presets/layouts/layoutPages';
import type { PresetNode, SvgColorReplacement } from '@shared/presets/node';
import { parseGradientFill } from '@shared/presets/style/fill';

const PALETTE_SIZE = 10;
const SAME_COLOR_DISTANCE = 4;

function replacementColors(value: SvgColorReplacement): string[] {
  if (typeof value === 'string') return [value];
  return 'stops' in value ? value.stops.map((stop) => stop.color) : [value.startColor, value.endColor];
}

function nodeColors({ fill, stroke, shadow, lineBackground, svgColorMap = {} }: PresetNode): string[] {
  // An absent shadow gives undefined and a disabled one false; the closing filter drops both, as
  // it does a missing fill or stroke.
  return [
    ...(parseGradientFill(fill)?.stops.map((stop) => stop.color) ?? [fill]),
    stroke,
    shadow?.enabled !== false && shadow?.color,
    lineBackground?.isEnabled !== false && lineBackground?.color,
    ...Object.values(svgColorMap).flatMap(replacementColors),
  ].filter((color) => typeof color === 'string');
}

/** The colour without its alpha; null for one that paints nothing or cannot be read. */
function visibleHex(color: string): string | null {
  const text = color.trim();
  // Only four-digit and eight-digit hex match here: #0000FF80 splits into 0000FF and 80, and so
  // counts as #0000FF.
  const [, digits, alpha] =
    /^#([\da-f]{3})([\da-f])$/i.exec(text) ?? /^#([\da-f]{6})([\da-f]{2})$/i.exec(text) ?? [];
  if (alpha) return Number.parseInt(alpha, 16) === 0 ? null : colorToHex(`#${digits}`);

  return /^(#|rgba?\()/.test(text) && parseColorRgba(text)?.a !== 0 ? colorToHex(text) : null;
}

/**
 * Expects "#" and six digits. Every channel must be within the distance, so one that differs by 5
 * is enough to keep both colours.
 */
function looksAlike(first: string, second: string): boolean {
  const channel = (hex: string, at: number) => Number.parseInt(hex.slice(at, at + 2), 16);
  return [1, 3, 5].every((at) => Math.abs(channel(first, at) - channel(second, at)) <= SAME_COLOR_DISTANCE);
}

/** The first few colours that a design uses, as upper-case hex. */
export function designPalette(layouts: PresetLayoutSet, canvasBackground: string): string[] {
  const candidates = listLayoutPages(layouts).flatMap((page) => page.nodes.flatMap(nodeColors));
  const palette: string[] = [];

  for (const candidate of [...candidates, canvasBackground]) {
    const hex = visibleHex(candidate);
    if (hex && !palette.some((taken) => looksAlike(taken, hex))) palette.push(hex);
    if (palette.length === PALETTE_SIZE) break;
  }
  return palette;
}
