/*
 * Draws a focusable separator that resizes panels by mouse or arrow keys. The sizes belong to the
 * caller: begin describes a resize from the current ones, the mouse path hands that to the pointer
 * drag helper, and the keyboard path completes it within a single key press.
 */
import type { KeyboardEvent } from 'react';
import { cn } from '@/components/ui';
import { markKeyEventHandled } from '@/utils/keyboard';
import { type Drag, startPointerDrag } from '@/utils/workspace/pointerDrag';

const KEY_STEP = 24;
/**
 * The orientation is that of the line itself, so a vertical separator moves left and right. Arrows
 * along the line have no entry.
 */
const KEY_DIRECTION: Record<string, Record<string, number>> = {
  vertical: { ArrowLeft: -1, ArrowRight: 1 },
  horizontal: { ArrowUp: -1, ArrowDown: 1 },
};

interface ResizeHandleProps {
  label: string;
  orientation: 'vertical' | 'horizontal';
  size: number;
  /** Describes a resize that starts from the current sizes. */
  begin(): Drag;
  dataTour?: string;
  className: string;
}

/** The gap between two panels, which resizes them. */
export function ResizeHandle({ label, orientation, size, begin, dataTour, className }: ResizeHandleProps) {
  const vertical = orientation === 'vertical';

  function onKeyDown(event: KeyboardEvent) {
    const direction = KEY_DIRECTION[orientation]?.[event.key];
    // Other keys leave before preventDefault, so Tab and the rest keep their usual effect.
    if (!direction) return;

    event.preventDefault();
    markKeyEventHandled(event.nativeEvent);
    // A fresh drag for each press, so repeated presses add up. ArrowLeft gives -1 * 24, and
    // valueFor turns that offset of -24 into the size to end on.
    const drag = begin();
    drag.onEnd(drag.valueFor(direction * KEY_STEP), true);
  }

  return (
    <div
      role="separator"
      tabIndex={0}
      aria-label={label}
      aria-orientation={orientation}
      aria-valuenow={Math.round(size)}
      data-tour={dataTour}
      onMouseDown={(event) => startPointerDrag({ event, ...begin() })}
      onKeyDown={onKeyDown}
      className={cn(
        'group grid place-items-center outline-none',
        vertical ? 'cursor-col-resize' : 'cursor-row-resize',
        className,
      )}
    >
      <span
        className={cn(
          'rounded-full bg-default transition-colors group-hover:bg-focus group-focus-visible:bg-focus group-active:bg-focus',
          vertical ? 'h-9 w-0.5' : 'h-0.5 w-9',
        )}
      />
    </div>
  );
}
