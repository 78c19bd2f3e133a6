/*
 * Draws one SVG over the window: a dimmed sheet with a hole around the target, and an optional
 * ring along the hole's edge. The same outline serves both, so they stay aligned as the rectangle
 * changes.
 */
import type { CSSProperties } from 'react';
import { cn } from '@/components/ui';
import { outlineOf, spotlightHole } from '@/utils/guides/spotlight';

interface SpotlightScrimProps {
  rect: DOMRect;
  target: Element;
  ring?: 'accent' | 'shimmer' | 'none';
  /** Dims less, and lets every click through. */
  isLight?: boolean;
}

/** Dims the window around one control, which stays usable. Nothing else takes the pointer meanwhile. */
export function SpotlightScrim({ rect, target, ring = 'accent', isLight }: SpotlightScrimProps) {
  const { innerWidth: width, innerHeight: height } = window;
  // The hole takes its corners from the target: "8px" is read as 8, and a value that doesn't start
  // with a number gives NaN, which becomes 0.
  const hole = spotlightHole(rect, Number.parseFloat(getComputedStyle(target).borderRadius) || 0, {
    width,
    height,
  });
  const outline = outlineOf(hole);
  // Set as a CSS property and not as an attribute, so that the transition on `d` can move the
  // hole. In a window of 1280 by 720 the sheet's path starts `M0 0h1280v720h-1280z`, and the
  // outline follows. Under the even-odd rule the inside of the outline is unfilled, so clicks
  // there miss the sheet and reach the control.
  const shape = (path: string): CSSProperties => ({ d: `path("${path}")` });

  return (
    <svg
      aria-hidden="true"
      width={width}
      height={height}
      className="pointer-events-none fixed inset-0 animate-fade-in *:transition-[d] *:duration-(--anim-normal) *:ease-standard"
    >
      <path
        style={shape(`M0 0h${width}v${height}h${-width}z${outline}`)}
        fillRule="evenodd"
        className={isLight ? 'fill-spotlight-light' : 'pointer-events-auto fill-spotlight'}
      />
      {ring !== 'none' && (
        <path
          style={shape(outline)}
          className={cn('fill-none stroke-2 stroke-accent', ring === 'shimmer' && 'animate-pulse')}
        />
      )}
    </svg>
  );
}
