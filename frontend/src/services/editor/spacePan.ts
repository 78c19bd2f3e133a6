/*
 * Turns Space plus a drag with the main button into scrolling of one element. Two pieces of state
 * drive it, whether Space is held and the last pointer event of a drag, and each change to either
 * refreshes the `data-pan` attribute. Listeners run in the capture phase, ahead of handlers on the
 * content inside, and share one abort signal for removal.
 */
import { isEditableTarget } from '@/utils/keyboard';

const CONTROLS =
  'button, a, [role="button"], [role="tab"], [role="switch"], [role="checkbox"], [role^="menuitem"]';

/** Dragging with Space held scrolls the viewport, whose `data-pan` tells the state. Returns the clean-up. */
export function attachSpacePan(viewport: HTMLElement): () => void {
  const listening = new AbortController();
  const options = { signal: listening.signal, capture: true };
  let isHeld = false;
  let last: PointerEvent | undefined;

  function showState() {
    if (isHeld || last) viewport.dataset.pan = last ? 'active' : 'ready';
    else delete viewport.dataset.pan;
  }

  function setHeld(held: boolean) {
    isHeld = held;
    showState();
  }

  function setLast(event: PointerEvent | undefined) {
    last = event;
    showState();
  }

  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== ' ') return;

    const { target, ctrlKey, metaKey, altKey, isComposing } = event;
    const isOnControl = isEditableTarget(target) || (target instanceof Element && target.matches(CONTROLS));
    const isOurs =
      !isOnControl && !ctrlKey && !metaKey && !altKey && !isComposing && viewport.matches(':hover');
    // Once Space is held, its repeats stay ours even if the pointer leaves the viewport. Otherwise
    // they would scroll the page or press a control.
    if (!isHeld && !isOurs) return;

    event.preventDefault();
    setHeld(true);
  }

  function onPress(event: PointerEvent) {
    if (!isHeld || event.button !== 0) return;

    event.preventDefault();
    // Keeps the press from the nodes under the pointer, which could otherwise start a selection or
    // drag of their own.
    event.stopPropagation();
    viewport.setPointerCapture(event.pointerId);
    setLast(event);
  }

  function onMove(event: PointerEvent) {
    if (!last) return;

    // Content follows the pointer: moving 10 pixels right scrolls by -10.
    viewport.scrollBy(last.clientX - event.clientX, last.clientY - event.clientY);
    last = event;
  }

  window.addEventListener('keydown', onKeyDown, options);
  window.addEventListener('keyup', ({ key }) => key === ' ' && setHeld(false), options);
  // A key released while another window has the focus sends no keyup here, so Space would seem
  // stuck.
  window.addEventListener('blur', () => setHeld(false), { signal: listening.signal });
  viewport.addEventListener('pointerdown', onPress, options);
  viewport.addEventListener('pointermove', onMove, options);
  // Capture ends on release and on cancel alike, so this one event ends the drag. Letting go of
  // Space does not.
  viewport.addEventListener('lostpointercapture', () => setLast(undefined), options);

  return () => listening.abort();
}
