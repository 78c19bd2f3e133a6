/*
 * Floats a panel with an arrow beside a trigger or a given rectangle. Popover listens for Escape
 * and keeps Panel mounted until the exit animation is over. Panel hands the anchor to Floating UI,
 * which works out width, position and arrow, and joins in the keyboard handling that suits its
 * role. Closing always goes through onClose; the caller owns isOpen.
 */
import { arrow, autoUpdate, FloatingArrow, flip, offset, shift, size, useFloating } from '@floating-ui/react';
import { type ReactNode, type RefObject, useLayoutEffect, useRef } from 'react';
import { cn } from '../cn';
import { useMenuKeyboardNavigation } from '../menus/useMenuKeyboardNavigation';
import { Layer, OutsideClickCatcher } from './Layer';
import { useEscapeLayer } from './useEscapeLayer';
import { usePresence } from './usePresence';
import { useTabThroughPanel } from './useTabThroughPanel';

export const FLOATING_PANEL = 'rounded-md border border-default bg-raised text-primary shadow-popover';

/**
 * The 32px in the panel's width and height limits is twice this, so change them together.
 */
const WINDOW_MARGIN = 16;
const EXIT_MS = 100;

export interface PopoverProps {
  isOpen: boolean;
  onClose(): void;
  triggerRef?: RefObject<HTMLElement | null>;
  /** Wins over the trigger's own box. */
  anchorRect?: Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'> | null;
  /** The panel's width; below an anchor that is wider, the anchor's. */
  minWidth?: number;
  /**
   * Capped by the window: in one 400px high, the default 420 becomes 368.
   */
  maxHeight?: number;
  gap?: number;
  placement?: 'below' | 'right';
  /**
   * Counts for 'below' alone; a panel on the right lines up with the anchor's top.
   */
  align?: 'start' | 'end';
  dismissOnOutsideClick?: boolean;
  /** For a panel that opens by itself: Escape and the workspace's shortcuts work as if it were not there. */
  passive?: boolean;
  role?: 'dialog' | 'menu' | 'listbox';
  /** A menu and a list box take the focus unless this says otherwise, and move it with the arrow keys. */
  takesFocus?: boolean;
  ariaLabel?: string;
  ariaLabelledBy?: string;
  panelId?: string;
  panelClassName?: string;
  zClassName?: string;
  children: ReactNode;
}

/** A floating panel beside an anchor, flipped and shifted to stay inside the window. */
export function Popover(props: PopoverProps) {
  // Tied to isOpen, so a panel that is fading out leaves Escape to others.
  useEscapeLayer(props.isOpen && !props.passive, props.onClose);
  return usePresence(props.isOpen, EXIT_MS) ? <Panel {...props} /> : null;
}

function Panel({
  isOpen,
  onClose,
  triggerRef,
  anchorRect,
  minWidth = 0,
  maxHeight = 420,
  gap = 8,
  placement = 'below',
  align = 'start',
  dismissOnOutsideClick = true,
  passive = false,
  role = 'dialog',
  takesFocus = role !== 'dialog',
  ariaLabel,
  ariaLabelledBy,
  panelId,
  panelClassName,
  zClassName = 'z-(--z-popover)',
  children,
}: PopoverProps) {
  const panelRef = useRef<HTMLDivElement>(null);
  const arrowRef = useRef<SVGSVGElement>(null);
  const below = placement === 'below';

  // The order of the middleware matters: the width is set before flip and shift check for
  // overflow, and the arrow comes last to aim at the anchor from the final position. With
  // transform off, the panel is placed by left and top, which leaves transform free for the
  // animations.
  const {
    refs,
    floatingStyles,
    context,
    middlewareData,
    placement: placed,
  } = useFloating({
    strategy: 'fixed',
    transform: false,
    placement: below ? `bottom-${align}` : 'right-start',
    whileElementsMounted: autoUpdate,
    middleware: [
      offset(gap),
      size(
        {
          apply({ rects: { reference }, elements }) {
            // Below an anchor 260px wide, a minWidth of 200 gives 260; below one of 120px it gives
            // 200. On the right a minWidth of 200 is used as it is, and 0 takes the anchor's
            // width.
            const width = below ? Math.max(minWidth, reference.width) : minWidth || reference.width;
            elements.floating.style.width = `${width}px`;
          },
        },
        [minWidth, below],
      ),
      flip({ padding: WINDOW_MARGIN, crossAxis: false }),
      shift({ padding: WINDOW_MARGIN, crossAxis: true }),
      arrow({ element: arrowRef, padding: 12 }),
    ],
  });

  // Split into numbers so that the effect below compares values: a new but equal rectangle does
  // not place the panel again.
  const { left = 0, top = 0, right = 0, bottom = 0 } = anchorRect ?? {};
  const hasAnchorRect = Boolean(anchorRect);

  // Skipped while closing, so the panel fades out where it was even if the caller has already
  // cleared anchorRect.
  useLayoutEffect(() => {
    if (!isOpen) return;

    // Floating UI accepts any object with this method as an anchor, so no element is needed.
    const box = { getBoundingClientRect: () => new DOMRect(left, top, right - left, bottom - top) };
    refs.setPositionReference(hasAnchorRect ? box : (triggerRef?.current ?? null));
  }, [isOpen, hasAnchorRect, left, top, right, bottom, triggerRef, refs]);

  const menu = useMenuKeyboardNavigation({
    panelRef,
    triggerRef,
    onClose,
    active: isOpen && takesFocus,
  });

  // A menu or list box is left out here, as is a passive panel.
  useTabThroughPanel({ panelRef, triggerRef, active: isOpen && role === 'dialog' && !passive });

  const { x, y } = middlewareData.arrow ?? {};
  // Makes the panel grow from its arrow. With x at 20, a panel below gives '20px top'; flipped
  // above the anchor it gives '20px bottom'.
  const transformOrigin = below
    ? `${x ?? 0}px ${placed.startsWith('top') ? 'bottom' : 'top'}`
    : `${placed.startsWith('left') ? 'right' : 'left'} ${y ?? 0}px`;
  const semantics = {
    role,
    'aria-label': ariaLabel,
    'aria-labelledby': ariaLabelledBy,
    onKeyDown: menu.onKeyDown,
  };

  // The outer box is positioned and the inner one scrolls; the arrow sits outside the inner one,
  // or its overflow would clip it.
  return (
    <Layer className={cn('fixed top-0 left-0', zClassName)}>
      {dismissOnOutsideClick && isOpen && <OutsideClickCatcher onClose={onClose} />}
      <div
        ref={refs.setFloating}
        data-floating-panel
        style={{ ...floatingStyles, transformOrigin }}
        className={cn(
          'max-w-[calc(100vw-32px)]',
          isOpen ? 'animate-popover-in' : 'pointer-events-none animate-popover-out',
        )}
      >
        <div
          ref={panelRef}
          id={panelId}
          {...semantics}
          style={{ maxHeight: `min(${maxHeight}px, 100vh - 32px)` }}
          className={cn(FLOATING_PANEL, 'overflow-y-auto', panelClassName)}
        >
          {children}
        </div>
        <FloatingArrow
          ref={arrowRef}
          context={context}
          width={12}
          height={6}
          strokeWidth={1}
          fill="var(--color-raised)"
          stroke="var(--color-default)"
          className="-m-px"
        />
      </div>
    </Layer>
  );
}
