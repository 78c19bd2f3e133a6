import { clamp } from '../utils/clamp';

export interface Rgba {
  r: number;
  g: number;
  b: number;
  a: number;
}

const NAMED_COLORS: ReadonlyMap<string, string> = new Map(
  Object.entries({
    black: '#000000',
    white: '#FFFFFF',
    red: '#FF0000',
    green: '#008000',
    blue: '#0000FF',
    yellow: '#FFFF00',
    cyan: '#00FFFF',
    magenta: '#FF00FF',
    gray: '#808080',
    grey: '#808080',
    orange: '#FFA500',
    purple: '#800080',
    pink: '#FFC0CB',
    brown: '#A52A2A',
    navy: '#000080',
    teal: '#008080',
    olive: '#808000',
    maroon: '#800000',
    silver: '#C0C0C0',
    lime: '#00FF00',
    aqua: '#00FFFF',
    fuchsia: '#FF00FF',
  }),
);

const RGB_FORM = /^rgba?\(\s*(\d+)[\s,]+(\d+)[\s,]+(\d+)\s*(?:[,/]\s*(\d*\.?\d+)(%?)\s*)?\)$/i;
const CSS_COLOR =
  /^(?:#[\da-f]{3,8}|[a-z]+|(?:rgba?|hsla?|hwb|lab|lch|oklab|oklch|color)\([\w\s.,%/+-]*\))$/i;
const SIX_DIGIT_HEX = /^#[\dA-F]{6}$/;

function readRgbForm(text: string): Rgba | null {
  const match = RGB_FORM.exec(text);
  if (!match) return null;

  const [, red, green, blue, alpha = '1', percent] = match;
  const channel = (digits?: string) => Math.min(255, Number(digits));
  return {
    r: channel(red),
    g: channel(green),
    b: channel(blue),
    a: clamp(Number(alpha) / (percent ? 100 : 1), 0, 1),
  };
}

function readSixDigitHex(hex: string): Rgba {
  const channel = (at: number) => Number.parseInt(hex.slice(at, at + 2), 16);
  return { r: channel(1), g: channel(3), b: channel(5), a: 1 };
}

function hexOf({ r, g, b }: Rgba): string {
  return `#${[r, g, b].map((channel) => channel.toString(16).padStart(2, '0')).join('')}`.toUpperCase();
}

const doubleDigits = (digits: string) => digits.replace(/./g, '$&$&');

/** The key under which equal colours meet: upper-case `#RRGGBB` where the text can be read as one. */
export function normalizeColor(color: string): string {
  const text = color.trim().toLowerCase();

  if (text.startsWith('#')) {
    const digits = text.slice(1);
    return `#${digits.length === 3 ? doubleDigits(digits) : digits.padEnd(6, '0')}`.toUpperCase();
  }

  const rgb = readRgbForm(text);
  return rgb ? hexOf(rgb) : (NAMED_COLORS.get(text) ?? text.toUpperCase());
}

/** Upper-case `#RRGGBB` of a three- or six-digit hex or an `rgb()` colour. Names give null. */
export function colorToHex(text: string | null | undefined): string | null {
  if (!text) return null;
  if (/^#([\da-f]{3}){1,2}$/i.test(text)) return normalizeColor(text);

  const rgb = readRgbForm(/rgba?\([^)]*\)/.exec(text)?.[0] ?? '');
  return rgb && hexOf(rgb);
}

export function parseColorRgba(color: string | null | undefined): Rgba | null {
  const text = color?.trim();
  if (!text) return null;
  if (text.toLowerCase() === 'transparent') return { r: 0, g: 0, b: 0, a: 0 };

  const hex = normalizeColor(text);
  return readRgbForm(text) ?? (SIX_DIGIT_HEX.test(hex) ? readSixDigitHex(hex) : null);
}

/**
 * The text, if it is a colour. A design may come from anywhere, and CSS takes an address in many of the places
 * where we put a colour, so anything else counts as absent.
 */
export function cssColorOf(text: unknown): string | undefined {
  return typeof text === 'string' && CSS_COLOR.test(text.trim()) ? text : undefined;
}

/** Replaces the alpha of a hex or `rgb()` colour. Any other colour comes back as it is. */
export function colorWithOpacity(color: string, opacity: number): string {
  const text = color.trim();
  const digits = /^#([\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i.exec(text)?.[1];
  const rgb = digits
    ? readSixDigitHex(`#${digits.length < 6 ? doubleDigits(digits) : digits}`)
    : readRgbForm(text);

  return rgb
    ? `rgba(${rgb.r},${rgb.g},${rgb.b},${Number(clamp(opacity, 0, 1).toFixed(3))})`
    : (cssColorOf(color) ?? 'transparent');
}
