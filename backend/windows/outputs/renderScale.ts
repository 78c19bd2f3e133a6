import type { RenderQualityLevel } from '@shared/screens/renderQuality';

const TARGET_HEIGHT: Record<RenderQualityLevel, number | null> = { full: null, '1080p': 1080, '720p': 720 };

/** Null for the display's own density: a level only ever lowers it. */
export function computeDeviceScaleFactor(
  level: RenderQualityLevel,
  logicalHeight: number,
  nativeScaleFactor: number,
): number | null {
  const targetHeight = TARGET_HEIGHT[level];
  if (targetHeight === null || !(logicalHeight > 0)) return null;

  const factor = targetHeight / logicalHeight;
  return factor < nativeScaleFactor ? factor : null;
}

/** The physical pixels that a window rasterises at a level. */
export function computeBackingResolution(
  level: RenderQualityLevel,
  logicalWidth: number,
  logicalHeight: number,
  nativeScaleFactor: number,
): { width: number; height: number } {
  const scale = computeDeviceScaleFactor(level, logicalHeight, nativeScaleFactor) ?? nativeScaleFactor;
  return { width: Math.round(logicalWidth * scale), height: Math.round(logicalHeight * scale) };
}
