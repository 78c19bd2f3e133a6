import { createHash } from 'node:crypto';
import { inArrangementOrder } from '@shared/screens/arrangement';
import type { DisplayInfo } from '@shared/screens/displayInfo';
import type { ShellDisplay, ShellDisplays } from '@shell/displays';
import { classifyDisplayBrand, friendlyDisplayNames, vendorKey } from './displayNames';

/** EDID maker codes by the `vendorKey` of a display's name. */
export type VendorCodes = ReadonlyMap<string, string>;

/** By display id. */
export type HardwareIds = ReadonlyMap<number, string>;

/** Whatever lists or numbers displays uses this: the shell's own order changes between restarts. */
export function getOrderedDisplays(displays: ShellDisplays): ShellDisplay[] {
  const primaryId = displays.getPrimaryDisplay().id;
  return inArrangementOrder(displays.getAllDisplays(), ({ id }) => id === primaryId);
}

export function generateDisplayFingerprint({ bounds, displayFrequency, internal }: ShellDisplay): string {
  const mode = [bounds.width, bounds.height, internal ? 'int' : 'ext', Math.round(displayFrequency || 0)];
  return createHash('md5').update(mode.join('-')).digest('hex').slice(0, 12);
}

/** `ordered` is every attached display in arrangement order, so its first is the primary one. */
export function buildDisplayInfo(
  display: ShellDisplay,
  ordered: readonly ShellDisplay[],
  vendorCodes: VendorCodes,
  hardwareIds: HardwareIds,
): DisplayInfo {
  const vendorCodeOf = ({ label }: ShellDisplay) => vendorCodes.get(vendorKey(label)) ?? null;
  const names = friendlyDisplayNames(ordered.map((each) => ({ ...each, vendorCode: vendorCodeOf(each) })));
  const { x, y, width, height } = display.bounds;

  return {
    id: display.id,
    label: names.get(display.id) ?? `Display ${display.id}`,
    bounds: { x, y, width, height },
    resolution: `${width} × ${height}`,
    isPrimary: display.id === ordered[0]?.id,
    isInternal: display.internal,
    scaleFactor: display.scaleFactor,
    fingerprint: generateDisplayFingerprint(display),
    hardwareId: hardwareIds.get(display.id) ?? null,
    ...classifyDisplayBrand(display.label, vendorCodeOf(display)),
  };
}
