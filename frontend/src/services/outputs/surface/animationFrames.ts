/** An output window paints at its own pace, so its elements are timed by its own animation frames. */
function windowOf(element: Element): Window {
  return element.ownerDocument.defaultView ?? window;
}

/** Answers the way to cancel. */
export function afterAnimationFrames(element: Element, count: number, callback: () => void): () => void {
  const view = windowOf(element);
  let handle = 0;

  const wait = (left: number) => {
    handle = view.requestAnimationFrame(() => (left > 1 ? wait(left - 1) : callback()));
  };

  wait(count);
  return () => view.cancelAnimationFrame(handle);
}

/** Looks once React has committed, and then once a frame. Calls back with null when the frames run out. */
export function whenDrawn<Found>(
  container: Element,
  find: () => Found | null,
  maxFrames: number,
  callback: (found: Found | null) => void,
): () => void {
  let isCancelled = false;

  function look(framesLeft: number) {
    if (isCancelled) return;

    const found = find();
    if (found || framesLeft === 0) callback(found);
    else afterAnimationFrames(container, 1, () => look(framesLeft - 1));
  }

  queueMicrotask(() => look(maxFrames));
  return () => {
    isCancelled = true;
  };
}
