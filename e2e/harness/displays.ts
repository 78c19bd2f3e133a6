/*
 * Describes screens as rectangles on one shared desktop and turns a list of them into the
 * browser's launch switches.
 */
import type { Rectangle } from '@shell/windows';

export interface TestDisplay extends Rectangle {
  label: string;
  internal?: boolean;
  scaleFactor?: number;
}

/**
 * The three touch without overlapping: the projector starts at 1920, where the laptop ends, and
 * the stage monitor runs from -1280 to 0.
 */
export const LAPTOP: TestDisplay = { label: 'Laptop', x: 0, y: 0, width: 1920, height: 1080, internal: true };
export const PROJECTOR: TestDisplay = { label: 'Projector', x: 1920, y: 0, width: 1920, height: 1080 };
export const STAGE_MONITOR: TestDisplay = { label: 'Stage', x: -1280, y: 0, width: 1280, height: 720 };

/** The browser's switches for a run without a screen, on these displays (the first is primary), open to a test. */
export function headlessSwitches(displays: TestDisplay[]): string[] {
  const screens = displays.map(({ x, y, width, height, label, internal = false, scaleFactor = 1 }) => {
    // Only the size is scaled: 1920x1080 at a factor of 2 is written 3840x2160.
    const size = `${width * scaleFactor}x${height * scaleFactor}`;
    return `{${x},${y} ${size} label='${label}' isInternal=${internal} devicePixelRatio=${scaleFactor}}`;
  });

  return [
    '--headless',
    `--screen-info=${screens.join('')}`,
    '--remote-debugging-port=0',
    '--mute-audio',
    '--use-fake-device-for-media-stream',
  ];
}
