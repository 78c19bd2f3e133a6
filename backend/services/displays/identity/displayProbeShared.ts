import type { VendorCodes } from '../displayInfo';
import { vendorKey } from '../displayNames';

/** One screen, as the operating system reports it. */
export interface OsScreenRecord {
  name: string;
  /** Only macOS prints one. */
  rawDisplayId?: string;
  vendorCode?: string;
  productId?: string;
  /** "0" when it is unknown. */
  serial: string;
  mirrored: boolean;
}

export interface DisplayProbeResult {
  vendorCodes: VendorCodes;
  records: OsScreenRecord[];
  /** Only Windows counts them. */
  activeMonitorCount?: number;
}

export function readText(value: unknown): string | undefined {
  if (Number.isFinite(value)) return String(value);
  return (typeof value === 'string' && value.trim()) || undefined;
}

/** In lower case, without "0x" and leading zeros. */
export function normalizeHex(raw = ''): string | undefined {
  return /^(?:0x)?0*([\da-f]+)$/.exec(raw.toLowerCase())?.[1];
}

/** An EDID maker id is a zero bit and then three letters of five bits each, with A = 1. */
export function decodeEdidVendorId(hex = ''): string | undefined {
  const id = Number.parseInt(hex, 16);
  if (!(id >= 1 && id <= 0x7fff)) return undefined;

  const letters = [10, 5, 0].map((shift) => (id >> shift) & 0b11111);
  if (letters.some((letter) => letter < 1 || letter > 26)) return undefined;
  return String.fromCharCode(...letters.map((letter) => 64 + letter));
}

export function vendorCodesFromRecords(records: readonly OsScreenRecord[]): VendorCodes {
  return new Map(
    records.flatMap(({ name, vendorCode }) => (name && vendorCode ? [[vendorKey(name), vendorCode]] : [])),
  );
}

/** False unless the evidence is plain: a closed laptop's panel still counts as active on Windows. */
export function detectMirroring(
  { records, activeMonitorCount = 0 }: DisplayProbeResult,
  displays: readonly { internal: boolean }[],
): boolean {
  if (records.some(({ mirrored }) => mirrored)) return true;
  return activeMonitorCount >= 2 && displays.length === 1 && displays[0]?.internal === true;
}
