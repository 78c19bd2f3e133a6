import type { OutputRole } from '@shared/frames/outputRole';
import type { ScaleMode } from '@shared/frames/scaleMode';
import type { DisplayBounds, DisplayInfo } from '@shared/screens/displayInfo';

/** The page's copy of a connected display. */
export type DisplayRecord = DisplayInfo;

/** A screen that the operator uses: a display with a role, a name and a few settings. */
export interface OutputConfig {
  id: string;
  role: OutputRole;
  /** Null while its display is absent. */
  displayId: number | null;
  /** What that was, while it is absent. */
  lastDisplayId?: number;
  fingerprint: string;
  customName: string;
  /** False while it is turned off or suspended. */
  enabled: boolean;
  lastKnownBounds?: DisplayBounds;
  hardwareId: string | null;
  /** Absent for the default mode. */
  scaleMode?: ScaleMode;
}

export interface DontUseScreen {
  fingerprint: string;
  hardwareId: string;
}

/** A screen that is not in use and has no hardware id of its own, as it was when the operator said so. */
export type UnnamedDontUseScreen = Pick<DisplayRecord, 'id' | 'fingerprint' | 'hardwareId' | 'bounds'>;

export interface DisplaysAndOutputs {
  displays: readonly DisplayRecord[];
  outputs: readonly OutputConfig[];
}

export function normalizeDisplay(info: Pick<DisplayInfo, 'id'> & Partial<DisplayInfo>): DisplayRecord {
  return {
    id: info.id,
    label: info.label || `Display ${info.id}`,
    bounds: info.bounds ?? { x: 0, y: 0, width: 1920, height: 1080 },
    fingerprint: info.fingerprint ?? '',
    isPrimary: info.isPrimary ?? false,
    isInternal: info.isInternal ?? false,
    resolution: info.resolution,
    scaleFactor: info.scaleFactor,
    brand: info.brand ?? null,
    deviceType: info.deviceType ?? null,
    hardwareId: info.hardwareId || null,
  };
}

/** A model number means nothing to a volunteer, so only a screen of a known brand is called by name. */
export function displayBrandLabel({ brand, label }: DisplayRecord): string {
  return brand ? label : '';
}

function isOutputActive(output: OutputConfig, displays: readonly DisplayRecord[]): boolean {
  return output.enabled && displays.some(({ id }) => id === output.displayId);
}

export function activeOutputsOf({ outputs, displays }: DisplaysAndOutputs): OutputConfig[] {
  return outputs.filter((output) => isOutputActive(output, displays));
}

/** The connected ones first: a saved screen that is elsewhere is not the one that shows the role here. */
export function outputsOfRole(outputs: readonly OutputConfig[], role: OutputRole): OutputConfig[] {
  return outputs
    .filter((output) => output.role === role)
    .toSorted((a, b) => Number(a.displayId === null) - Number(b.displayId === null));
}

/** Of the outputs of a role, the one that loses it to another screen: none while several screens here show it together. */
export function holderToRelieve([holder, other]: readonly OutputConfig[]): OutputConfig | undefined {
  return other && other.displayId !== null ? undefined : holder;
}

/**
 * The output that plays the sound. With none, the preview plays it: the stage monitor only follows what plays elsewhere.
 */
export function audioOwnerOf(state: DisplaysAndOutputs): OutputConfig | undefined {
  const active = activeOutputsOf(state);
  return active.find(({ role }) => role === 'MAIN') ?? active.find(({ role }) => role === 'STREAM');
}

/** By hardware id, which outlasts a restart and a change of mode. */
export function matchesDontUse(entry: DontUseScreen, display: DisplayRecord): boolean {
  return entry.hardwareId === display.hardwareId;
}
