/*
 * Shows one shared tooltip for whichever element carries `data-tooltip`. Document-wide listeners
 * find the nearest such element under the pointer or at the Tab focus, and after a dwell it
 * becomes the target. The target's text is read afresh on each render, and a mutation observer
 * forces a render when the attribute changes. The layer then places a portal in the body next to
 * the target, hidden until its position is known.
 */
import { autoUpdate, flip, offset, shift, useFloating } from '@floating-ui/react';
import { useEffect, useReducer, useState } from 'react';
import { createPortal } from 'react-dom';

const HOVER_DWELL_MS = 500;

function useTooltipTarget(): HTMLElement | null {
  const [target, setTarget] = useState<HTMLElement | null>(null);

  useEffect(() => {
    const listening = new AbortController();
    const options = { capture: true, passive: true, signal: listening.signal };
    // Hiding leaves this as it is, so a tooltip dismissed by a press stays away until the pointer
    // or the Tab focus reaches a different target.
    let candidate: HTMLElement | null = null;
    let timer: ReturnType<typeof setTimeout> | undefined;

    function hide() {
      clearTimeout(timer);
      setTarget(null);
    }

    function consider(source: EventTarget | null) {
      const element = source instanceof Element ? source.closest<HTMLElement>('[data-tooltip]') : null;
      // Moving between an element's children resolves to the same element, so the dwell is not
      // restarted.
      if (element === candidate) return;

      hide();
      candidate = element;
      if (element) timer = setTimeout(() => setTarget(element), HOVER_DWELL_MS);
    }

    document.addEventListener('pointerover', (event) => consider(event.target), options);
    // `relatedTarget` is where the pointer goes; it is null outside the window, which hides the
    // tooltip.
    document.addEventListener('pointerout', (event) => consider(event.relatedTarget), options);
    // By keyup the focus has moved, so the event's target is the newly focused element.
    document.addEventListener('keyup', (event) => event.key === 'Tab' && consider(event.target), options);
    for (const type of ['pointerdown', 'keydown', 'wheel']) document.addEventListener(type, hide, options);

    return () => {
      clearTimeout(timer);
      listening.abort();
    };
  }, []);

  return target;
}

/** It may change, or go, while the pointer rests on its element. */
function useTooltipText(target: HTMLElement | null): string | undefined {
  const [, redraw] = useReducer((count: number) => count + 1, 0);

  useEffect(() => {
    if (!target) return;
    const observer = new MutationObserver(redraw);
    observer.observe(target, { attributeFilter: ['data-tooltip'] });
    return () => observer.disconnect();
  }, [target]);

  return target?.isConnected ? target.dataset.tooltip : undefined;
}

/** Draws the tooltip of whichever element has `data-tooltip`. One for the page, so a tooltip costs a card nothing. */
export function TooltipLayer() {
  const target = useTooltipTarget();
  const text = useTooltipText(target);
  const { refs, floatingStyles, isPositioned } = useFloating({
    elements: { reference: target },
    open: target !== null,
    strategy: 'fixed',
    // In a narrow column, the next button lies below.
    placement: target?.closest('[data-tooltips-beside]') ? 'left' : 'bottom',
    middleware: [offset(6), flip(), shift({ padding: 8 })],
    whileElementsMounted: autoUpdate,
  });

  if (!text) return null;

  return createPortal(
    <div
      ref={refs.setFloating}
      role="tooltip"
      style={{ ...floatingStyles, visibility: isPositioned ? 'visible' : 'hidden' }}
      className="pointer-events-none z-(--z-critical) max-w-72 animate-fade-in rounded-sm border border-default bg-raised px-2 py-1 text-caption whitespace-pre-line text-primary shadow-popover"
    >
      {text}
    </div>,
    document.body,
  );
}
