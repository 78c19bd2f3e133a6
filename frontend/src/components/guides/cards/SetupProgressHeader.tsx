/*
 * Shows the progress in words and as a row of bars, one for each step, filled up to and including
 * the current one: step 2 of 4 fills two. Steps count from 1. The bars are hidden from screen
 * readers because the words already say the same.
 */
import { cn } from '@/components/ui';

export function SetupProgressHeader({ current, total }: { current: number; total: number }) {
  return (
    <div className="flex flex-col gap-2 px-6 pt-5">
      <div className="flex justify-between text-caption text-secondary">
        <span>Getting set up</span>
        <span>
          Step {current} of {total}
        </span>
      </div>
      <div aria-hidden className="flex gap-1">
        {Array.from({ length: total }, (_, index) => index + 1).map((step) => (
          <span
            key={step}
            className={cn(
              'h-1 flex-1 rounded-full transition-colors',
              step <= current ? 'bg-accent' : 'bg-surface-4',
            )}
          />
        ))}
      </div>
    </div>
  );
}
