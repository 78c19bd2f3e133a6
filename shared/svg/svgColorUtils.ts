import { normalizeColor } from '../color/color';
import {
  createGradientDef,
  escapeMarkup,
  generateGradientId,
  injectGradientDefs,
  isSVGGradientFill,
} from './svgGradient';

const SVG_COLOR_LIMIT = 12;

export interface ExtractedSvgColor {
  /** The value as it is first written in the markup. */
  original: string;
  hex: string;
  count: number;
}

export interface SkippedColorEntry {
  original: string;
  kind: string;
}

/** A whole hex colour, but not the start of a longer one, a link to an id or a character reference. */
const HEX_COLOR = /(?<!url\(\s*["']?|href\s*=\s*["']|&)#(?:[\da-f]{6}|[\da-f]{3})(?![\w-]|\s*\{)/gi;
const PAINT =
  /(?<![\w-])(fill|stroke|stop-color)(\s*=\s*["']\s*|\s*:\s*)(#\w+|rgb\([^)]*\)|[a-z]+)(?=\s*["';}!<])/gi;

function replacePaint(
  svg: string,
  key: string,
  replacement: string,
  accepts: (property: string, value: string) => boolean,
): string {
  return svg.replace(PAINT, (paint, property: string, separator: string, value: string) =>
    accepts(property.toLowerCase(), value) && normalizeColor(value) === key
      ? property + separator + replacement
      : paint,
  );
}

/** Replaces a colour in all its written forms: long and short hex, `rgb()` and name. */
export function replaceSvgColor(svg: string, oldColor: string, newColor: string): string {
  const key = normalizeColor(oldColor);
  const replacement = escapeMarkup(newColor);
  const withHexReplaced = svg.replace(HEX_COLOR, (hex) => (normalizeColor(hex) === key ? replacement : hex));

  return replacePaint(withHexReplaced, key, replacement, (_property, value) => !value.startsWith('#'));
}

function replaceSvgColorWithGradient(svg: string, oldColor: string, gradientId: string): string {
  // A gradient's own stops can only hold colours.
  return replacePaint(
    svg,
    normalizeColor(oldColor),
    `url(#${gradientId})`,
    (property) => property !== 'stop-color',
  );
}

/** Applies the entries in order, each to the result of those before it. */
export function applySvgColorMapExtended(
  svg: string,
  colorMap: Readonly<Record<string, unknown>> | undefined,
  onSkipped?: (entries: SkippedColorEntry[]) => void,
): string {
  const defs: string[] = [];
  const skipped: SkippedColorEntry[] = [];
  let markup = svg;

  for (const [original, replacement] of Object.entries(colorMap ?? {})) {
    if (isSVGGradientFill(replacement)) {
      const id = generateGradientId();
      markup = replaceSvgColorWithGradient(markup, original, id);

      // A level or upright line has no area for a gradient of its own to span, and would not be drawn at all.
      const paintsLines = new RegExp(`stroke\\s*[=:]\\s*["']?url\\(#${id}\\)`, 'i').test(markup);
      defs.push(createGradientDef(replacement, id, paintsLines));
    } else if (typeof replacement === 'string') {
      markup = replaceSvgColor(markup, original, replacement);
    } else {
      skipped.push({ original, kind: typeof replacement });
    }
  }

  if (skipped.length > 0) onSkipped?.(skipped);
  return injectGradientDefs(markup, defs);
}

const COLOR_VALUE_PATTERNS = [
  /fill\s*[=:]\s*["']?(rgba?\([^)]*\)|[^"';\s>}]+)/gi,
  /stroke\s*[=:]\s*["']?(rgba?\([^)]*\)|[^"';\s>}]+)/gi,
  /(?:fill|stroke)\s*:\s*([^;}"']+)/gi,
  /stop-color\s*[=:]\s*["']?(rgba?\([^)]*\)|[^"';\s>}]+)/gi,
];

/** The colours an SVG paints with, most used first. */
export function extractSvgColors(svg: string): ExtractedSvgColor[] {
  const found = new Map<string, ExtractedSvgColor>();

  for (const match of COLOR_VALUE_PATTERNS.flatMap((pattern) => [...svg.matchAll(pattern)])) {
    const original = match[1]?.trim() ?? '';
    const hex = normalizeColor(original);
    if (hex === '' || hex === 'NONE' || hex === 'TRANSPARENT' || hex.startsWith('URL(')) continue;

    const entry = found.get(hex) ?? { original, hex, count: 0 };
    found.set(hex, { ...entry, count: entry.count + 1 });
  }

  return [...found.values()].sort((a, b) => b.count - a.count).slice(0, SVG_COLOR_LIMIT);
}
