/*
 * Resolves the colour and thickness of a text outline from optional effect fields, and fills those
 * fields in when an outline is switched on.
 */
import type { PresetNode } from '../node';
import { contrastColorFor } from './fill';

export type OutlineFields = Pick<PresetNode, 'textEffect' | 'effectColor' | 'effectPadding'>;

const DEFAULT_OUTLINE_THICKNESS = 3;

export function outlineColorOf(effectColor: string | undefined): string {
  return effectColor || '#000000';
}

/**
 * The larger padding counts, so { x: 2, y: 5 } gives 5, and a stored zero padding stays 0.
 */
export function outlineThicknessOf(effectPadding: OutlineFields['effectPadding']): number {
  return effectPadding ? Math.max(effectPadding.x, effectPadding.y) : DEFAULT_OUTLINE_THICKNESS;
}

/**
 * White text, also assumed when there is no fill, gets a black outline.
 */
export function withOutlineOn(outline: OutlineFields, textFill: string | undefined): Required<OutlineFields> {
  return {
    textEffect: 'solid',
    effectColor: outline.effectColor ?? contrastColorFor(textFill ?? '#FFFFFF'),
    effectPadding: outline.effectPadding ?? { x: DEFAULT_OUTLINE_THICKNESS, y: DEFAULT_OUTLINE_THICKNESS },
  };
}
