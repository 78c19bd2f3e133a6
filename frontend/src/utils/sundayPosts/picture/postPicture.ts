import {
  SOCIAL_POST_TYPES,
  type SocialPostType,
  WRAPPED_FRAME_KINDS,
  type WrappedFrameKind,
} from '@cloud/postWriter';
import { type LETTERING_LOOK_IDS, LOGO_CORNERS } from '@cloud/sundayPosts';
import { PRESET_FONT_ENTRIES } from '@shared/fonts/fontCatalog';
import type { TextRole } from '@shared/presets/roles/textRole';

// What the picture of a post can be made of. Sizes are in pixels of the picture.

export const POST_TYPES = SOCIAL_POST_TYPES;
export const POST_POSITIONS = ['top', 'middle', 'bottom'] as const;
export const WORDS_SIDES = ['left', 'center', 'right'] as const;
/** Row by row. */
export const WORDS_SPOT_IDS = [
  'top-left',
  'top',
  'top-right',
  'left',
  'middle',
  'right',
  'bottom-left',
  'bottom',
  'bottom-right',
] as const;
export const POST_SIZE_IDS = ['square', 'tall', 'story'] as const;
export const POST_FRAMES = WRAPPED_FRAME_KINDS;
export const DEFAULT_LETTERING_LOOK = 'classic';
export const DEFAULT_POSITION = 'middle';

export type PostType = SocialPostType;
export type PostPosition = (typeof POST_POSITIONS)[number];
export type WordsSide = (typeof WORDS_SIDES)[number];
export type WordsSpotId = (typeof WORDS_SPOT_IDS)[number];
export type LogoCorner = (typeof LOGO_CORNERS)[number];
export type PostSizeId = (typeof POST_SIZE_IDS)[number];
export type LetteringLookId = (typeof LETTERING_LOOK_IDS)[number];
export type PostFrame = WrappedFrameKind;
export type PostTextField = 'words' | 'reference' | 'churchName';

export const POST_SIZES: Record<PostSizeId, { width: number; height: number }> = {
  square: { width: 1080, height: 1080 },
  tall: { width: 1080, height: 1350 },
  story: { width: 1080, height: 1920 },
};

/** The controls of a phone cover the top and the bottom of a story, in parts of its height. */
const STORY_COVERED_BANDS = { top: 0.14, bottom: 0.18 };

/** Parts of the width at the sides, and of the height above and below. */
const SAFE_MARGINS: Record<PostSizeId, { side: number; top: number; bottom: number }> = {
  square: { side: 0.125, top: 0.1, bottom: 0.1 },
  tall: { side: 0.08, top: 0.08, bottom: 0.08 },
  story: { side: 0.06, ...STORY_COVERED_BANDS },
};

export function phoneCoveredBands(size: PostSizeId) {
  return size === 'story' ? STORY_COVERED_BANDS : null;
}

export function safeAreaFor(size: PostSizeId): { x: number; y: number; width: number; height: number } {
  const { width, height } = POST_SIZES[size];
  const { side, top, bottom } = SAFE_MARGINS[size];
  const x = Math.round(width * side);
  const y = Math.round(height * top);
  return { x, y, width: width - 2 * x, height: height - y - Math.round(height * bottom) };
}

/** How wide the words may be when they stand at a side. */
export function sideColumnWidth(size: PostSizeId): number {
  return Math.min(Math.round(POST_SIZES[size].width * 0.6), Math.floor(safeAreaFor(size).width * 0.72));
}

export function logoCornersFor(size: PostSizeId): readonly LogoCorner[] {
  return size === 'story' ? ['bottom-left', 'bottom-right'] : LOGO_CORNERS;
}

/** A corner that the size does not have becomes the lower one on the same side. */
export function normalizeLogoCorner(size: PostSizeId, corner: LogoCorner): LogoCorner {
  if (logoCornersFor(size).includes(corner)) return corner;
  return corner.endsWith('left') ? 'bottom-left' : 'bottom-right';
}

export interface Face {
  fontFamily: string;
  fontWeight: string;
  letterSpacing: number;
  lineHeight: number;
}

const face = (fontFamily: string, weight: number, letterSpacing: number, lineHeight = 1.25): Face => ({
  fontFamily,
  fontWeight: String(weight),
  letterSpacing,
  lineHeight,
});

export const LETTERING_LOOKS: Record<LetteringLookId, { label: string } & Record<PostTextField, Face>> = {
  classic: {
    label: 'Classic',
    words: face('Lora', 600, 0, 1.3),
    reference: face('Source Sans 3', 600, 1),
    churchName: face('Source Sans 3', 400, 1),
  },
  modern: {
    label: 'Modern',
    words: face('Montserrat', 700, -0.5),
    reference: face('Montserrat', 600, 1),
    churchName: face('Montserrat', 500, 1),
  },
  friendly: {
    label: 'Friendly',
    words: face('Nunito', 700, 0, 1.3),
    reference: face('Nunito', 600, 0.5),
    churchName: face('Nunito', 600, 0.5),
  },
  bold: {
    label: 'Bold',
    words: face('Oswald', 600, 0, 1.2),
    reference: face('Open Sans', 600, 0.5),
    churchName: face('Open Sans', 400, 0.5),
  },
};

/** The design's own text boxes that carry a post's texts. */
export const POST_TEXT_ROLE: Record<PostTextField, TextRole> = {
  words: 'slide-body',
  reference: 'slide-subtitle',
  churchName: 'plain-text',
};

/** Automatic colours are chosen against the background. */
export const WORDS_COLOURS = [
  { id: 'auto', name: 'Auto', hex: null },
  { id: 'white', name: 'White', hex: '#FFFFFF' },
  { id: 'cream', name: 'Cream', hex: '#F3EAD8' },
  { id: 'gold', name: 'Gold', hex: '#E7C26A' },
  { id: 'charcoal', name: 'Charcoal', hex: '#1F1F1F' },
] as const;

export type WordsColour = (typeof WORDS_COLOURS)[number]['id'];

export function catalogWeightsOf(family: string): readonly number[] {
  return PRESET_FONT_ENTRIES.find((entry) => entry.family === family)?.weights ?? [];
}

export function isPostFont(value: unknown): value is string {
  return typeof value === 'string' && catalogWeightsOf(value).length > 0;
}
