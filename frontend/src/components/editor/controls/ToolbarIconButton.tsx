import type { ComponentProps } from 'react';
import { cn, Icon, type IconSource } from '@/components/ui';
import { useIsToolbarVertical } from './toolbarDock';

export interface ToolbarIconButtonProps extends ComponentProps<'button'> {
  icon: IconSource;
  /** The accessible name, and the tooltip unless `tooltip` gives another. */
  ariaLabel: string;
  tooltip?: string;
  /** A caption beside the icon. A vertical toolbar has no room for it, nor has a narrow canvas. */
  label?: string;
  /** For a toolbar short enough to show the caption on a narrow canvas too. */
  keepsLabel?: boolean;
  /** The setting's current value, in the caption's place. It is no part of the name; the tooltip speaks it. */
  readout?: string;
  isActive?: boolean;
  dataTour?: string;
  tone?: 'warning';
  badge?: boolean;
}

export function ToolbarIconButton({
  icon,
  ariaLabel,
  tooltip = ariaLabel,
  label,
  keepsLabel,
  readout,
  isActive,
  dataTour,
  tone,
  badge,
  className,
  children,
  ...button
}: ToolbarIconButtonProps) {
  const isVertical = useIsToolbarVertical();

  return (
    <button
      type="button"
      aria-label={ariaLabel}
      aria-description={readout && tooltip}
      aria-pressed={isActive}
      data-tooltip={tooltip}
      data-tour={dataTour}
      {...button}
      className={cn(
        'relative flex h-8 min-w-8 items-center justify-center gap-1.5 rounded-sm text-control font-medium transition-colors',
        'enabled:hover:bg-hover disabled:cursor-not-allowed disabled:opacity-40 aria-expanded:bg-pressed',
        'aria-pressed:bg-accent-soft aria-pressed:text-accent-text',
        tone === 'warning'
          ? 'bg-warning/12 text-warning'
          : 'text-secondary enabled:hover:text-primary aria-expanded:text-primary',
        // A column's buttons give way in a low window, so that the last of them stays in sight.
        isVertical ? 'min-h-6' : 'shrink-0 px-2',
        className,
      )}
    >
      <Icon icon={icon} size={16} />
      {!isVertical && label && <span className={cn(!keepsLabel && '@max-[1100px]:hidden')}>{label}</span>}
      {!isVertical && readout && (
        <span
          data-readout={readout}
          className="max-w-28 truncate tabular-nums after:content-[attr(data-readout)]"
        />
      )}
      {!isVertical && children}
      {badge && <span className="absolute top-1 right-1 size-1.5 rounded-full bg-focus" />}
    </button>
  );
}
