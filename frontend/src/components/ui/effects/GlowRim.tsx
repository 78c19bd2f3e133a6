/*
 * Wraps one control and lays two decorative layers over it, a soft outer glow and a thin rim, each
 * with dots that run along a path. An observer measures the control into state, and both layers
 * draw from that one measurement, so neither appears before it exists. Sizes, tracks and lap time
 * therefore change together when the control is resized.
 */
import { clamp } from '@shared/utils/clamp';
import { type CSSProperties, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { cn } from '../cn';
import { withOpacity } from './AuraBackground';
import { rimShadowSprite } from './rimShadowSprite';
import { clampRadius, roundedRectPath, toTwoDecimals } from './roundedRectPath';

const RIM = 1.5;
const GLOW_OUTSET = 14;
const DOT_SCALE = 0.3;

interface Dot {
  index: number;
  size: number;
  alpha: number;
}

/**
 * A dot's `index`, not its place in the array, sets its colour and its lag. The glow skips 1, so
 * its second dot travels with the third dot of the core.
 */
const CORE = {
  inner: 1,
  middle: 0.5,
  dots: [
    { index: 0, size: 60, alpha: 1 },
    { index: 1, size: 52, alpha: 0.72 },
    { index: 2, size: 46, alpha: 0.52 },
    { index: 3, size: 40, alpha: 0.38 },
  ],
};
const GLOW = {
  inner: 0.9,
  middle: 0.3,
  dots: [
    { index: 0, size: 220, alpha: 1 },
    { index: 2, size: 190, alpha: 0.6 },
  ],
};

function cometDotStyle(
  { index, size, alpha }: Dot,
  layer: typeof CORE,
  lap: number,
  paused: boolean,
): CSSProperties {
  // Indices 0 to 3 give colours 1, 1, 2 and 3.
  const color = `var(--color-aura-${(Math.floor(index / 1.5) % 4) + 1})`;

  // The negative delay starts every dot in mid-animation, so none waits at the start. With a lap
  // of 20 seconds, index 0 gets -20 and index 1 gets -19.6, which puts it 0.4 seconds behind. The
  // play state stays undefined when not paused, because an inline `running` would override the
  // class that stops motion for users who prefer less.
  return {
    width: toTwoDecimals(size * DOT_SCALE),
    background: `radial-gradient(closest-side, ${withOpacity(color, alpha * layer.inner)}, ${withOpacity(color, alpha * layer.middle)}, transparent)`,
    animationDuration: `${lap}s`,
    animationDelay: `${toTwoDecimals(lap * (0.02 * index - 1))}s`,
    animationPlayState: paused ? 'paused' : undefined,
  };
}

function measureRim(control: HTMLElement, glow: boolean) {
  const { offsetWidth: w, offsetHeight: h } = control;
  // A computed radius can still be a percentage: 50% on a control 200 wide and 40 high gives 100,
  // then clamped to 20.
  const corner = getComputedStyle(control).borderTopLeftRadius;
  const r = clampRadius(w, h, (Number.parseFloat(corner) || 0) * (corner.endsWith('%') ? w / 100 : 1));

  // The track follows the middle of the rim's thickness, hence half of RIM off each side and off
  // the radius.
  const [width, height, radius] = [w - RIM, h - RIM, Math.max(0, r - RIM / 2)];
  // The straight sides lose two radii each and the four corners together make one full circle. A
  // length of 650 gives a lap of 20 seconds; the limits are 16 and 30.
  const perimeter = 2 * (width + height) - 8 * radius + 2 * Math.PI * radius;
  // Each layer has its own origin. The glow box begins GLOW_OUTSET outside the control, so its
  // track is shifted by that much to lie over the same line.
  const trackAt = (outset: number) =>
    roundedRectPath(outset + RIM / 2, outset + RIM / 2, width, height, radius);

  return {
    radius: r,
    coreTrack: trackAt(0),
    glowTrack: trackAt(GLOW_OUTSET),
    lap: toTwoDecimals(clamp(perimeter / 32.5, 16, 30)),
    mask: glow
      ? rimShadowSprite({ w, h, r, pad: GLOW_OUTSET, scale: DOT_SCALE, cutInterior: true })
      : undefined,
  };
}

interface GlowRimProps {
  glow?: boolean;
  paused?: boolean;
  active?: boolean;
  className?: string;
  /** One control, whose corners the rim follows. */
  children: ReactNode;
}

/** A thin lit rim, with a comet that travels slowly along it. */
export function GlowRim({ glow = true, paused = false, active = true, className, children }: GlowRimProps) {
  const hostRef = useRef<HTMLSpanElement>(null);
  const [rim, setRim] = useState<ReturnType<typeof measureRim>>();

  useLayoutEffect(() => {
    const control = hostRef.current?.firstElementChild;
    if (!active || !(control instanceof HTMLElement)) return;

    // Observing reports the current size once, which supplies the first measurement. A control
    // hidden from layout has no width, and then the last good measurement is kept.
    const observer = new ResizeObserver(() => control.offsetWidth > 0 && setRim(measureRim(control, glow)));
    observer.observe(control);
    return () => observer.disconnect();
  }, [active, glow]);

  const comet = (layer: typeof CORE, track: string, lap: number) =>
    layer.dots.map((dot) => (
      <span
        key={dot.index}
        style={{ ...cometDotStyle(dot, layer, lap, paused), offsetPath: `path("${track}")` }}
        className="absolute top-0 left-0 aspect-square animate-[comet-lap_linear_infinite] motion-reduce:[animation-play-state:paused]"
      />
    ));

  // The rim is drawn after the glow, so it lies on top. Its mask excludes the content box from the
  // whole box, and with padding equal to RIM only a ring of 1.5 pixels remains visible.
  return (
    <span ref={hostRef} className={cn('relative inline-flex', className)}>
      {children}
      {active && rim?.mask && (
        <span
          aria-hidden
          style={{ inset: -GLOW_OUTSET, mask: `url(${rim.mask}) 0 0 / 100% 100%` }}
          className="pointer-events-none absolute overflow-hidden bg-aura-1/15"
        >
          {comet(GLOW, rim.glowTrack, rim.lap)}
        </span>
      )}
      {active && rim && (
        <span
          aria-hidden
          style={{
            padding: RIM,
            borderRadius: rim.radius,
            mask: 'linear-gradient(black 0 0) content-box exclude, linear-gradient(black 0 0)',
          }}
          className="pointer-events-none absolute inset-0 overflow-hidden bg-aura-1/45"
        >
          {comet(CORE, rim.coreTrack, rim.lap)}
        </span>
      )}
    </span>
  );
}
