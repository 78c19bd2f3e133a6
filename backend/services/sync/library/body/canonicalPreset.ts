/*
 * Reduces a preset to the part that syncs: a fixed list of top-level members is picked, and each
 * picked value is then walked to strip the excluded keys at every depth.
 */
import { isRecord } from '@shared/utils/isRecord';

export const SYNCED_PRESET_KEYS = [
  '$schema',
  'schemaVersion',
  'version',
  'name',
  'description',
  'category',
  'canvas',
  'canvasSize',
  'tokens',
  'layers',
  'layouts',
  'nodes',
  'canvasBackground',
  'assets',
];

/** Clocks and this computer's own paths, which belong to no design wherever they stand. */
const PRESET_EXCLUDED_KEYS: ReadonlySet<string> = new Set([
  'createdAt',
  'modifiedAt',
  'updatedAt',
  'lastUsedAt',
  'lastUsed',
  'useCount',
  'usageCount',
  'thumbnailSrc',
  'thumbnailUrl',
  'thumbnailPath',
  'relPath',
  'thumbRelPath',
  'filePath',
  'absolutePath',
  'localPath',
]);

export function canonicalizePresetDocument(document: Record<string, unknown>): Record<string, unknown> {
  // A listed key that the document lacks still gets an entry, holding undefined, which the
  // serializer leaves out of the body.
  return Object.fromEntries(SYNCED_PRESET_KEYS.map((key) => [key, withoutExcluded(document[key])]));
}

function withoutExcluded(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(withoutExcluded);
  if (!isRecord(value)) return value;

  // Filtering comes before the recursion, so `{ relPath: 'a.png', mediaId: 'm' }` becomes `{
  // mediaId: 'm' }`.
  const kept = Object.entries(value).filter(([key]) => !PRESET_EXCLUDED_KEYS.has(key));
  return Object.fromEntries(kept.map(([key, member]) => [key, withoutExcluded(member)]));
}
