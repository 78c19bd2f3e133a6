import { clamp } from '../../utils/clamp';
import type { Box } from '../node';
import { type Crop, clampCrop, defaultCropFor, MIN_CROP_EXTENT } from './crop';

export type CropEdge = 'left' | 'right' | 'top' | 'bottom';

const MAX_ZOOM = 5;

/** Moves one edge of a box and of its crop together, so that the picture stays where it is on screen. */
export function dragCropEdge<NodeBox extends Box>(
  box: NodeBox,
  crop: Crop,
  edge: CropEdge,
  delta: number,
  minimumSize = 20,
): { box: NodeBox; crop: Crop } {
  if (!(box.width > 0 && box.height > 0 && Number.isFinite(delta))) return { box, crop };

  const isHorizontal = edge === 'left' || edge === 'right';
  const start = isHorizontal ? 'x' : 'y';
  const extent = isHorizontal ? 'width' : 'height';
  const cropPerPixel = crop[extent] / box[extent];
  const mostShrink = Math.max(
    0,
    Math.min(box[extent] - minimumSize, (crop[extent] - MIN_CROP_EXTENT) / cropPerPixel),
  );

  const isFarEdge = edge === 'right' || edge === 'bottom';
  const startMove = isFarEdge ? 0 : clamp(delta, -crop[start] / cropPerPixel, mostShrink);
  const endMove = isFarEdge ? clamp(delta, -mostShrink, (1 - crop[start] - crop[extent]) / cropPerPixel) : 0;
  const boxExtent = box[extent] - startMove + endMove;

  return {
    box: { ...box, [start]: box[start] + startMove, [extent]: boxExtent },
    crop: clampCrop({
      ...crop,
      [start]: crop[start] + startMove * cropPerPixel,
      [extent]: boxExtent * cropPerPixel,
    }),
  };
}

export function panCrop(crop: Crop, dx: number, dy: number): Crop {
  return clampCrop({ ...crop, x: crop.x + dx, y: crop.y + dy });
}

function resizedAboutCentre(box: Box, width: number, height: number): Box {
  return { x: box.x + (box.width - width) / 2, y: box.y + (box.height - height) / 2, width, height };
}

export function maxCropZoom(boxAspect: number, mediaAspect: number): number {
  const { width, height } = defaultCropFor(boxAspect, mediaAspect);
  return clamp(Math.min(width, height) / MIN_CROP_EXTENT, 1, MAX_ZOOM);
}

/** 1 when the picture just covers the box. */
export function cropZoomLevel(crop: Crop, boxAspect: number, mediaAspect: number): number {
  return Math.max(1, defaultCropFor(boxAspect, mediaAspect).width / crop.width);
}

export function zoomCropTo(crop: Crop, level: number, boxAspect: number, mediaAspect: number): Crop {
  const { width, height } = defaultCropFor(boxAspect, mediaAspect);
  const zoom = clamp(level, 1, maxCropZoom(boxAspect, mediaAspect));

  return clampCrop(resizedAboutCentre(crop, width / zoom, height / zoom));
}

/** The largest box of a width-to-height ratio inside the present one, showing the picture at the same scale. */
export function applyCropRatio(
  box: Box,
  crop: Crop,
  ratio: number,
  mediaAspect: number,
): { box: Box; crop: Crop } {
  const width = Math.min(box.width, box.height * ratio);
  const cropWidth = (crop.width * width) / box.width;

  return {
    box: resizedAboutCentre(box, width, width / ratio),
    crop: zoomCropTo(crop, defaultCropFor(ratio, mediaAspect).width / cropWidth, ratio, mediaAspect),
  };
}

/** Keeps the centre and the zoom of a crop when the box gets another picture. */
export function refitCropToSource(crop: Crop, boxAspect: number, mediaAspect: number): Crop {
  return zoomCropTo(crop, 1 / Math.max(crop.width, crop.height), boxAspect, mediaAspect);
}
