import { type RefObject, useEffect } from 'react';
import { listFocusableElements, restoreFocus } from './focusTrap';

interface PanelAndTrigger {
  panelRef: RefObject<HTMLElement | null>;
  triggerRef?: RefObject<HTMLElement | null>;
  active: boolean;
}

/**
 * A panel is drawn at the end of the page, far from its trigger. While it is open, Tab goes from the trigger through the
 * panel and back to the trigger, which also has the focus again once the panel closes. For a panel without a trigger, that
 * is whatever has the focus as it opens.
 */
export function useTabThroughPanel({ panelRef, triggerRef, active }: PanelAndTrigger): void {
  useEffect(() => {
    const panel = panelRef.current;
    const trigger = triggerRef?.current ?? document.activeElement;
    if (!active || !panel || !(trigger instanceof HTMLElement) || trigger === document.body) return;

    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key !== 'Tab' || event.altKey || event.ctrlKey || event.metaKey) return;

      const stops = listFocusableElements(panel);
      const first = event.shiftKey ? stops.at(-1) : stops[0];
      const last = event.shiftKey ? stops[0] : stops.at(-1);
      const focused = document.activeElement;
      const next = focused === trigger ? first : focused === last && trigger;
      if (!next) return;

      event.preventDefault();
      next.focus();
    };

    document.addEventListener('keydown', onKeyDown, true);
    return () => {
      document.removeEventListener('keydown', onKeyDown, true);
      if (panel.contains(document.activeElement)) restoreFocus(trigger);
    };
  }, [panelRef, triggerRef, active]);
}
