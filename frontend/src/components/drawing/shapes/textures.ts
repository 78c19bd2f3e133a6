/*
 * Holds the table of textures, each a CSS background with an optional motion, and finds one by its
 * id. The noise and stroke kinds build an SVG picture through `tile`, which returns a function
 * that waits for colour and scale; the others are plain gradients. Whether a kind supports
 * animation is derived from its motion, so the two cannot disagree.
 */
import { svgToDataUrl } from '@shared/svg/svgDataUrl';

export interface TextureDefinition {
  id: string;
  label: string;
  description: string;
  supportsAnimation: boolean;
  /** The CSS background in a colour and at a scale. */
  paint(color: string, scale: number): string;
  /** How it moves, by transform and opacity alone, so that it costs an output no painting. */
  motion?(scale: number): [Keyframe[], KeyframeAnimationOptions];
}

/**
 * Has no entry in the table, so looking it up gives undefined and no texture is drawn.
 */
export const DEFAULT_TEXTURE_TYPE = 'none';

const NOISE_TILE = 512;
/**
 * The stroke paths are written for a square of this size and `drift` moves by it, so all of them
 * must change together.
 */
const PATTERN_TILE = 36;

/** A repeating picture. Unlike a repeating gradient, its fine lines survive being shown small. */
function tile(size: number, markup: (color: string) => string): TextureDefinition['paint'] {
  // The view box stays fixed and only the background size scales: a 36 tile at scale 2 repeats
  // every 72px, with its lines twice as thick.
  return (color, scale) => {
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${size} ${size}">${markup(color)}</svg>`;
    return `url("${svgToDataUrl(svg)}") 0 0 / ${size * scale}px ${size * scale}px`;
  };
}

function noise(frequency: string, octaves: number, contrast: number): TextureDefinition['paint'] {
  // The matrix turns the noise's alpha a into contrast × a + 0.2 − contrast / 2, and the composite
  // step then cuts the colour to it. A middle value of 0.5 always gives 0.2; at contrast 4, 0.45
  // gives 0 and 0.7 gives 1, so higher contrast means harder specks. Stitching makes the tile's
  // edges meet.
  return tile(
    NOISE_TILE,
    (color) =>
      '<filter id="n" x="0" y="0" width="1" height="1">' +
      `<feTurbulence type="fractalNoise" baseFrequency="${frequency}" numOctaves="${octaves}" stitchTiles="stitch"/>` +
      `<feColorMatrix values="0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 ${contrast} ${0.2 - contrast / 2}"/>` +
      '<feComposite in="SourceGraphic" operator="in"/></filter>' +
      `<rect width="100%" height="100%" fill="${color}" filter="url(#n)"/>`,
  );
}

function strokes(path: string, width: number): TextureDefinition['paint'] {
  // The round cap also makes a path of no length visible: 'M18 18h0' at width 7 is a dot 7 across.
  return tile(
    PATTERN_TILE,
    (color) => `<path d="${path}" stroke="${color}" stroke-width="${width}" stroke-linecap="round"/>`,
  );
}

/**
 * `step-end` holds each place and then jumps: six keyframes make five steps of 120ms. The largest
 * shift along an axis is 83px, which must stay within the overlay's overhang.
 */
const flicker: TextureDefinition['motion'] = () => [
  ['0 0', '-61px 23px', '37px -79px', '-19px -43px', '83px 53px', '0 0'].map((translate) => ({
    translate,
    easing: 'step-end',
  })),
  { duration: 600 },
];

/** Moves by exactly one tile, so that the repeat cannot be seen. */
const drift: TextureDefinition['motion'] = (scale) => [
  [{ translate: '0 0' }, { translate: `${PATTERN_TILE * scale}px ${PATTERN_TILE * scale}px` }],
  { duration: 5000 },
];

/**
 * Every second pass runs backwards, so a full cycle takes 8 seconds and has no jump.
 */
const breathe: TextureDefinition['motion'] = () => [
  [{ opacity: 1 }, { opacity: 0.5 }],
  { duration: 4000, direction: 'alternate', easing: 'ease-in-out' },
];

const KINDS: Omit<TextureDefinition, 'supportsAnimation'>[] = [
  {
    id: 'grain',
    label: 'Film grain',
    description: 'Fine photographic grain',
    paint: noise('0.8', 2, 2),
    motion: flicker,
  },
  {
    id: 'noise',
    label: 'Noise',
    description: 'Coarse, gritty speckles',
    paint: noise('0.3', 2, 4),
    motion: flicker,
  },
  {
    id: 'paper',
    label: 'Paper',
    description: 'Soft fibres, like handmade paper',
    paint: noise('0.03 0.09', 5, 1),
  },
  {
    id: 'dots',
    label: 'Dots',
    description: 'An even pattern of small dots',
    paint: strokes('M18 18h0', 7),
    motion: drift,
  },
  {
    id: 'grid',
    label: 'Grid',
    description: 'Thin crossing lines',
    paint: strokes('M18 0v36M0 18h36', 2),
    motion: drift,
  },
  {
    id: 'lines',
    label: 'Lines',
    description: 'Diagonal hatching',
    paint: strokes('M0 18L18 0M18 36L36 18', 3),
    motion: drift,
  },
  {
    id: 'vignette',
    label: 'Vignette',
    description: 'Shades the edges',
    // At scale 1 the middle is clear up to 20% and the colour is full from 70%; at scale 2 these
    // are 40% and 100%.
    paint: (color, scale) => `radial-gradient(transparent ${20 * scale}%, ${color} ${40 + 30 * scale}%)`,
  },
  {
    id: 'rays',
    label: 'Light rays',
    description: 'Soft beams from above',
    // The appended 80 is a hex alpha of about one half, so the colour must have six hex digits. At
    // scale 1 a beam peaks at 5deg, is gone at 10deg and starts again at 13deg.
    paint: (color, scale) =>
      `repeating-conic-gradient(at 50% -10%, transparent 0, ${color}80 ${5 * scale}deg, transparent ${10 * scale}deg ${13 * scale}deg)`,
    motion: breathe,
  },
];

export const TEXTURE_KINDS: readonly TextureDefinition[] = KINDS.map((kind) => ({
  ...kind,
  supportsAnimation: kind.motion !== undefined,
}));

export function textureDefinitionOf(type: string | undefined): TextureDefinition | undefined {
  return TEXTURE_KINDS.find(({ id }) => id === type);
}
