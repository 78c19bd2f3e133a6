import { LRUCache } from 'lru-cache';
import { roundedRectPath } from './roundedRectPath';

/** A blur hides the missing detail, so the sprite is drawn at half size. */
const RESOLUTION = 0.5;
const STROKES = [
  { width: 4, blur: 6, opacity: 1 },
  { width: 10, blur: 14, opacity: 1 },
  { width: 22, blur: 30, opacity: 0.85 },
  { width: 36, blur: 52, opacity: 0.55 },
];

interface RimShape {
  w: number;
  h: number;
  r: number;
  pad: number;
  scale: number;
  cutInterior: boolean;
}

const sprites = new LRUCache<string, string>({ max: 32 });

function drawGlow(context: CanvasRenderingContext2D, { w, h, r, pad, scale, cutInterior }: RimShape): void {
  // Each shape is drawn far off the canvas and only its shadow falls on it.
  const away = 2 * (w + 2 * pad) + 200;
  const inset = (by: number, shift: number) =>
    new Path2D(roundedRectPath(pad + by - shift, pad + by, w - 2 * by, h - 2 * by, r - by));

  context.scale(RESOLUTION, RESOLUTION);
  context.shadowColor = 'white';
  context.shadowOffsetX = away * RESOLUTION;

  for (const { width, blur, opacity } of STROKES) {
    context.lineWidth = width * scale;
    context.shadowBlur = blur * scale * RESOLUTION;
    context.globalAlpha = opacity;
    context.stroke(inset(1, away));
  }

  context.globalCompositeOperation = 'destination-out';
  context.globalAlpha = 0.55;
  context.shadowBlur = 26 * scale * RESOLUTION;
  context.fill(inset(12 * scale, away));

  if (cutInterior) {
    context.globalAlpha = 1;
    context.shadowColor = 'transparent';
    context.fill(inset(0, 0));
  }
}

/** The soft glow around a rounded rectangle, as an image address; nothing where the page cannot draw. */
export function rimShadowSprite(shape: RimShape): string | undefined {
  const { w, h, r, pad, scale, cutInterior } = shape;
  const key = [w, h, r, pad, scale, cutInterior ? 'cut' : 'soft'].join('x');
  if (sprites.has(key)) return sprites.get(key);

  const canvas = document.createElement('canvas');
  canvas.width = Math.max(2, Math.ceil((w + 2 * pad) * RESOLUTION));
  canvas.height = Math.max(2, Math.ceil((h + 2 * pad) * RESOLUTION));

  const context = canvas.getContext('2d');
  if (!context || typeof Path2D === 'undefined') return undefined;

  drawGlow(context, shape);
  const sprite = canvas.toDataURL('image/png');
  sprites.set(key, sprite);
  return sprite;
}
