/*
 * Asks before removing: the X button opens a popover, and `onConfirm` runs only once the Remove
 * button in it is pressed. The `asking` flag drives the popover, the trigger's aria state and the
 * window listeners. Cancelling, confirming, scrolling and resizing all end in `close`, which also
 * hands the focus back to the trigger.
 */
import { X } from 'lucide-react';
import { type ComponentProps, useCallback, useEffect, useId, useRef, useState } from 'react';
import { cn } from '../cn';
import { Popover } from '../layers/Popover';
import { Button } from './Button';

interface ConfirmRemoveButtonProps extends Omit<ComponentProps<'button'>, 'ref'> {
  /** The thing removed, as the operator knows it. */
  label: string;
  onConfirm(): void;
  iconSize?: number;
  /**
   * Replaces the trigger's default colours, whereas `className` goes to the wrapping span.
   */
  restClassName?: string;
}

export function ConfirmRemoveButton({
  label,
  onConfirm,
  iconSize = 16,
  restClassName = 'text-tertiary hover:bg-hover hover:text-primary',
  title = 'Remove',
  className,
  ...rest
}: ConfirmRemoveButtonProps) {
  const buttonRef = useRef<HTMLButtonElement>(null);
  const [asking, setAsking] = useState(false);
  const id = `confirm-remove-${useId()}`;

  // Stable across renders, so the effect below subscribes anew only when `asking` changes.
  // `preventScroll` keeps the focus call from scrolling the trigger into view.
  const close = useCallback(() => {
    setAsking(false);
    buttonRef.current?.focus({ preventScroll: true });
  }, []);

  // Once its row has moved, the question could be taken to be about another one.
  useEffect(() => {
    if (!asking) return;

    // One controller takes off all three listeners at once. `capture` is needed because the scroll
    // events of inner containers do not bubble to the window, but do pass it on the way down.
    const listening = new AbortController();
    for (const type of ['scroll', 'wheel', 'resize']) {
      window.addEventListener(type, close, { capture: true, passive: true, signal: listening.signal });
    }
    return () => listening.abort();
  }, [asking, close]);

  function remove() {
    // A click that lands after the question has closed removes nothing.
    if (!asking) return;
    // Closing comes first, while the trigger is still there to take the focus: `onConfirm` may
    // take the whole row away.
    close();
    onConfirm();
  }

  return (
    <span className={cn('inline-flex', className)}>
      <button
        {...rest}
        ref={buttonRef}
        type="button"
        aria-label={`Remove ${label}`}
        aria-haspopup="dialog"
        aria-expanded={asking}
        aria-controls={asking ? `${id}-popup` : undefined}
        data-tooltip={asking ? undefined : title}
        onClick={(event) => {
          // Keeps the click from also reaching a handler on the row around the button.
          event.stopPropagation();
          setAsking(true);
        }}
        className={cn('grid size-[1.5rem] place-items-center rounded-xs transition-colors', restClassName)}
      >
        <X aria-hidden size={iconSize} strokeWidth={2.5} />
      </button>

      <Popover
        isOpen={asking}
        onClose={close}
        triggerRef={buttonRef}
        align="end"
        minWidth={260}
        panelId={`${id}-popup`}
        ariaLabelledBy={`${id}-question`}
        panelClassName="p-3"
      >
        <p id={`${id}-question`} className="truncate text-control font-medium">
          Remove {label}?
        </p>
        <div className="mt-3 flex justify-end gap-2">
          <Button autoFocus size="sm" variant="ghost" onClick={close}>
            Cancel
          </Button>
          <Button size="sm" variant="danger" onClick={remove}>
            Remove
          </Button>
        </div>
      </Popover>
    </span>
  );
}
