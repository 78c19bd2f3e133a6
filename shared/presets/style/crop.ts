import { clamp } from '../../utils/clamp';
import type { CanvasSize } from '../canvas';
import type { Box, MediaFit, PresetNode } from '../node';

/** The visible part of a picture, in fractions of the picture's own size. */
export type Crop = Box;

export const MIN_CROP_EXTENT = 0.02;

const MEDIA_FITS: readonly MediaFit[] = ['cover', 'contain', 'fill', 'none', 'scale-down'];

export function normalizedFit(fit: string | undefined): MediaFit {
  return MEDIA_FITS.find((known) => known === fit) ?? 'cover';
}

function cropsEqual(a: Crop | undefined, b: Crop | undefined): boolean {
  if (!a || !b) return a === b;
  return a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height;
}

/** The crop moved and sized so that it lies within the picture. */
export function clampCrop(crop: Crop): Crop {
  const width = clamp(crop.width, MIN_CROP_EXTENT, 1);
  const height = clamp(crop.height, MIN_CROP_EXTENT, 1);
  const clamped = { x: clamp(crop.x, 0, 1 - width), y: clamp(crop.y, 0, 1 - height), width, height };

  return cropsEqual(clamped, crop) ? crop : clamped;
}

/** The node's crop in range, or nothing when it has no usable one. */
export function normalizedCrop({ crop }: Pick<PresetNode, 'crop'>): Crop | undefined {
  if (!crop || ![crop.x, crop.y, crop.width, crop.height].every(Number.isFinite)) return undefined;
  return crop.width > 0 && crop.height > 0 ? clampCrop(crop) : undefined;
}

/** The centred crop with which the picture just covers a box. Aspects are width over height. */
export function defaultCropFor(boxAspect: number, mediaAspect: number): Crop {
  const ratio = boxAspect / mediaAspect;
  if (!Number.isFinite(ratio) || ratio <= 0) return { x: 0, y: 0, width: 1, height: 1 };

  const width = Math.min(1, ratio);
  const height = Math.min(1, 1 / ratio);
  return { x: (1 - width) / 2, y: (1 - height) / 2, width, height };
}

export function cropOrDefault(node: Pick<PresetNode, 'crop'>, boxAspect: number, mediaAspect: number): Crop {
  return normalizedCrop(node) ?? defaultCropFor(boxAspect, mediaAspect);
}

export function isCroppableNode(node: Pick<PresetNode, 'type' | 'isSvg'>): boolean {
  return (node.type === 'image' || node.type === 'video') && !node.isSvg;
}

export function coverCropPatch(crop: Crop): Pick<PresetNode, 'crop' | 'fit'> {
  return { crop, fit: 'cover' };
}

/** Where the whole picture lies, relative to a box that its crop fills. */
export function cropBoxRect(crop: Crop, box: CanvasSize): Box {
  const round = (length: number) => Number(length.toFixed(4)) + 0;
  const width = box.width / crop.width;
  const height = box.height / crop.height;

  return {
    x: round(-crop.x * width),
    y: round(-crop.y * height),
    width: round(width),
    height: round(height),
  };
}
