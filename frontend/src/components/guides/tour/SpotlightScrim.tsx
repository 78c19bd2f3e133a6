import type { CSSProperties } from 'react';
import { outlineOf, spotlightHole } from '@/utils/guides/spotlight';

interface SpotlightScrimProps {
  rect: DOMRect;
  target: Element;
}

/** Dims the window around one control, which stays usable. Nothing else takes the pointer meanwhile. */
export function SpotlightScrim({ rect, target }: SpotlightScrimProps) {
  const { innerWidth: width, innerHeight: height } = window;
  const hole = spotlightHole(rect, Number.parseFloat(getComputedStyle(target).borderRadius) || 0, {
    width,
    height,
  });
  const outline = outlineOf(hole);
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
        className="pointer-events-auto fill-spotlight"
      />
      <path style={shape(outline)} className="fill-none stroke-2 stroke-accent" />
    </svg>
  );
}
