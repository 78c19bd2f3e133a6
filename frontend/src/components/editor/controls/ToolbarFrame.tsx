/*
 * Draws a toolbar as a row or a column and passes its position down by context. Flyouts inside
 * read that context to open away from the toolbar's edge. Groups and separators ask for the
 * orientation themselves, so they belong inside a frame.
 */
import type { ToolbarPosition } from '@shared/presets/editorPreferences';
import type { ComponentProps, ReactNode } from 'react';
import { cn } from '@/components/ui';
import { ToolbarPositionContext, useIsToolbarVertical } from './toolbarDock';

interface ToolbarFrameProps extends ComponentProps<'div'> {
  position: ToolbarPosition;
  label: string;
}

/** A floating toolbar. Its controls lay themselves out, and open their flyouts, away from its edge. */
export function ToolbarFrame({ position, label, className, children, ...rest }: ToolbarFrameProps) {
  // Only the right edge makes a column; the other positions share the row layout.
  const isVertical = position === 'right';

  return (
    <div
      role="toolbar"
      aria-label={label}
      aria-orientation={isVertical ? 'vertical' : 'horizontal'}
      {...rest}
      className={cn(
        'pointer-events-auto flex items-center gap-0.5 rounded-lg border border-default bg-raised p-1.5 shadow-popover',
        isVertical
          ? 'max-h-full w-12 flex-col overflow-y-auto [scrollbar-width:none]'
          : 'max-w-full flex-wrap justify-center',
        className,
      )}
    >
      <ToolbarPositionContext value={position}>{children}</ToolbarPositionContext>
    </div>
  );
}

/** Controls that move to a second row together when the toolbar has to wrap. */
export function ToolbarGroup({ children }: { children: ReactNode }) {
  // In a column `contents` removes the group's own box, so its controls become direct items of the
  // toolbar.
  return <div className={useIsToolbarVertical() ? 'contents' : 'flex items-center gap-0.5'}>{children}</div>;
}

/**
 * Runs across the toolbar: a flat line in a column, an upright one in a row.
 */
export function ToolbarSeparator() {
  const isVertical = useIsToolbarVertical();
  return (
    <span
      aria-hidden
      className={cn('shrink-0 bg-default', isVertical ? 'my-0.5 h-px w-5' : 'mx-1 h-5 w-px')}
    />
  );
}
