import { type CanvasSize, PROJECTOR_CANVAS_SIZE } from '@shared/presets/canvas';
import { hasShapeOf } from '@shared/thumbnails/capture';
import type { CapturedImage, ShellWindow } from '@shell/windows';
import { OvenCaptureError } from './renderProtocol';

export function isProjectorCanvas({ width, height }: CanvasSize): boolean {
  return width === PROJECTOR_CANVAS_SIZE.width && height === PROJECTOR_CANVAS_SIZE.height;
}

/** Also to the projector's size: a host may have made the window smaller than it was told to. */
export function sizeWindowToCanvas(window: ShellWindow, { width, height }: CanvasSize): void {
  const isLargeEnough = () => {
    const granted = window.getContentSize();
    return granted.width >= width && granted.height >= height;
  };

  if (!isLargeEnough()) window.setContentSize(width, height);
  if (!isLargeEnough()) {
    throw new OvenCaptureError('Oven window could not be made as large as the picture', 'viewport-too-small');
  }
}

export function restoreProjectorSize(window: ShellWindow): void {
  window.setContentSize(PROJECTOR_CANVAS_SIZE.width, PROJECTOR_CANVAS_SIZE.height);
}

/** On a dense display the picture is larger than was asked for, but never of another shape. */
function capturedSizeMatches(image: CanvasSize, canvas: CanvasSize, scale: number): boolean {
  return image.width >= Math.floor(canvas.width * scale) && hasShapeOf(canvas, image);
}

/** A picture of the wrong size is refused, never cropped or stretched. */
export async function captureCanvasArea(
  window: ShellWindow,
  { width, height }: CanvasSize,
  scale: number,
): Promise<CapturedImage> {
  const image = await window.webContents.capturePage({ x: 0, y: 0, width, height }, scale);
  if (capturedSizeMatches(image, { width, height }, scale)) return image;

  throw new OvenCaptureError('Captured picture is not the requested size', 'capture-size-mismatch');
}
