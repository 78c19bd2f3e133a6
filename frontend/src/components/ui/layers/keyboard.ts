import { useEffect, useEffectEvent } from 'react';

const handledEvents = new WeakSet<Event>();
/** The open layers that close on Escape, innermost last. */
const escapeLayers: symbol[] = [];

/** Tells outer layers, which see the same event later, to leave it alone. */
export function markKeyEventHandled(event: Event): void {
  handledEvents.add(event);
}

function isKeyEventHandled(event: Event): boolean {
  return handledEvents.has(event);
}

function isModalDialogOpen(): boolean {
  return document.querySelector('[aria-modal="true"]') !== null;
}

/** Whether a dialog, popover or menu has taken this Escape, or is about to. */
export function isEscapeClaimed(event: Event): boolean {
  return isKeyEventHandled(event) || escapeLayers.length > 0;
}

/** Whether something over the workspace owns the keyboard. */
export function isWorkspaceShortcutBlocked(event?: Event): boolean {
  return (event !== undefined && isKeyEventHandled(event)) || escapeLayers.length > 0 || isModalDialogOpen();
}

export function isEditableTarget(target: EventTarget | null): boolean {
  if (!(target instanceof HTMLElement)) return false;
  return target.isContentEditable || target.matches('input, textarea, select');
}

/**
 * Closes a layer on Escape when it is the innermost one. A floating layer takes the key before anything
 * else; a dialog waits, so that a control inside it can claim the key first.
 */
export function useEscapeLayer(
  active: boolean,
  onEscape: () => void,
  kind: 'floating' | 'dialog' = 'floating',
): void {
  const close = useEffectEvent(onEscape);

  useEffect(() => {
    if (!active) return;

    const token = Symbol(kind);
    const capture = kind === 'floating';

    function onKeyDown(event: KeyboardEvent) {
      if (event.key !== 'Escape' || isKeyEventHandled(event) || escapeLayers.at(-1) !== token) return;
      markKeyEventHandled(event);
      close();
    }

    escapeLayers.push(token);
    document.addEventListener('keydown', onKeyDown, capture);
    return () => {
      escapeLayers.splice(escapeLayers.indexOf(token), 1);
      document.removeEventListener('keydown', onKeyDown, capture);
    };
  }, [active, kind]);
}
