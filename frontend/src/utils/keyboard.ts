const handledEvents = new WeakSet<Event>();
/** The open layers that close on Escape, innermost last. */
const escapeLayers: symbol[] = [];

/** Tells outer layers, which see the same event later, to leave it alone. */
export function markKeyEventHandled(event: Event): void {
  handledEvents.add(event);
}

export function isModalDialogOpen(): boolean {
  return document.querySelector('[aria-modal="true"]') !== null;
}

/** Whether a dialog, popover or menu has taken this Escape, or is about to. */
export function isEscapeClaimed(event: Event): boolean {
  return handledEvents.has(event) || escapeLayers.length > 0;
}

/** Whether something over the workspace owns the keyboard. */
export function isWorkspaceShortcutBlocked(event?: Event): boolean {
  return (event !== undefined && handledEvents.has(event)) || escapeLayers.length > 0 || isModalDialogOpen();
}

/** The key's name in lower case. A letter of another alphabet goes by the Latin one in its place, as in "Ctrl+Z". */
export function keyNameOf({ key, code }: Pick<KeyboardEvent, 'key' | 'code'>): string {
  const isLatin = /^[\p{Script=Latin}\p{Script=Common}]+$/u.test(key);
  return (isLatin || !code.startsWith('Key') ? key : code.slice('Key'.length)).toLowerCase();
}

export function isEditableTarget(target: EventTarget | null): boolean {
  if (!(target instanceof HTMLElement)) return false;
  return target.isContentEditable || target.matches('input, textarea, select');
}

/** Opens a layer that closes on Escape when it is the innermost one, and returns what takes it away again. */
export function openEscapeLayer({ close, capture }: { close(): void; capture: boolean }): () => void {
  const layer = Symbol('escape layer');

  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Escape' || handledEvents.has(event) || escapeLayers.at(-1) !== layer) return;
    markKeyEventHandled(event);
    close();
  }

  escapeLayers.push(layer);
  document.addEventListener('keydown', onKeyDown, capture);
  return () => {
    escapeLayers.splice(escapeLayers.indexOf(layer), 1);
    document.removeEventListener('keydown', onKeyDown, capture);
  };
}
