import { type NodeTemplate, rectangleTemplate } from '../layouts/layoutTemplates';
import type { GradientFill } from '../node';

/** Colours that run into each other over the whole canvas. */
export function sky(direction: string, ...colors: string[]): NodeTemplate {
  const stops = colors.map((color, index) => ({ color, position: (index * 100) / (colors.length - 1) }));
  return rectangleTemplate(
    [0, 0, 1920, 1080],
    JSON.stringify({ type: 'linear', direction, stops } satisfies GradientFill),
  );
}

/** A soft light around a point of the canvas. It has faded out before the edge of its box. */
export function glow(x: number, y: number, radius: number, rgb: string, strength: number): NodeTemplate {
  const stops = [1, 0.8, 0.45, 0.16, 0.03, 0].map((share, step) => ({
    color: `rgba(${rgb},${(strength * share).toFixed(3)})`,
    position: step * 14,
  }));
  const fill = JSON.stringify({ type: 'radial', direction: 'radial-center', stops } satisfies GradientFill);
  return rectangleTemplate([x - radius, y - radius, radius * 2, radius * 2], fill);
}
