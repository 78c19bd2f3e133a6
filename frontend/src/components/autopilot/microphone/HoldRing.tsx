/*
 * Draws a faint circle with a second one on top that fills over the time of the hold.
 */
import { cn } from '@/components/ui';

interface HoldRingProps {
  isHolding: boolean;
  holdMs: number;
  className: string;
}

/** Lies over a button that has to be held, and fills meanwhile. */
export function HoldRing({ isHolding, holdMs, className }: HoldRingProps) {
  // With a path length of 1, offset 1 hides the stroke and 0 shows it whole. For a holdMs of 800
  // it fills in 800 ms; letting go sets 0 ms, so it empties at once.
  return (
    <svg
      aria-hidden
      viewBox="0 0 100 100"
      className={cn('pointer-events-none absolute -rotate-90 fill-none stroke-4', className)}
    >
      <circle cx="50" cy="50" r="47" className="stroke-current opacity-15" />
      <circle
        cx="50"
        cy="50"
        r="47"
        pathLength="1"
        strokeDasharray="1"
        strokeDashoffset={isHolding ? 0 : 1}
        style={{ transition: `stroke-dashoffset ${isHolding ? holdMs : 0}ms linear` }}
        className="stroke-danger"
      />
    </svg>
  );
}
