import { type MediaRotation, ROTATIONS } from './displaySettings';

interface Size {
  width: number;
  height: number;
}

/** The nearest quarter turn to any number of degrees. */
export function normalizeRotation(degrees: number | null | undefined): MediaRotation {
  return ROTATIONS.at(Math.round((degrees ?? 0) / 90) % 4) ?? 0;
}

/** A size as it appears after a rotation. */
export function turnedSize({ width, height }: Size, rotation: number | undefined): Size {
  return normalizeRotation(rotation) % 180 === 0 ? { width, height } : { width: height, height: width };
}

/** The size, before rotation, at which a picture meets its fit in a box once it is rotated. */
export function rotatedFitSize(
  natural: Size,
  box: Size,
  fit: string | undefined,
  rotation: number | undefined,
): Size {
  const room = turnedSize(box, rotation);
  if (fit === 'fill') return room;

  const ratios = [room.width / natural.width, room.height / natural.height];
  const scaled = (scale: number) => ({ width: natural.width * scale, height: natural.height * scale });

  if (fit === 'contain') return scaled(Math.min(...ratios));
  if (fit === 'scale-down') return scaled(Math.min(1, ...ratios));
  return scaled(fit === 'none' ? 1 : Math.max(...ratios));
}
