/** In the desktop's logical coordinates: negative to the left of or above the primary display. */
export interface DisplayBounds {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** One attached display, as the main process describes it. */
export interface DisplayInfo {
  /** Unique only among the displays attached at one time. */
  id: number;
  label: string;
  bounds: DisplayBounds;
  resolution?: string;
  isPrimary: boolean;
  isInternal: boolean;
  scaleFactor?: number;
  /** A hash of the screen's mode: equal for twins, and new after a change of mode. */
  fingerprint: string;
  /** Maker, model and serial from the screen's EDID. Outlasts mode changes; twins may share one. */
  hardwareId: string | null;
  brand: string | null;
  deviceType: 'tv' | 'projector' | null;
}
