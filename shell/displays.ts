import type { Emits } from './events';
import type { Rectangle } from './windows';

export interface ShellDisplay {
  id: number;
  label: string;
  bounds: Rectangle;
  workArea: Rectangle;
  internal: boolean;
  scaleFactor: number;
  /** In hertz; 0 when the host cannot tell. */
  displayFrequency: number;
}

export interface DisplayEvents {
  'display-added': [display: ShellDisplay];
  'display-removed': [display: ShellDisplay];
  'display-metrics-changed': [display: ShellDisplay, changedMetrics: string[]];
}

export interface ShellDisplays extends Emits<DisplayEvents> {
  getAllDisplays(): ShellDisplay[];
  getPrimaryDisplay(): ShellDisplay;
  /** The display that the rectangle overlaps most, or the nearest one. */
  getDisplayMatching(area: Rectangle): ShellDisplay;
}
