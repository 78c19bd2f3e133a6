/*
 * Provides the shared building blocks of the asset panels: a scrolling column, a titled section
 * and a clickable tile. The scroller and the tile hand their remaining props on to the element, so
 * callers can set handlers and data attributes directly.
 */
import type { ComponentProps, ReactNode } from 'react';
import { cn } from '@/components/ui';

/** The scrolling part of an asset panel. */
export function AssetScroller({ className, ...rest }: ComponentProps<'div'>) {
  return (
    <div
      {...rest}
      className={cn('flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto p-3 *:shrink-0', className)}
    />
  );
}

interface AssetGroupProps {
  title: string;
  /**
   * Small text beside the title; when missing or empty, no element is drawn for it.
   */
  note?: string;
  dataTour?: string;
  children: ReactNode;
}

export function AssetGroup({ title, note, dataTour, children }: AssetGroupProps) {
  return (
    <section aria-label={title} data-tour={dataTour} className="flex flex-col gap-2">
      <div className="flex items-baseline gap-1.5">
        <h3 className="eyebrow">{title}</h3>
        {note && <span className="text-micro text-tertiary">{note}</span>}
      </div>
      {children}
    </section>
  );
}

/** Something that one click adds to the design. */
export function AssetTile({ className, ...button }: ComponentProps<'button'>) {
  // `type` stands before the spread, so a caller can replace it. `className` comes after, so the
  // caller's classes join the tile's own and do not overwrite them.
  return (
    <button
      type="button"
      {...button}
      className={cn(
        'flex flex-col items-center justify-center gap-1.5 rounded-md border bg-surface-2 p-2 text-caption text-secondary transition-colors hover:border-strong hover:bg-surface-3 hover:text-primary',
        className,
      )}
    />
  );
}
