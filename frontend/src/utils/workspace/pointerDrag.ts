export interface Drag {
  axis: 'x' | 'y';
  /** The value for the pointer's travel since the press, in pixels. */
  valueFor(delta: number): number;
  /** At most once per animation frame, with the latest value. */
  onFrame(value: number): void;
  onEnd(value: number, moved: boolean): void;
}

type Press = Pick<MouseEvent, 'button' | 'clientX' | 'clientY' | 'preventDefault'>;

export function startPointerDrag({ event, axis, valueFor, onFrame, onEnd }: Drag & { event: Press }): void {
  if (event.button !== 0) return;
  event.preventDefault();

  const coordinate = axis === 'x' ? 'clientX' : 'clientY';
  const start = event[coordinate];
  const listening = new AbortController();
  let value = valueFor(0);
  let moved = false;
  let frame: number | undefined;

  function onMove(move: MouseEvent) {
    const delta = move[coordinate] - start;
    moved ||= delta !== 0;
    value = valueFor(delta);

    frame ??= requestAnimationFrame(() => {
      frame = undefined;
      onFrame(value);
    });
  }

  function end() {
    listening.abort();
    if (frame !== undefined) cancelAnimationFrame(frame);
    onEnd(value, moved);
  }

  document.addEventListener('mousemove', onMove, listening);
  document.addEventListener('mouseup', end, listening);
  // A release outside the window never arrives.
  window.addEventListener('blur', end, listening);
}
