import { mediaIdFromLibraryRelPath } from '../media/mediaIdFromLibraryRelPath';
import { isRecord } from '../utils/isRecord';

const POSTER_FIELDS = ['poster', 'posterUrl', 'thumbUrl', 'thumbnailSrc'];
const STORE_PRESET_MEDIA_FIELDS = ['src', 'videoSrc', 'videoFilePath', ...POSTER_FIELDS];

/** Holds the store's own previews and install data, which are never drawn. */
const SKIPPED_KEY = 'assets';

const HOSTED = /^https?:\/\//;
const HOSTED_MEDIA_ID = /\/media\/([A-Za-z0-9_-]+)\//;

export interface LibraryItemPaths {
  relPath: string;
  thumbRelPath?: string | null;
}

export interface AdjustedMediaRef {
  kind: 'image' | 'video';
  editedId: string;
  adjust: Record<string, unknown>;
  poster: string | null;
}

type Replace = (field: string, value: string) => string;

/** The one walk behind every question here, so that no field is seen by one and missed by another. */
function mapMediaFields(node: unknown, replace: Replace): unknown {
  if (Array.isArray(node)) return node.map((element) => mapMediaFields(element, replace));
  return isRecord(node) ? mapRecord(node, replace) : node;
}

function mapRecord(record: Record<string, unknown>, replace: Replace): Record<string, unknown> {
  const entries = Object.entries(record).map(([key, value]) => {
    if (key === SKIPPED_KEY) return [key, value];
    if (typeof value === 'string' && STORE_PRESET_MEDIA_FIELDS.includes(key))
      return [key, replace(key, value)];

    return [key, mapMediaFields(value, replace)];
  });

  return Object.fromEntries(entries);
}

/** Every media field of a document, at any depth: nodes, groups, layouts and the canvas background. */
export function presetMediaValues(preset: unknown): { value: string; isPoster: boolean }[] {
  const values: { value: string; isPoster: boolean }[] = [];

  mapMediaFields(preset, (field, value) => {
    values.push({ value, isPoster: POSTER_FIELDS.includes(field) });
    return value;
  });

  return values;
}

function hostedMediaId(value: string): string | undefined {
  return HOSTED_MEDIA_ID.exec(value)?.[1];
}

/** Points a store design's web addresses at the library items that were installed for it. */
export function rewriteStorePresetMediaRefs(
  preset: Record<string, unknown>,
  installed: ReadonlyMap<string, LibraryItemPaths>,
): { preset: Record<string, unknown>; rewritten: number } {
  let rewritten = 0;

  const next = mapRecord(preset, (field, value) => {
    if (!HOSTED.test(value)) return value;

    const item = installed.get(hostedMediaId(value) ?? '');
    if (!item) throw new Error('A Store body media reference has no installed library item');

    rewritten += 1;
    return POSTER_FIELDS.includes(field) ? (item.thumbRelPath ?? '') : item.relPath;
  });

  return { preset: next, rewritten };
}

export function countUncoveredMediaRefs(preset: unknown, coveredIds: ReadonlySet<string>): number {
  return presetMediaValues(preset).filter(
    ({ value }) => HOSTED.test(value) && !coveredIds.has(hostedMediaId(value) ?? ''),
  ).length;
}

export function presetLibraryMediaIds(preset: unknown): string[] {
  const ids = presetMediaValues(preset).flatMap(({ value }) => mediaIdFromLibraryRelPath(value) ?? []);

  return [...new Set(ids)];
}

function adjustedRefOf(node: Record<string, unknown>): AdjustedMediaRef[] {
  const { type: kind, adjust, poster } = node;
  if (!isRecord(adjust) || (kind !== 'image' && kind !== 'video')) return [];

  const source = kind === 'image' ? node.src : node.videoSrc;
  const editedId = typeof source === 'string' ? mediaIdFromLibraryRelPath(source) : undefined;

  return editedId ? [{ kind, editedId, adjust, poster: typeof poster === 'string' ? poster : null }] : [];
}

/** The nodes that carry an Adjust edit of a library item, each before the nodes inside it. */
export function presetAdjustedMediaRefs(node: unknown): AdjustedMediaRef[] {
  if (Array.isArray(node)) return node.flatMap(presetAdjustedMediaRefs);
  if (!isRecord(node)) return [];

  const inner = Object.entries(node).flatMap(([key, value]) =>
    key === SKIPPED_KEY || key === 'adjust' ? [] : presetAdjustedMediaRefs(value),
  );

  return [...adjustedRefOf(node), ...inner];
}
