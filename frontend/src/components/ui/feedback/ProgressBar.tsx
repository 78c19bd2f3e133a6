import { cn } from '../cn';

interface ProgressBarProps {
  /** From 0 to 1; leave it out while the length of the work is unknown. */
  value?: number;
  label: string;
  className?: string;
}

export function ProgressBar({ value, label, className }: ProgressBarProps) {
  const percent = value === undefined ? undefined : Math.round(Math.min(1, Math.max(0, value)) * 100);

  return (
    <div
      role="progressbar"
      aria-label={label}
      aria-valuenow={percent}
      className={cn('h-1 w-full overflow-hidden rounded-full bg-default', className)}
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
