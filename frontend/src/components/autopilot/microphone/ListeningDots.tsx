/*
 * Turns the listening state into coloured dots and a label. LOOK picks the colours by state, the
 * data-listening attribute exposes the state on the element, and StepTransition is given the label
 * as its step. The status role lets screen readers announce a new label.
 */
import { cn, StepTransition } from '@/components/ui';
import type { ListeningIndicator } from '@/utils/autopilot/listeningIndicator';

/**
 * Keyed by the indicator's own state type, so a state added there does not compile until it has a
 * look here.
 */
const LOOK: Record<ListeningIndicator['state'], { dot: string; label: string }> = {
  off: { dot: 'text-tertiary', label: 'text-secondary' },
  rest: { dot: 'text-accent-text', label: 'text-secondary' },
  reconnecting: { dot: 'text-warning', label: 'text-warning' },
  checking: { dot: 'scale-125 text-warning', label: 'text-warning' },
  found: { dot: 'scale-125 text-success', label: 'text-success' },
  missed: { dot: 'text-error', label: 'text-error' },
};

/** How listening goes, in three dots and a few words. */
export function ListeningDots({ state, label, inline = false }: ListeningIndicator & { inline?: boolean }) {
  // Inline, the label is cut to one line, so the tooltip repeats it in full. Stacked, it may take
  // two lines and has no tooltip.
  const look = LOOK[state];

  return (
    <div
      role="status"
      data-tour="aipanel.listening-dots"
      data-listening={state}
      data-tooltip={inline ? label : undefined}
      className={cn('flex min-w-0 items-center', inline ? 'gap-2.5' : 'flex-col gap-2')}
    >
      <span
        aria-hidden
        className={cn('listening-dots flex gap-1.5 transition-[scale,color] *:size-1.5', look.dot)}
      >
        <span />
        <span />
        <span />
      </span>
      <StepTransition step={label}>
        {(shown) => (
          <p
            className={cn(
              'min-h-4.5 text-control font-medium',
              inline ? 'truncate' : 'line-clamp-2 text-center text-balance',
              look.label,
            )}
          >
            {shown}
          </p>
        )}
      </StepTransition>
    </div>
  );
}
