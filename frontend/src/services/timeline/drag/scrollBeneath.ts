const SCROLLS = ['auto', 'scroll'];

/** Whether an element has more along this side than it shows. */
function scrolls(element: Element, side: 'x' | 'y'): boolean {
  const { overflowX, overflowY } = getComputedStyle(element);
  return side === 'x'
    ? element.scrollWidth > element.clientWidth && SCROLLS.includes(overflowX)
    : element.scrollHeight > element.clientHeight && SCROLLS.includes(overflowY);
}

/** Turns the wheel for what lies under the pointer, which a drag covers. A strip goes sideways. */
export function scrollBeneath({ clientX, clientY, deltaX, deltaY, ctrlKey }: WheelEvent): void {
  if (ctrlKey) return;

  for (const element of document.elementsFromPoint(clientX, clientY)) {
    const [x, y] = [scrolls(element, 'x'), scrolls(element, 'y')];
    if (!x && !y) continue;

    element.scrollBy(y ? { left: deltaX, top: deltaY } : { left: deltaX || deltaY });
    return;
  }
}
