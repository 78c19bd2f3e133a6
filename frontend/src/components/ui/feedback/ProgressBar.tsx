import { clamp } from '@shared/utils/clamp';
import { cn } from '../cn';

interface ProgressBarProps {
  /** From 0 to 1, or to `max`; leave it out while the length of the work is unknown. */
  value?: number;
  /** For work that is counted in items. */
  max?: number;
  label: string;
}

export function ProgressBar({ value, max, label }: ProgressBarProps) {
  const percent = value === undefined ? undefined : Math.round(clamp(value / (max || 1), 0, 1) * 100);

  return (
    <div
      role="progressbar"
      aria-label={label}
      aria-valuenow={max === undefined ? percent : value}
      aria-valuemax={max}
      className="h-1 w-full overflow-hidden rounded-full bg-default"
    >
      <div
        style={{ width: `${percent ?? 33}%` }}
        className={cn(
          'h-full rounded-full bg-focus transition-[width]',
          percent === undefined && 'motion-safe:animate-indeterminate',
        )}
      />
    </div>
  );
}
