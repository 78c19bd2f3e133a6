import type { CanvasSize } from '@shared/presets/canvas';
import type { RefObject } from 'react';
import { useElementSize } from '@/hooks/workspace/useElementSize';

const SCALE_STEP = 0.01;
const DEFAULT_LEAST_WIDTH = 160;

/** The largest size that a picture has room for, never above its own. Null until its container is measured. */
export function useStageFit(
  containerRef: RefObject<HTMLElement | null>,
  { width, height }: CanvasSize,
  { reservedHeight = 0, leastWidth = DEFAULT_LEAST_WIDTH } = {},
): CanvasSize | null {
  const box = useElementSize(containerRef);
  if (box.width === 0 || box.height === 0) return null;

  const room = Math.min(box.width / width, (box.height - reservedHeight) / height, 1);
  const least = Math.ceil(leastWidth / width / SCALE_STEP - 1e-9);
  // In whole steps, so that the text in it is not laid out anew with every pixel.
  const scale = Math.max(least, Math.floor(room / SCALE_STEP + 1e-9)) * SCALE_STEP;
  return { width: Math.ceil(width * scale), height: Math.ceil(height * scale) };
}
