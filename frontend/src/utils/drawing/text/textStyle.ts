import type { EmphasisRun } from '@shared/presets/emphasis';
import { DEFAULT_LINE_HEIGHT, type PresetNode } from '@shared/presets/node';
import { type OutlineFields, outlineColorOf, outlineThicknessOf } from '@shared/presets/style/outline';
import { cssShadowOf } from '@shared/presets/style/shadow';
import type { CSSProperties } from 'react';
import { boldWeightFor, cssFontFamily } from '../fonts/fontLoader';

export const DEFAULT_FONT_SIZE = 32;

export type Typeface = Pick<
  PresetNode,
  'fontSize' | 'fontFamily' | 'fontWeight' | 'fontStyle' | 'textTransform' | 'lineHeight' | 'letterSpacing'
>;

/**
 * Everything that decides where lines break. Measuring and drawing share it, and it leaves nothing to
 * inherit, so that a text breaks alike in every window.
 */
export function typefaceStyle(face: Typeface) {
  return {
    fontSize: `${face.fontSize ?? DEFAULT_FONT_SIZE}px`,
    fontFamily: cssFontFamily(face.fontFamily),
    fontWeight: `${face.fontWeight ?? 'normal'}`,
    fontStyle: face.fontStyle ?? 'normal',
    fontVariant: 'normal',
    fontFeatureSettings: 'normal',
    textTransform: face.textTransform ?? 'none',
    textRendering: 'geometricPrecision',
    lineHeight: `${face.lineHeight || DEFAULT_LINE_HEIGHT}`,
    letterSpacing: face.letterSpacing ? `${face.letterSpacing}px` : 'normal',
    padding: '0.1em 0 0.15em',
    boxSizing: 'border-box',
  } satisfies CSSProperties;
}

/**
 * Korean parts its words by spaces. Without this the browser breaks it between any two letters, which is right
 * for Chinese and Japanese alone. A word that is wider than its box breaks all the same.
 */
export function wordBreakStyle(text: string) {
  return {
    wordBreak: /\p{Script=Hangul}/u.test(text) ? 'keep-all' : 'normal',
    overflowWrap: 'anywhere',
  } satisfies CSSProperties;
}

/** Sets short lines side by side. Measuring and drawing share it. */
export function columnStyle(columns: number | undefined) {
  return (
    columns && columns > 1 ? { columnCount: columns, columnGap: '1em', orphans: 1, widows: 1 } : {}
  ) satisfies CSSProperties;
}

export function emphasisStyle({ bold, italic }: EmphasisRun, baseWeight: Typeface['fontWeight']) {
  return {
    ...(bold && { fontWeight: `${boldWeightFor(baseWeight)}` }),
    ...(italic && { fontStyle: 'italic' }),
  } satisfies CSSProperties;
}

export function textEffectStyle(effects: OutlineFields & Pick<PresetNode, 'letterSpacing' | 'shadow'>) {
  const { letterSpacing, shadow, textEffect, effectColor, effectPadding } = effects;

  return {
    ...(letterSpacing ? { letterSpacing: `${letterSpacing}px` } : {}),
    textShadow: cssShadowOf(shadow),
    // Half of a stroke lies inside the glyph, where the fill paints over it.
    ...(textEffect === 'solid' && {
      WebkitTextStroke: `${outlineThicknessOf(effectPadding) * 2}px ${outlineColorOf(effectColor)}`,
      paintOrder: 'stroke fill',
    }),
  } satisfies CSSProperties;
}
