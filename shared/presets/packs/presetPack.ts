import type { PresetNode } from '../node';

export const PACK_VARIANT_TYPES = ['default', 'stream'] as const;
export type PackVariantType = (typeof PACK_VARIANT_TYPES)[number];

export interface TextTokens
  extends Pick<
    PresetNode,
    'fontFamily' | 'fontWeight' | 'fontStyle' | 'letterSpacing' | 'lineHeight' | 'textTransform'
  > {
  defaultFontSize?: number;
  defaultFill?: string;
}

export interface PackTokens {
  heading?: TextTokens;
  body?: TextTokens;
  colors?: { primary?: string; secondary?: string; accent?: string; background?: string };
}

/** Presets that are variants of one design, with the fonts and colours they share. */
export interface PresetPack {
  id: string;
  name: string;
  description?: string;
  author?: string;
  version?: string;
  contentType?: string;
  tokens: PackTokens;
  /** The preset the pack was made from. */
  sourceVariantId?: string;
  /** Preset ids by variant type. */
  variants?: Partial<Record<PackVariantType, string>>;
  /** Milliseconds since the epoch. */
  createdAt?: number;
  updatedAt?: number;
  isBuiltin?: boolean;
  filePath?: string;
}
