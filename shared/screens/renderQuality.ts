/** From the highest to the lowest. */
export const RENDER_QUALITY_LEVELS = ['full', '1080p', '720p'] as const;

/** The most physical lines that an output window rasterises. */
export type RenderQualityLevel = (typeof RENDER_QUALITY_LEVELS)[number];

export function isRenderQualityLevel(value: unknown): value is RenderQualityLevel {
  return RENDER_QUALITY_LEVELS.some((level) => level === value);
}
