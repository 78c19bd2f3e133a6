import { type KeyboardEvent, type RefObject, useEffect, useRef } from 'react';
import { isEditableTarget } from '@/utils/keyboard';
import { rovingIndex } from '../controls/rovingIndex';
import { restoreFocus } from '../layers/focusTrap';

function rowsOf(panel: HTMLElement): HTMLElement[] {
  const enabled = (selector: string) =>
    [...panel.querySelectorAll<HTMLElement>(selector)].filter(
      (row) => !row.matches(':disabled, [aria-disabled="true"]'),
    );

  const rows = enabled('[role^="menuitem"], [role="option"]');
  return rows.length > 0 ? rows : enabled('button');
}

interface MenuKeyboard {
  panelRef: RefObject<HTMLElement | null>;
  /** While true the panel holds the focus; afterwards it goes to the trigger, or back where it was. */
  active: boolean;
  triggerRef?: RefObject<HTMLElement | null>;
  onClose(): void;
}

/** Moves the focus through a panel's rows. */
export function useMenuKeyboardNavigation({ panelRef, active, triggerRef, onClose }: MenuKeyboard) {
  const returnTo = useRef<Element>(null);

  useEffect(() => {
    const panel = panelRef.current;
    if (!active || !panel) return;

    const hasFocus = () => panel.contains(document.activeElement);
    returnTo.current = triggerRef?.current ?? document.activeElement;

    if (!hasFocus()) {
      const rows = rowsOf(panel);
      const first = rows.find((row) => row.matches('[aria-selected="true"]')) ?? rows[0];
      first?.focus({ preventScroll: first === rows[0] });
    }

    return () => {
      if (hasFocus() || document.activeElement === document.body) restoreFocus(returnTo.current);
    };
  }, [active, panelRef, triggerRef]);

  /**
   * Gives the focus back before what was chosen happens. Should that remove the element, the browser keeps its place, and
   * Tab goes on from there. With the focus still in the menu, Tab would start at the top of the window.
   */
  function leave(): void {
    restoreFocus(returnTo.current);
    onClose();
  }

  function onKeyDown(event: KeyboardEvent<HTMLElement>): void {
    const panel = event.currentTarget;
    const isFromThisPanel = event.target instanceof Node && panel.contains(event.target);
    if (!active || !isFromThisPanel || isEditableTarget(event.target)) return;

    if (event.key === 'Tab') {
      leave();
      return;
    }

    const rows = rowsOf(panel);
    const current = rows.findIndex((row) => row.contains(document.activeElement));
    const next = rovingIndex(event.key, 'vertical', current, rows.length);
    if (next === undefined) return;

    event.preventDefault();
    event.stopPropagation();
    rows[next]?.focus();
  }

  return { onKeyDown, leave };
}
