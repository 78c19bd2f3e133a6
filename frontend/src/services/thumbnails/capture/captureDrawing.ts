import type { CanvasSize } from '@shared/presets/canvas';
import type { Box, MediaFit } from '@shared/presets/node';
import { type Crop, normalizedCrop, normalizedFit } from '@shared/presets/style/crop';
import { CaptureError, describeMediaElement, describeMediaOrigin } from './captureError';

/** Where and how the page shows a video, so that its frames can be drawn onto a canvas in just that way. */
export interface CaptureTarget {
  /** From the pixels of the video's box to those of the stage. */
  transform: DOMMatrix;
  box: CanvasSize;
  fit: MediaFit;
  crop?: Crop;
  /** Clockwise from the top left; fewer than four are completed as in a style sheet. */
  radii: number[];
  opacity: number;
}

const wholeOf = ({ width, height }: CanvasSize): Box => ({ x: 0, y: 0, width, height });

function centredIn(outer: CanvasSize, width: number, height: number): Box {
  return { x: (outer.width - width) / 2, y: (outer.height - height) / 2, width, height };
}

/** Which part of a frame is drawn, and where in its box. A crop fills the box whatever the fit. */
export function mediaDrawRect(natural: CanvasSize, box: CanvasSize, fit: MediaFit, crop?: Crop) {
  const { width, height } = natural;
  const whole = { source: wholeOf(natural), destination: wholeOf(box) };
  if (![width, height].every((side) => Number.isFinite(side) && side > 0)) {
    return { ...whole, source: wholeOf({ width: 1, height: 1 }) };
  }

  if (crop) {
    const source = {
      x: crop.x * width,
      y: crop.y * height,
      width: crop.width * width,
      height: crop.height * height,
    };
    return { ...whole, source };
  }
  if (fit === 'fill') return whole;

  const ratios = [box.width / width, box.height / height];
  if (fit === 'contain') {
    const scale = Math.min(...ratios);
    return { ...whole, destination: centredIn(box, width * scale, height * scale) };
  }

  const scale = Math.max(...ratios);
  return { ...whole, source: centredIn(natural, box.width / scale, box.height / scale) };
}

function cropOf(video: HTMLVideoElement): Crop | undefined {
  const [x = 0, y = 0, width = 0, height = 0] = video.dataset.captureCrop?.split(' ').map(Number) ?? [];
  return normalizedCrop({ crop: { x, y, width, height } });
}

/** From an element's own pixels to those of the element that it is positioned in. */
function placementOf(element: HTMLElement): DOMMatrix {
  const [centreX, centreY] = [element.offsetWidth / 2, element.offsetHeight / 2];

  return new DOMMatrix()
    .translate(element.offsetLeft + centreX, element.offsetTop + centreY)
    .multiply(new DOMMatrix(getComputedStyle(element).transform))
    .translate(-centreX, -centreY);
}

/** A video fills, or is cropped by, its parent. The boxes around that may turn, flip or dim it. */
export function measureCaptureTarget(video: HTMLVideoElement, stage: HTMLElement): CaptureTarget {
  const box = video.parentElement ?? video;
  const transform = new DOMMatrix();
  let opacity = 1;

  for (
    let element: Element | null = box;
    element instanceof HTMLElement && element !== stage;
    element = element.offsetParent
  ) {
    transform.preMultiplySelf(placementOf(element));
    opacity *= Number(getComputedStyle(element).opacity);
  }

  const [horizontalRadii = ''] = getComputedStyle(box).borderRadius.split('/');
  return {
    transform,
    opacity,
    box: { width: box.offsetWidth, height: box.offsetHeight },
    fit: normalizedFit(getComputedStyle(video).objectFit),
    crop: cropOf(video),
    radii: horizontalRadii
      .trim()
      .split(/\s+/)
      .map((radius) => Number.parseFloat(radius) || 0),
  };
}

/** `scale` is from stage pixels to those of the canvas. */
export function drawAtTarget(
  context: CanvasRenderingContext2D,
  frame: CanvasImageSource,
  natural: CanvasSize,
  target: CaptureTarget,
  scale: number,
): void {
  const { source: from, destination: to } = mediaDrawRect(natural, target.box, target.fit, target.crop);

  context.save();
  try {
    context.setTransform(new DOMMatrix().scale(scale).multiply(target.transform));
    context.globalAlpha = target.opacity;
    context.beginPath();
    context.roundRect(0, 0, target.box.width, target.box.height, target.radii);
    context.clip();
    context.drawImage(frame, from.x, from.y, from.width, from.height, to.x, to.y, to.width, to.height);
  } finally {
    context.restore();
  }
}

export function contextOf(
  canvas: HTMLCanvasElement,
  refusal = 'Capture failed: could not create a 2D context.',
): CanvasRenderingContext2D {
  const context = canvas.getContext('2d');
  if (context) return context;

  throw new CaptureError('canvas-context-unavailable', refusal);
}

/** A video from an origin that does not allow it would make the whole clip unreadable. */
export function refuseIfTainting(video: HTMLVideoElement): void {
  const scratch = contextOf(
    Object.assign(document.createElement('canvas'), { width: 1, height: 1 }),
    'Capture failed: could not create a scratch 2D context for the CORS taint probe, so video compositing cannot be verified as safe.',
  );

  try {
    scratch.drawImage(video, 0, 0);
    scratch.getImageData(0, 0, 1, 1);
  } catch (refusal) {
    const message =
      `Capture blocked: ${describeMediaElement(video)} tainted the canvas. Its media is served from ` +
      `${describeMediaOrigin(video)}, which did not return usable CORS headers (or the element was given its ` +
      `src before crossOrigin="anonymous"). Fix the bucket's CORS configuration for that origin; the capture cannot continue.`;
    throw new CaptureError('cors-tainted', message, refusal);
  }
}
