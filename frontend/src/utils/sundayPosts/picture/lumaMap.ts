import type { CanvasSize } from '@shared/presets/canvas';
import type { Box } from '@shared/presets/node';

/** How bright the cells of a picture are, row by row, as relative luminance from 0 to 1. */
export interface LumaMap {
  cols: number;
  rows: number;
  mean: readonly number[];
  /** The bright and the dark end of each cell. */
  p90: readonly number[];
  p10?: readonly number[];
}

export const PICTURE_LIGHTS = ['dark', 'mid', 'bright'] as const;

export type PictureLight = (typeof PICTURE_LIGHTS)[number];

export interface LumaCell {
  /** In pixels of the picture. */
  box: Box;
  mean: number;
  bright: number;
  dark: number;
  spread: number;
}

const EDGE = 1e-6;

export function isUsableMap(map: LumaMap | undefined): map is LumaMap {
  if (!map || map.cols * map.rows <= 0) return false;
  return [map.mean, map.p90, map.p10 ?? map.mean].every((values) => values.length === map.cols * map.rows);
}

export function evenMap(luminance: number): LumaMap {
  return { cols: 1, rows: 1, mean: [luminance], p90: [luminance] };
}

/** As WCAG 2 defines it, for a colour of six digits. */
export function luminanceOf(hex: string): number {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((start) => {
    const value = Number.parseInt(hex.slice(start, start + 2), 16) / 255;
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

function cellAt(map: LumaMap, index: number): Omit<LumaCell, 'box'> {
  const mean = map.mean[index] ?? 0;
  const bright = map.p90[index] ?? mean;
  const darkest = map.p10?.[index];
  return {
    mean,
    bright,
    dark: darkest ?? Math.max(0, mean - Math.abs(bright - mean)),
    spread: darkest === undefined ? 2 * Math.max(0, bright - mean) : bright - darkest,
  };
}

/** The cells that lie under a part of the picture. */
export function cellsUnder(map: LumaMap, canvas: CanvasSize, area: Box): LumaCell[] {
  const width = canvas.width / map.cols;
  const height = canvas.height / map.rows;
  const range = (from: number, to: number, count: number) => {
    const first = Math.max(0, Math.floor(from + EDGE));
    const last = Math.min(count - 1, Math.ceil(to - EDGE) - 1);
    return Array.from({ length: Math.max(0, last - first + 1) }, (_, index) => first + index);
  };

  const columns = range(area.x / width, (area.x + area.width) / width, map.cols);
  return range(area.y / height, (area.y + area.height) / height, map.rows).flatMap((row) =>
    columns.map((column) => ({
      ...cellAt(map, row * map.cols + column),
      box: { x: column * width, y: row * height, width, height },
    })),
  );
}
