/*
 * Flattens the JSON display report of macOS into one record for each screen, with ids and serials
 * brought to the spelling that the join expects. Entries of another shape are skipped.
 */
import { isRecord } from '@shared/utils/isRecord';
import { decodeEdidVendorId, normalizeHex, type OsScreenRecord, readText } from './displayProbeShared';

function recordsUnder(parent: unknown, key: string): Record<string, unknown>[] {
  const list = isRecord(parent) ? parent[key] : undefined;
  return Array.isArray(list) ? list.filter(isRecord) : [];
}

/**
 * A serial that is absent or not hexadecimal becomes "0", so the screen can still get a hardware
 * id from its maker and product.
 */
function toRecord(screen: Record<string, unknown>): OsScreenRecord {
  // The tool spells some keys with a leading underscore and some without.
  const field = (name: string) => readText(screen[`_spdisplays_${name}`] ?? screen[`spdisplays_${name}`]);

  return {
    name: typeof screen._name === 'string' ? screen._name : '',
    rawDisplayId: field('displayID'),
    vendorCode: decodeEdidVendorId(field('display-vendor-id')),
    productId: normalizeHex(field('display-product-id')),
    serial: normalizeHex(field('display-serial-number')) ?? '0',
    mirrored: field('mirror') === 'spdisplays_on',
  };
}

/** Reads what `system_profiler` prints: graphics processors, each with its screens. */
export function parseMacDisplayRecords(json: string): OsScreenRecord[] {
  // Text that is not JSON throws here, and the caller has to catch it.
  return recordsUnder(JSON.parse(json), 'SPDisplaysDataType')
    .flatMap((processor) => recordsUnder(processor, 'spdisplays_ndrvs'))
    .map(toRecord);
}
