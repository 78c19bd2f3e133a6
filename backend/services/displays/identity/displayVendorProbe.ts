import type { HardwareIds } from '../displayInfo';
import { vendorKey } from '../displayNames';
import type { SystemTools } from '../systemTools';
import { parseMacDisplayRecords } from './displayProbeMac';
import {
  type DisplayProbeResult,
  normalizeHex,
  type OsScreenRecord,
  vendorCodesFromRecords,
} from './displayProbeShared';
import { parseWindowsMonitors, WINDOWS_QUERY } from './displayProbeWindows';

const MAC_OUTPUT_CAP = 4 * 1024 * 1024;

type Displays = readonly { id: number; label: string }[];

export function osIdentitySupported(platform: NodeJS.Platform): boolean {
  return platform === 'darwin' || platform === 'win32';
}

/** Asks the operating system for the EDID of every screen, which the shell does not expose. */
export async function probeDisplays({ platform, run }: SystemTools): Promise<DisplayProbeResult> {
  if (platform === 'win32') {
    const args = ['-NoProfile', '-NonInteractive', '-Command', WINDOWS_QUERY];
    return parseWindowsMonitors(await run('powershell.exe', args));
  }

  const records =
    platform === 'darwin'
      ? parseMacDisplayRecords(await run('system_profiler', ['SPDisplaysDataType', '-json'], MAC_OUTPUT_CAP))
      : [];
  return { vendorCodes: vendorCodesFromRecords(records), records };
}

/** Apple processors print the id in decimal, older Macs in hexadecimal. A decimal match wins. */
function matchDisplayId(raw: string, displays: Displays): number | undefined {
  const decimal = /^\d+$/.test(raw) ? Number(raw) : Number.NaN;
  const hexadecimal = Number.parseInt(normalizeHex(raw) ?? '', 16);
  return [decimal, hexadecimal].find((reading) => displays.some(({ id }) => id === reading));
}

/** By display id where there is one, else by a name that is unique: no hardware id is better than a wrong one. */
export function joinHardwareIds(records: readonly OsScreenRecord[], displays: Displays): HardwareIds {
  const joined = new Map<number, string>();
  const aside: { key: string; hardwareId: string }[] = [];

  for (const { name, rawDisplayId = '', vendorCode, productId, serial } of records) {
    if (!vendorCode || !productId) continue;

    const hardwareId = [vendorCode, productId, serial].join(':');
    const id = matchDisplayId(rawDisplayId, displays);
    if (id !== undefined && !joined.has(id)) joined.set(id, hardwareId);
    else aside.push({ key: vendorKey(name), hardwareId });
  }

  for (const { key, hardwareId } of aside) {
    const isUnique = key !== '' && records.filter(({ name }) => vendorKey(name) === key).length === 1;
    const [display, namesake] = displays.filter(({ label }) => vendorKey(label) === key);
    if (isUnique && display && !namesake && !joined.has(display.id)) joined.set(display.id, hardwareId);
  }
  return joined;
}
