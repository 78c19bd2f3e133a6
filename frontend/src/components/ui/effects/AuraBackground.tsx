/*
 * Paints a decorative glow from four radial gradients that drift at different speeds. Each blob is
 * two nested spans: the outer one carries the animation, the inner one the position and the
 * gradient, whose stops come from the shared falloff table scaled by the blob's peak.
 */
import type { ComponentProps } from 'react';
import { cn } from '../cn';
import { toTwoDecimals } from './roundedRectPath';

/**
 * The unequal durations let the blobs fall out of step. A blob's position in the list also picks
 * its numbered colour variable, so a fifth entry would need a fifth colour in both tints.
 */
const BLOBS = [
  { peak: 0.72, left: '10%', top: '55%', width: '86%', drift: '78% -25%', seconds: 5 },
  { peak: 0.65, left: '82%', top: '15%', width: '76%', drift: '-70% 67%', seconds: 7 },
  { peak: 0.55, left: '48%', top: '92%', width: '92%', drift: '10% -87%', seconds: 4.3 },
  { peak: 0.5, left: '78%', top: '68%', width: '70%', drift: '-60% -40%', seconds: 6.1 },
];

/** From a blob's centre outwards: position in percent, and share of its peak opacity. */
const FALLOFF = [
  [0, 0.92],
  [12, 0.7],
  [24, 0.48],
  [36, 0.31],
  [48, 0.17],
  [60, 0.08],
  [70, 0.03],
  [80, 0],
] as const;

/**
 * Relative colour syntax keeps the channels and replaces the alpha, which works even for a `var()`
 * that script has not resolved.
 */
export const withOpacity = (color: string, opacity: number) =>
  `rgb(from ${color} r g b / ${toTwoDecimals(opacity)})`;

interface AuraBackgroundProps extends Pick<ComponentProps<'span'>, 'className' | 'onTransitionEnd'> {
  defaultOpacity?: boolean;
  tint?: 'default' | 'teal';
  paused?: boolean;
}

/** A slowly drifting glow. Its container should be positioned, and clip. */
export function AuraBackground({
  defaultOpacity = true,
  tint = 'default',
  paused = false,
  className,
  onTransitionEnd,
}: AuraBackgroundProps) {
  return (
    <span
      aria-hidden
      onTransitionEnd={onTransitionEnd}
      className={cn('pointer-events-none absolute -inset-4', defaultOpacity && 'opacity-60', className)}
    >
      {BLOBS.map(({ peak, drift, seconds, ...place }, index) => {
        // The colour also serves as the key, so a change of tint mounts new blobs and their drift
        // starts over.
        const color = `var(--color-${tint === 'teal' ? 'teal' : 'aura'}-${index + 1})`;
        // At the centre of the first blob, 0.72 × 0.92 = 0.6624, written as opacity 0.66 at 0%.
        const stops = FALLOFF.map(([position, share]) => `${withOpacity(color, peak * share)} ${position}%`);
        const motion = {
          '--drift': drift,
          animationDuration: `${seconds}s`,
          animationPlayState: paused ? 'paused' : 'running',
        };

        return (
          <span
            key={color}
            style={motion}
            className="absolute inset-0 motion-safe:animate-[aura-drift_ease-in-out_infinite_alternate]"
          >
            <span
              style={{ ...place, background: `radial-gradient(closest-side, ${stops.join(', ')})` }}
              className="absolute aspect-square -translate-1/2"
            />
          </span>
        );
      })}
    </span>
  );
}
