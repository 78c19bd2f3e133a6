/** A panel of the workspace. Menus and dialogs lie outside them all. */
const PANEL = '[data-panel]';

const handledEvents = new WeakSet<Event>();
/** The open layers that close on Escape, innermost last. */
const escapeLayers: EscapeLayer[] = [];

interface EscapeLayer {
  /** A dialog or an editor, and not a small menu or a drag. */
  isDialog: boolean;
  close(): void;
}

/** From the least to the most. */
const KEYBOARD_USES = [
  'free',
  /** A small menu is open or a card is dragged, but the focus is in neither. */
  'open menu',
  /** The focus is in a field of one line or in a small menu. */
  'brief',
  /** A dialog, an editor, a text of several lines, or characters that are being composed. */
  'long',
] as const;

export type KeyboardUse = (typeof KEYBOARD_USES)[number];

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
export function isWorkspaceCovered(): boolean {
  return escapeLayers.length > 0 || isModalDialogOpen();
}

/** What the keyboard is in use for as this key goes down. */
function keyboardUseAt({ target, isComposing }: KeyboardEvent): KeyboardUse {
  // Page Down then turns the pages of the characters on offer.
  if (isComposing) return 'long';
  if (isModalDialogOpen() || escapeLayers.some(({ isDialog }) => isDialog)) return 'long';
  if (isEditableTarget(target)) return target instanceof HTMLInputElement ? 'brief' : 'long';
  if (escapeLayers.length === 0) return 'free';

  const isInMenu = target instanceof Element && target !== document.body && !target.closest(PANEL);
  return isInMenu ? 'brief' : 'open menu';
}

/** Whether nothing has taken this key yet, and the keyboard is in no more use than `most`. */
export function isKeyAvailable(event: KeyboardEvent, most: KeyboardUse): boolean {
  if (handledEvents.has(event) || event.defaultPrevented) return false;
  return KEYBOARD_USES.indexOf(keyboardUseAt(event)) <= KEYBOARD_USES.indexOf(most);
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

/**
 * Opens a layer that closes on Escape when it is the innermost one, and returns what takes it away again. A small layer
 * takes the key before anything else; a dialog waits, so that a control inside it can claim the key first.
 */
export function openEscapeLayer(layer: EscapeLayer): () => void {
  const capture = !layer.isDialog;

  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Escape' || handledEvents.has(event) || escapeLayers.at(-1) !== layer) return;
    markKeyEventHandled(event);
    layer.close();
  }

  escapeLayers.push(layer);
  document.addEventListener('keydown', onKeyDown, capture);
  return () => {
    escapeLayers.splice(escapeLayers.indexOf(layer), 1);
    document.removeEventListener('keydown', onKeyDown, capture);
  };
}
