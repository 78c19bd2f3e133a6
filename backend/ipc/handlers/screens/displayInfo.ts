/*
 * Describes the connected displays for the page in a stable order, each with a fingerprint made
 * from its size, refresh rate and kind.
 */
import { createHash } from 'node:crypto';
import type { DisplayInfo } from '@shared/screens/displayInfo';
import type { ShellDisplay, ShellDisplays } from '@shell/displays';

/**
 * An external 1920 by 1080 display at 59.94 Hz is hashed as 1920-1080-ext-60. Position and id are
 * left out, so two displays of the same mode share a fingerprint.
 */
function generateDisplayFingerprint({ bounds, displayFrequency, internal }: ShellDisplay): string {
  const mode = [bounds.width, bounds.height, internal ? 'int' : 'ext', Math.round(displayFrequency)].join(
    '-',
  );
  return createHash('md5').update(mode).digest('hex').slice(0, 12);
}

/** The primary display first, then from left to right: the shell's own order changes between restarts. */
export function describeDisplays(displays: ShellDisplays): DisplayInfo[] {
  const primaryId = displays.getPrimaryDisplay().id;

  // Displays at the same x are ordered by y, so stacked ones run from top to bottom.
  return displays
    .getAllDisplays()
    .map((display) => ({
      id: display.id,
      label: display.label,
      bounds: display.bounds,
      resolution: `${display.bounds.width} × ${display.bounds.height}`,
      isPrimary: display.id === primaryId,
      isInternal: display.internal,
      scaleFactor: display.scaleFactor,
      fingerprint: generateDisplayFingerprint(display),
      hardwareId: null,
      brand: null,
      deviceType: null,
    }))
    .sort(
      (a, b) =>
        Number(b.isPrimary) - Number(a.isPrimary) || a.bounds.x - b.bounds.x || a.bounds.y - b.bounds.y,
    );
}
