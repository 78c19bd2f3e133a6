/*
 * Zooms the editor canvas while holding a chosen canvas point under a chosen viewport point. Each
 * request becomes a view, which is animated frame by frame; each frame stores the scale and then
 * corrects the scroll position. The state is module-wide, so one viewport is served at a time, and
 * the zoom commands work on whichever was attached last. Resizing refits the canvas as long as no
 * zoom has been asked for since the last fit.
 */
import type { Point } from '@shared/presets/node';
import { clamp } from '@shared/utils/clamp';
import { flushSync } from 'react-dom';
import { useEditorStore } from '@/stores/editor/editorStore';
import { fitScaleToViewport } from '@/utils/editor/geometry/fitScale';

const MIN_ZOOM = 0.1;
const MAX_ZOOM = 4;
const STEP = 1.25;
const ANIMATION_MS = 200;
const FIT_PADDING = 64;
/** Kept free above and below a fitted canvas, for the toolbar and the rotation handle. */
const TOOLBAR_ROOM = 112;
const WHEEL_FACTOR = 0.0015;
const WHEEL_LINE_PX = 16;

/** The point of the canvas, in fractions, that lies under a point of the viewport. */
interface View {
  scale: number;
  anchor: Point;
  /** The viewport's centre when absent. */
  point?: Point;
}

const CANVAS_CENTRE = { x: 0.5, y: 0.5 };

let elements: { viewport: HTMLElement; slide: HTMLElement } | undefined;
let isFitted = true;
/** Where the zoom is heading, so that quick steps add up. */
let targetScale: number | undefined;
let frame = 0;

/** A point of the viewport, measured from the canvas's top-left corner in screen pixels. */
function measure(point: Point | undefined) {
  if (!elements) return undefined;

  const { viewport, slide } = elements;
  const { x, y } = point ?? { x: viewport.clientWidth / 2, y: viewport.clientHeight / 2 };

  // Offsets, unlike client rectangles, are true while the window animates in.
  return {
    x: viewport.scrollLeft + x - slide.offsetLeft,
    y: viewport.scrollTop + y - slide.offsetTop,
    width: slide.offsetWidth,
    height: slide.offsetHeight,
  };
}

function anchorAt(point?: Point): Point {
  // Falls back to the centre when nothing is attached or the slide has no width yet, which also
  // avoids dividing by zero.
  const at = measure(point);
  return at?.width ? { x: at.x / at.width, y: at.y / at.height } : CANVAS_CENTRE;
}

function showView({ scale, anchor, point }: View): void {
  // React must render the new scale before the slide is measured, or the scroll correction would
  // use the old size.
  flushSync(() => useEditorStore.setState({ scale }));

  const at = measure(point);
  // With a slide now 1000 wide and an anchor of 0.5, the point belongs at 500. If 400 lies there
  // instead, the viewport scrolls by 100.
  if (at) elements?.viewport.scrollBy(anchor.x * at.width - at.x, anchor.y * at.height - at.y);
}

function moveTo(view: View, durationMs: number): void {
  const from = { scale: useEditorStore.getState().scale, anchor: anchorAt(view.point) };
  const startedAt = performance.now();

  function step() {
    const progress = durationMs > 0 ? Math.min(1, (performance.now() - startedAt) / durationMs) : 1;
    // Starts fast and settles gently: halfway through a zoom from 1 to 2, an eighth of the way
    // remains, so the scale is 1.875.
    const between = (start: number, end: number) => end + (start - end) * (1 - progress) ** 3;
    const anchor = { x: between(from.anchor.x, view.anchor.x), y: between(from.anchor.y, view.anchor.y) };

    showView({ ...view, scale: between(from.scale, view.scale), anchor });
    if (progress < 1) frame = requestAnimationFrame(step);
    else targetScale = undefined;
  }

  targetScale = view.scale;
  // The last request wins. It starts from the scale and anchor on screen now, so an interrupted
  // animation does not jump.
  cancelAnimationFrame(frame);
  frame = requestAnimationFrame(step);
}

/**
 * Anchoring to what lies under the point now is what keeps it still. Without a point, the
 * viewport's centre is held.
 */
function zoomTo(scale: number, point?: Point, durationMs = ANIMATION_MS): void {
  isFitted = false;
  moveTo({ scale: clamp(scale, MIN_ZOOM, MAX_ZOOM), anchor: anchorAt(point), point }, durationMs);
}

function fittedView({ clientWidth, clientHeight }: HTMLElement): View {
  const { width, height } = useEditorStore.getState().canvasSize;
  const scale = fitScaleToViewport(clientWidth, clientHeight - TOOLBAR_ROOM, width, height, FIT_PADDING, 1);

  return { scale, anchor: CANVAS_CENTRE };
}

/**
 * Two quick zoom-ins from 1 aim for 1.25 and then 1.5625, even if the first is still animating.
 */
const headingScale = () => targetScale ?? useEditorStore.getState().scale;

export const zoomIn = (): void => zoomTo(headingScale() * STEP);
export const zoomOut = (): void => zoomTo(headingScale() / STEP);
export const resetZoom = (): void => zoomTo(1);

export function fitToScreen(): void {
  isFitted = true;
  if (elements) moveTo(fittedView(elements.viewport), ANIMATION_MS);
}

/** Fits the canvas until the operator zooms, and from then on keeps its centre in view. Returns the clean-up. */
export function attachZoom(viewport: HTMLElement, slide: HTMLElement): () => void {
  const listening = new AbortController();
  // Remembered from the last scroll, because by the time a resize is reported the viewport's
  // centre has already moved.
  let centre = CANVAS_CENTRE;

  function onWheel(event: WheelEvent) {
    if (!event.ctrlKey && !event.metaKey) return;
    event.preventDefault();

    // Indexed by the wheel event's unit: pixels, lines or pages. Three lines count as 48 pixels.
    const pixelsPerUnit = [1, WHEEL_LINE_PX, viewport.clientHeight][event.deltaMode] ?? 1;
    const { left, top } = viewport.getBoundingClientRect();
    // The exponential makes opposite turns cancel out: 100 pixels down multiplies by about 0.86,
    // and 100 up by about 1.16.
    const factor = Math.exp(-WHEEL_FACTOR * event.deltaY * pixelsPerUnit);
    zoomTo(headingScale() * factor, { x: event.clientX - left, y: event.clientY - top }, 0);
  }

  function onScroll() {
    centre = anchorAt();
  }

  const observer = new ResizeObserver(() =>
    showView(isFitted ? fittedView(viewport) : { scale: useEditorStore.getState().scale, anchor: centre }),
  );

  elements = { viewport, slide };
  isFitted = true;
  targetScale = undefined;
  // Observing also reports the initial size, which does the first fit. The border box ignores
  // scrollbars, so their coming and going does not trigger another round.
  observer.observe(viewport, { box: 'border-box' });
  // Must not be passive, or preventDefault could not stop the browser's own zoom.
  viewport.addEventListener('wheel', onWheel, { passive: false, signal: listening.signal });
  viewport.addEventListener('scroll', onScroll, { passive: true, signal: listening.signal });

  return () => {
    elements = undefined;
    cancelAnimationFrame(frame);
    observer.disconnect();
    listening.abort();
  };
}
