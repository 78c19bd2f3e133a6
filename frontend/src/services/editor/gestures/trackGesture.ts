/*
 * Runs one pointer gesture from press to release, for the move, marquee, crop, resize and rotate
 * gestures alike. Once the press counts as a drag, each pointer or key event asks the gesture for
 * a preview and puts it in the gesture store for the canvas to show. Release either commits the
 * last stored preview or, if no drag began, calls onClick. However it ends, stop() removes the
 * listeners and clears the store.
 */
import type { Point } from '@shared/presets/node';
import { useEditorStore } from '@/stores/editor/editorStore';
import { type GestureState, NO_GESTURE, useGestureStore } from '@/stores/editor/gestureStore';
import type { StepKind } from '@/utils/editor/document/history';
import { addNodes, updateNodes } from '../commands/nodeCommands';
import { selectNodes } from '../commands/selectionCommands';

/** A press that travels less than this, in screen pixels, is a click. */
const DRAG_THRESHOLD_PX = 3;

type Modifiers = Pick<MouseEvent, 'shiftKey' | 'altKey' | 'ctrlKey' | 'metaKey'>;
export type Press = Pick<MouseEvent, 'clientX' | 'clientY' | 'button' | 'target'> & Modifiers;

/** In canvas pixels. */
export interface Drag {
  start: Point;
  point: Point;
  movement: Point;
  keys: Modifiers;
}

interface Gesture {
  /** What the canvas shows for the drag so far. */
  preview(drag: Drag): Partial<Omit<GestureState, 'readout'>> & { readout?: string };
  /** Writes the last preview. By default its pending changes become one undo step. */
  commit?(state: GestureState): void;
  onClick?(): void;
}

export function canvasPointOf({ clientX, clientY }: Pick<MouseEvent, 'clientX' | 'clientY'>): Point {
  // The slide's place and the scale are read on each call, so a point stays right if the view
  // shifts during a drag. With the slide's left edge at 100 and a scale of 0.5, clientX 500 is
  // canvas x 800.
  const slide = document.querySelector('[data-canvas-slide]')?.getBoundingClientRect() ?? { left: 0, top: 0 };
  const { scale } = useEditorStore.getState();

  return { x: (clientX - slide.left) / scale, y: (clientY - slide.top) / scale };
}

function commitPending({ pending, copies }: GestureState, step: StepKind = 'own'): boolean {
  const { selectedIds } = useEditorStore.getState();
  const hasChanged = updateNodes(
    [...pending].map(([id, changes]) => ({ id, changes })),
    step,
  );

  // Copies go in only if the originals really changed, and as a continuation of that step, so one
  // undo covers both. The selection read beforehand is then set again, which keeps it on the
  // originals.
  if (hasChanged && copies.length > 0) {
    addNodes(copies, 'continue');
    selectNodes(selectedIds);
  }
  return hasChanged;
}

/** The pointer keeps the cursor of what it pressed, and the browser need not find what lies under each move. */
function holdPointer(pressed: EventTarget | null, pointerId: number): void {
  // setPointerCapture throws for an element that has left the document, as the pressed one may
  // have by the time the drag starts.
  if (pressed instanceof Element && pressed.isConnected) pressed.setPointerCapture(pointerId);
}

/** Follows a press until it is released. Escape, or losing the pointer, drops the gesture. */
export function trackGesture(press: Press, { preview, commit = commitPending, onClick }: Gesture): void {
  if (press.button !== 0) return;

  const start = canvasPointOf(press);
  // One signal takes off all the listeners below together.
  const listening = new AbortController();
  const options = { signal: listening.signal, capture: true };
  // The last pointer position, kept because key events carry none.
  let pointer: Pick<MouseEvent, 'clientX' | 'clientY'> = press;
  let isDragging = false;

  function show(keys: Modifiers) {
    const point = canvasPointOf(pointer);
    const movement = { x: point.x - start.x, y: point.y - start.y };
    const { readout, ...shown } = preview({ start, point, movement, keys });

    // Starting from NO_GESTURE clears whatever an earlier preview set and this one omits, such as
    // the copies once Alt is released.
    useGestureStore.setState({
      ...NO_GESTURE,
      ...shown,
      isDragging,
      readout: readout ? { text: readout, pointer: { x: pointer.clientX, y: pointer.clientY } } : null,
    });
  }

  function stop() {
    listening.abort();
    useGestureStore.setState(NO_GESTURE);
  }

  function onMove(event: PointerEvent) {
    pointer = event;
    const distance = Math.hypot(event.clientX - press.clientX, event.clientY - press.clientY);

    // Once begun, a drag stays one even if the pointer returns to its start. A travel of 2 by 2
    // pixels is about 2.8 and still a click.
    if (!isDragging && distance >= DRAG_THRESHOLD_PX) {
      isDragging = true;
      holdPointer(press.target, event.pointerId);
    }
    if (isDragging) show(event);
  }

  function onKey(event: KeyboardEvent) {
    // Before the drag starts, keys reach the page as usual. During it they are held back, and a
    // changed modifier redraws the preview although the pointer rests.
    if (!isDragging) return;

    event.preventDefault();
    event.stopPropagation();
    if (event.key === 'Escape') stop();
    else show(event);
  }

  function onRelease() {
    // Read before stop(), which resets the store and would leave commit with nothing.
    const last = useGestureStore.getState();
    stop();

    if (isDragging) commit(last);
    else onClick?.();
  }

  window.addEventListener('pointermove', onMove, options);
  window.addEventListener('pointerup', onRelease, options);
  window.addEventListener('pointercancel', stop, options);
  window.addEventListener('keydown', onKey, options);
  window.addEventListener('keyup', onKey, options);
  // Without capture, unlike the others: a capturing listener on the window would also hear each
  // element inside the page lose focus, and would drop the gesture.
  window.addEventListener('blur', stop, { signal: listening.signal });
}
