/*
 * Draws the fixed guides over the canvas: a grid with centre lines, the safe zone, and a line at
 * two thirds of the height. The two SVG overlays use a viewBox in canvas units and stretch to
 * their container, so their coordinates need no scaling. None of the guides takes pointer events,
 * which leaves the nodes beneath them reachable.
 */
import type { CanvasSize } from '@shared/presets/canvas';
import { memo } from 'react';
import { safeZoneRect } from '@/utils/editor/geometry/snapping';

const OVERLAY = 'pointer-events-none absolute inset-0 size-full';
/**
 * The ids also name the SVG patterns, which `url(#...)` looks up in the whole page, so they must
 * be unique there. Sizes are in canvas units.
 */
const GRIDS = [
  { id: 'grid-minor', cell: 40, opacity: 0.2, strokeWidth: 3 },
  { id: 'grid-major', cell: 200, opacity: 0.5, strokeWidth: 4 },
];
const BRACKET_ARM = 24;

/** Its lines invert what lies under them, so they show on any design. */
export const GridOverlay = memo(function GridOverlay({ canvas: { width, height } }: { canvas: CanvasSize }) {
  // Each pattern tile draws only its top and left edge, and its neighbours supply the rest. Half
  // of each stroke falls outside the tile and is clipped, so a width of 3 shows as 1.5.
  return (
    <svg
      aria-hidden
      viewBox={`0 0 ${width} ${height}`}
      stroke="white"
      fill="none"
      className={`${OVERLAY} mix-blend-difference`}
    >
      {GRIDS.map(({ id, cell, ...line }) => (
        <g key={id}>
          <pattern id={id} width={cell} height={cell} patternUnits="userSpaceOnUse">
            <path d={`M${cell} 0H0V${cell}`} {...line} />
          </pattern>
          <rect width={width} height={height} fill={`url(#${id})`} stroke="none" />
        </g>
      ))}
      <path
        d={`M${width / 2} 0V${height}M0 ${height / 2}H${width}`}
        opacity={0.8}
        strokeWidth={2.5}
        strokeDasharray="12 6"
      />
      <circle cx={width / 2} cy={height / 2} r={8} opacity={0.9} strokeWidth={2} />
      <circle cx={width / 2} cy={height / 2} r={3} fill="white" />
    </svg>
  );
});

export const SafeZoneOverlay = memo(function SafeZoneOverlay({
  canvas,
  scale,
}: {
  canvas: CanvasSize;
  scale: number;
}) {
  const zone = safeZoneRect(canvas);
  // Goes through the four corners. `across` and `down` are 1 or -1 and point from the corner into
  // the zone.
  const brackets = [1, -1].flatMap((across) =>
    [1, -1].map((down) => {
      const x = across > 0 ? zone.x : zone.x + zone.width;
      const y = down > 0 ? zone.y : zone.y + zone.height;
      // With a zone at x 100, y 50 and width 800, the top right corner gives `M876 50H900V74`.
      return `M${x + across * BRACKET_ARM} ${y}H${x}V${y + down * BRACKET_ARM}`;
    }),
  );

  // The viewBox shrinks with the zoom, so the label's font size is divided by the scale to stay
  // readable. At scale 0.5 it is 22 units, shown as 11 pixels.
  return (
    <svg
      aria-hidden
      viewBox={`0 0 ${canvas.width} ${canvas.height}`}
      color="rgba(34, 197, 94, 0.7)"
      className={OVERLAY}
    >
      <g fill="none" stroke="currentColor">
        <rect {...zone} strokeWidth={2} strokeDasharray="8 4" />
        <path d={brackets.join('')} strokeWidth={3} strokeLinecap="round" />
      </g>
      <text
        x="50%"
        y={zone.y - 8}
        textAnchor="middle"
        fill="currentColor"
        fontSize={11 / scale}
        fontWeight={500}
      >
        SAFE ZONE
      </text>
    </svg>
  );
});

/** The canvas is dark behind an online layout, whatever the theme. */
export function LowerThirdGuideOverlay() {
  return (
    <div
      aria-hidden
      data-theme="dark"
      data-testid="lower-third-guide"
      className="pointer-events-none absolute inset-x-0 top-2/3 flex items-center gap-1 px-1.5"
    >
      <span className="-mt-1.5 size-1.5 rounded-full bg-preset" />
      <span className="-mt-1.5 h-px flex-1 bg-preset/60" />
      <span className="-mt-1.5 size-1.5 rounded-full bg-preset" />
      <span className="absolute bottom-2 left-1/2 -translate-x-1/2 rounded-full border border-preset/40 bg-surface-1/85 px-2 text-micro font-semibold tracking-wide text-preset uppercase">
        Lower Third
      </span>
    </div>
  );
}
