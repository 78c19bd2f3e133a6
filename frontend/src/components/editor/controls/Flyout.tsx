/*
 * Anchors a floating panel to a trigger that the caller draws, and manages its opening, placement,
 * focus and closing. The trigger's click toggles the open state, while an outside press, Escape or
 * the content's own `close` ends it. Dialogs get their focus and Tab handling here; menus and
 * listboxes leave their keys to the shared menu navigation. A toolbar's position arrives by
 * context and decides the side on which the panel opens.
 */
import {
  autoUpdate,
  flip,
  offset,
  type Placement,
  shift,
  size,
  useDismiss,
  useFloating,
  useInteractions,
  useMergeRefs,
} from '@floating-ui/react';
import { type KeyboardEvent, type ReactNode, use, useEffect, useId, useRef, useState } from 'react';
import {
  cn,
  FLOATING_PANEL,
  Layer,
  restoreFocus,
  trapTabKey,
  useEscapeLayer,
  useMenuKeyboardNavigation,
  usePresence,
} from '@/components/ui';
import { ToolbarPositionContext } from './toolbarDock';

const WINDOW_MARGIN = 16;
const EXIT_MS = 150;
const AWAY_FROM_DOCK = { bottom: 'top', top: 'bottom', right: 'left' } as const;
/**
 * The transform origin is the side facing the trigger: a panel placed at `bottom-start` grows from
 * its top.
 */
const GROWS_FROM: Record<string, string> = { top: 'bottom', bottom: 'top', left: 'right', right: 'left' };

const AT_WINDOW_EDGE = {
  position: 'fixed',
  top: '50%',
  right: 2 * WINDOW_MARGIN,
  translate: '0 -50%',
} as const;

type FlyoutRole = 'dialog' | 'menu' | 'listbox';

interface FlyoutTriggerProps {
  /**
   * Marks the anchor, whose presses do not count as outside presses.
   */
  ref(element: HTMLElement | null): void;
  'aria-haspopup': FlyoutRole;
  'aria-expanded': boolean;
  'aria-controls': string | undefined;
  onClick(): void;
}

export interface FlyoutProps {
  /** Draws the button, and spreads the properties it is given on it. */
  trigger(props: FlyoutTriggerProps): ReactNode;
  ariaLabel: string;
  role?: FlyoutRole;
  /** In pixels; as wide as the trigger when absent. */
  width?: number;
  maxHeight?: number;
  /** By default away from the toolbar's edge, and below the trigger outside a toolbar. */
  placement?: Placement;
  /** Stands at the window's right edge instead, clear of the canvas whose numbers it shows. */
  atWindowEdge?: boolean;
  /** Makes the open state the caller's. */
  open?: boolean;
  /**
   * Goes together with `open`: given alone, it replaces the internal setter and the flyout stays
   * shut.
   */
  onOpenChange?(open: boolean): void;
  className?: string;
  /**
   * The function form receives `close`, for content that shuts the panel after a choice.
   */
  children: ReactNode | ((close: () => void) => ReactNode);
}

/**
 * A panel that opens from a button. Unlike a popover it lets the press that closes it through, so that one
 * click moves on to the next tool or element.
 */
export function Flyout(props: FlyoutProps) {
  const {
    trigger,
    ariaLabel,
    role = 'dialog',
    width,
    maxHeight = Number.POSITIVE_INFINITY,
    children,
  } = props;
  const dock = use(ToolbarPositionContext);
  const id = useId();
  const panelRef = useRef<HTMLDivElement>(null);
  const [isOwnOpen, setOwnOpen] = useState(false);

  const isOpen = props.open ?? isOwnOpen;
  const setOpen = props.onOpenChange ?? setOwnOpen;
  const close = () => setOpen(false);
  // Outlasts `isOpen` so that the exit animation can play; the panel ignores the pointer
  // meanwhile.
  const isMounted = usePresence(isOpen, EXIT_MS);

  // In a toolbar the panel keeps its side and only shifts to stay in the window; elsewhere it may
  // also flip.
  const { refs, floatingStyles, context, placement } = useFloating({
    open: isOpen,
    onOpenChange: (open) => setOpen(open),
    strategy: 'fixed',
    transform: false,
    placement: props.placement ?? (dock ? AWAY_FROM_DOCK[dock] : 'bottom-start'),
    whileElementsMounted: autoUpdate,
    middleware: [
      offset(dock ? 14 : 6),
      !dock && flip({ padding: WINDOW_MARGIN, crossAxis: false }),
      shift({ padding: WINDOW_MARGIN }),
      size({
        padding: WINDOW_MARGIN,
        apply({ availableHeight, rects, elements: { floating } }) {
          // With a `maxHeight` of 280, 400 free pixels give 280 and 200 give 200. Without one, the
          // free height alone decides.
          floating.style.maxHeight = `${Math.min(maxHeight, availableHeight)}px`;
          if (!width) floating.style.width = `${rects.reference.width}px`;
        },
      }),
    ],
  });
  // Escape is left to `useEscapeLayer` below, so that one key press has one handler.
  const { getFloatingProps } = useInteractions([useDismiss(context, { escapeKey: false })]);
  const ref = useMergeRefs([panelRef, refs.setFloating]);

  useEscapeLayer(isOpen, close, 'dialog');
  const list = useMenuKeyboardNavigation({
    panelRef,
    onClose: close,
    active: isOpen && role !== 'dialog',
  });

  useEffect(() => {
    const panel = panelRef.current;
    if (!isOpen || role !== 'dialog' || !panel) return;

    // Remembered before the focus moves, since the cleanup needs the element that had it.
    const opener = document.activeElement;
    // Without a `data-autofocus` element the panel takes the focus itself, which its `tabIndex` of
    // -1 permits.
    restoreFocus(panel.querySelector('[data-autofocus]') ?? panel);

    return () => {
      // Focus returns only if it is still in the panel or has dropped to the body. If the closing
      // press focused another field, that field keeps it.
      if (panel.contains(document.activeElement) || document.activeElement === document.body)
        restoreFocus(opener);
    };
  }, [isOpen, role]);

  const onDialogKey = (event: KeyboardEvent<HTMLElement>) =>
    trapTabKey(event.currentTarget, event.nativeEvent);
  const semantics = { id, role, 'aria-label': ariaLabel, tabIndex: -1 };

  return (
    <>
      {trigger({
        ref: refs.setReference,
        'aria-haspopup': role,
        'aria-expanded': isOpen,
        'aria-controls': isOpen ? id : undefined,
        onClick: () => setOpen(!isOpen),
      })}

      {isMounted && (
        <Layer className="fixed top-0 left-0 z-(--z-popover)">
          <div
            ref={ref}
            {...semantics}
            {...getFloatingProps({ onKeyDown: role === 'dialog' ? onDialogKey : list.onKeyDown })}
            data-floating-panel
            style={{
              ...(props.atWindowEdge ? AT_WINDOW_EDGE : floatingStyles),
              width,
              transformOrigin: GROWS_FROM[placement.replace(/-.*/, '')],
            }}
            className={cn(
              FLOATING_PANEL,
              'window-no-drag overflow-y-auto text-control outline-none',
              role === 'dialog' ? 'p-3' : 'p-1',
              isOpen ? 'animate-popover-in' : 'pointer-events-none animate-modal-out',
              props.className,
            )}
          >
            <ToolbarPositionContext value={null}>
              {typeof children === 'function' ? children(close) : children}
            </ToolbarPositionContext>
          </div>
        </Layer>
      )}
    </>
  );
}
