/*
 * Draws one row for something heard outside the plan: icon, title with a caption, then a live
 * badge or a remove button, then whatever controls the caller adds. The row keeps no state, and
 * the callbacks it is given decide what can be done with it.
 */
import { BookOpen } from 'lucide-react';
import type { ReactNode } from 'react';
import { LiveBadge } from '@/components/live/LiveBadge';
import { ConfirmRemoveButton, cn } from '@/components/ui';
import { RowTitle } from './RowTitle';

interface AdditionRowProps {
  title: string;
  /** The quiet line under the title. */
  caption: ReactNode;
  /**
   * Tooltip for the caption.
   */
  captionHint?: string;
  isLive?: boolean;
  /**
   * Without it the title is plain text and not a button.
   */
  onShow?(): void;
  /**
   * Without it the row has no remove button.
   */
  onRemove?(): void;
  /** More controls, at the right. */
  children?: ReactNode;
}

/** A row of what was heard outside the plan. It has no place of its own in the service, so it cannot be moved. */
export function AdditionRow({
  title,
  caption,
  captionHint,
  isLive = false,
  onShow,
  onRemove,
  children,
}: AdditionRowProps) {
  // React would write false into a data attribute as text, and a selector for its mere presence
  // would match, so undefined leaves it out. The badge and the remove button share one grid cell
  // and swap by opacity on hover or focus, so the row's width doesn't jump.
  return (
    <div
      data-live-row={isLive || undefined}
      className="group/row flex h-11 items-center gap-1 rounded-md pr-1 pl-5 transition-colors hover:bg-hover"
    >
      <span className="grid size-8 shrink-0 place-items-center text-verse">
        <BookOpen size={16} />
      </span>
      <div className={cn('flex min-w-0 flex-1 flex-col', !isLive && 'text-secondary')}>
        <RowTitle title={title} isButton={Boolean(onShow)} aria-label={`Show ${title}`} onClick={onShow} />
        <span data-tooltip={captionHint} className="self-start truncate text-caption text-tertiary">
          {caption}
        </span>
      </div>

      <span className="grid shrink-0 items-center justify-items-end *:[grid-area:1/1]">
        {isLive && (
          <LiveBadge className="transition-opacity group-focus-within/row:opacity-0 group-hover/row:opacity-0" />
        )}
        {onRemove && (
          <ConfirmRemoveButton
            label={title}
            iconSize={14}
            onConfirm={onRemove}
            className="opacity-0 transition-opacity group-focus-within/row:opacity-100 group-hover/row:opacity-100"
          />
        )}
      </span>
      {children}
    </div>
  );
}
