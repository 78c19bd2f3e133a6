const SMALLEST_FIT = 0.01;

/** The zoom, in whole percent, at which a design fits a container with `padding` to spare each way. */
export function fitScaleToViewport(
  containerWidth: number,
  containerHeight: number,
  designWidth: number,
  designHeight: number,
  padding: number,
  maxScale: number,
): number {
  const scale = Math.min(
    (containerWidth - padding) / designWidth,
    (containerHeight - padding) / designHeight,
    maxScale,
  );
  return Math.max(SMALLEST_FIT, Math.floor(scale * 100 + 1e-9) / 100);
}
