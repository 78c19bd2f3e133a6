import { isRecord } from '@shared/utils/isRecord';
import {
  type DisplayProbeResult,
  normalizeHex,
  type OsScreenRecord,
  readText,
  vendorCodesFromRecords,
} from './displayProbeShared';

const asText = (property: string) =>
  `(($_.${property} | Where-Object { $_ } | ForEach-Object { [char]$_ }) -join '')`;

/** Holds no double quote, which the Windows command line would mangle. */
export const WINDOWS_QUERY = [
  'Get-CimInstance -Namespace root\\wmi -ClassName WmiMonitorID -ErrorAction Stop',
  `ForEach-Object { [pscustomobject]@{ ${[
    'a = $_.Active',
    `m = ${asText('ManufacturerName')}`,
    `n = ${asText('UserFriendlyName')}`,
    `p = ${asText('ProductCodeID')}`,
    `s = ${asText('SerialNumberID')}`,
  ].join('; ')} } }`,
  'ConvertTo-Json -Compress',
].join(' | ');

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/** EDID pads its texts with control characters, and a colon would split the hardware id. */
function cleanSerial(raw: string): string {
  const serial = raw
    .replaceAll(/\p{Cc}/gu, '')
    .trim()
    .toLowerCase()
    .replaceAll(':', '_');
  return /^0*$/.test(serial) ? '0' : serial;
}

function toRecord({ m, n, p, s }: Record<string, unknown>): OsScreenRecord {
  const vendorCode = textOf(m).trim().toUpperCase();

  return {
    name: textOf(n).trim(),
    vendorCode: /^[A-Z]{3}$/.test(vendorCode) ? vendorCode : undefined,
    productId: normalizeHex(readText(p)),
    serial: cleanSerial(textOf(s)),
    mirrored: false,
  };
}

/** A monitor that is no longer attached still tells its maker, but must not look like a second screen. */
export function parseWindowsMonitors(json: string): DisplayProbeResult {
  // PowerShell prints a lone monitor as a bare object.
  const monitors = [JSON.parse(json.trim() || '[]')].flat().filter(isRecord);
  const records = monitors.filter(({ a }) => a === true).map(toRecord);

  return {
    vendorCodes: vendorCodesFromRecords(monitors.map(toRecord)),
    records,
    activeMonitorCount: records.length,
  };
}
