import { type RefObject, useEffect, useState } from 'react';
import { listFocusableElements, restoreFocus, trapTabKey } from './focusTrap';

const INITIAL_FOCUS_DELAY_MS = 100;

let scrollLocks = 0;

function lockScroll(): () => void {
  scrollLocks += 1;
  document.body.style.overflow = 'hidden';

  return () => {
    scrollLocks -= 1;
    if (scrollLocks === 0) document.body.style.overflow = '';
  };
}

function focusFirstControl(box: HTMLElement): void {
  const marked = box.querySelector<HTMLElement>('[data-modal-autofocus]');
  const isLastOpened = [...document.querySelectorAll('[aria-modal="true"]')].at(-1) === box;
  const hasPopoverFocus = document.activeElement?.closest('[data-floating-panel], [data-guide-popover]');

  // Whoever has already begun to work in the dialog keeps their place.
  if (!isLastOpened || hasPopoverFocus || box.contains(document.activeElement)) return;
  const control = marked ?? listFocusableElements(box)[0];
  if (!control) return;
  control.focus();
  // The focus goes to the end of a field's text, of which a long one would show only that.
  control.scrollLeft = 0;
}

/** A dialog's content can still be loading, and Tab would meanwhile walk through the page behind it. */
function focusOnceFilled(box: HTMLElement): () => void {
  const filling = new MutationObserver(enter);

  function enter(): void {
    if (listFocusableElements(box).length === 0) return;
    filling.disconnect();
    focusFirstControl(box);
  }

  filling.observe(box, { childList: true, subtree: true });
  enter();
  return () => filling.disconnect();
}

/**
 * The control that the focus returns to, and what takes it if that has gone by then, as with the row that the question was
 * about: the next one in the dialog beneath, or else the one before.
 */
function whereToReturn(control: Element | null): Array<Element | null> {
  const beneath = control?.closest<HTMLElement>('[aria-modal="true"]');
  const stops: Array<Element | null> = beneath ? listFocusableElements(beneath) : [];
  const place = stops.indexOf(control);
  return place < 0 ? [control] : [...stops.slice(place), ...stops.slice(0, place).reverse()];
}

/** While a dialog is open: the page does not scroll, the focus enters and stays, and afterwards returns. */
export function useModalBehaviour(open: boolean, boxRef: RefObject<HTMLElement | null>): void {
  // Read while drawing: by the time effects run, a control inside may have taken the focus.
  const [opening, setOpening] = useState({ open, opener: document.activeElement });
  if (opening.open !== open) setOpening({ open, opener: document.activeElement });
  const { opener } = opening;

  useEffect(() => {
    const box = boxRef.current;
    if (!open || !box) return;

    // A panel that closed as the dialog opened has given the focus back by now, and what was pressed in it goes.
    const focused = document.activeElement;
    const returnTo = whereToReturn(focused === document.body || box.contains(focused) ? opener : focused);

    const unlockScroll = lockScroll();
    let stopWaiting = () => {};
    const timer = setTimeout(() => {
      stopWaiting = focusOnceFilled(box);
    }, INITIAL_FOCUS_DELAY_MS);
    const onKeyDown = (event: KeyboardEvent) => {
      // A control that was pressed and went has left the focus nowhere, from where Tab can lead out of the dialog.
      if (event.key === 'Tab' && document.activeElement === document.body)
        setTimeout(() => focusFirstControl(box));
      else trapTabKey(box, event);
    };
    document.addEventListener('keydown', onKeyDown);

    return () => {
      unlockScroll();
      clearTimeout(timer);
      stopWaiting();
      document.removeEventListener('keydown', onKeyDown);
      restoreFocus(returnTo.find((control) => control?.isConnected));
    };
  }, [open, opener, boxRef]);
}
