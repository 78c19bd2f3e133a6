/*
 * Blends one colour over another and measures the contrast between two, with channels from 0 to
 * 255.
 */
import type { Rgba } from './color';

export type Rgb = Omit<Rgba, 'a'>;

export function blendOver(top: Rgb, alpha: number, bottom: Rgb): Rgb {
  // The result is not rounded: 255 at alpha 0.5 over 0 gives 127.5.
  const mix = (channel: keyof Rgb) => top[channel] * alpha + bottom[channel] * (1 - alpha);
  return { r: mix('r'), g: mix('g'), b: mix('b') };
}

function luminanceOf({ r, g, b }: Rgb): number {
  // The sRGB curve for channels up to 255, hence 3294.6 = 255 × 12.92.
  const linear = (value: number) =>
    value <= 10.31 ? value / 3294.6 : ((value / 255 + 0.055) / 1.055) ** 2.4;
  return 0.2126 * linear(r) + 0.7152 * linear(g) + 0.0722 * linear(b);
}

/** The WCAG ratio: 1 for equal colours, 21 for black on white. */
export function contrastRatio(first: Rgb, second: Rgb): number {
  const ratio = (luminanceOf(first) + 0.05) / (luminanceOf(second) + 0.05);
  // Makes the order of the arguments irrelevant: 1/21 becomes 21.
  return Math.max(ratio, 1 / ratio);
}
