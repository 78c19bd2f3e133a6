/*
 * Translates between the index's records and the `media` table, and builds the one statement that
 * writes a row. `toParams` turns an entry into the named parameters of `UPSERT_SQL`, and `toRow`
 * turns a stored row back, replacing values that the record's types do not admit. The column lists
 * generate the SQL, so a new column needs a place in one of them as well as in `MediaColumns` and
 * both functions.
 */
import { validDisplaySettings } from '@shared/media/displaySettings';
import { isMediaOrigin, isNormalizeState } from '@shared/media/manifest';
import type { MediaIndexEntry, MediaIndexRow } from './indexRecords';

/** A row of `media` as SQLite holds it. */
export interface MediaColumns {
  id: string;
  /**
   * Null on insert, since `toParams` leaves it out; the digest is written separately, once the
   * file has been read.
   */
  sha256: string | null;
  type: string;
  name: string;
  ext: string;
  rel_path: string;
  thumb_rel_path: string | null;
  bytes: number;
  added_at: number;
  updated_at: number;
  rotation: number | null;
  aspect_behavior: string | null;
  broken: number;
  origin: string | null;
  video_width: number | null;
  video_height: number | null;
  video_fps: number | null;
  video_codec: string | null;
  audio_codec: string | null;
  duration_ms: number | null;
  normalize_state: string | null;
  proxy_rel_path: string | null;
  /**
   * Null means not known, which is distinct from 0 for a known absence.
   */
  alpha: number | null;
  derived_from_media_id: string | null;
  derived_recipe: string | null;
  derived_local_only: number | null;
}

type Column = keyof MediaColumns;

/**
 * These take the incoming value even when it is null, so an entry with a null `rotation` clears
 * the stored one.
 */
const ALWAYS_REPLACED: Column[] = [
  'type',
  'name',
  'ext',
  'rel_path',
  'thumb_rel_path',
  'bytes',
  'updated_at',
  'rotation',
  'aspect_behavior',
  'broken',
];

/** A walk that found no video block, or could not read the manifest, must not erase what is known. */
const KEPT_WHEN_OMITTED: Column[] = [
  'origin',
  'video_width',
  'video_height',
  'video_fps',
  'video_codec',
  'audio_codec',
  'duration_ms',
  'normalize_state',
  'proxy_rel_path',
  'alpha',
  'derived_from_media_id',
  'derived_recipe',
  'derived_local_only',
];

/**
 * Supplies both the column names and the `@` placeholders, so `toParams` must return a key for
 * each. `id` and `added_at` stand outside the two update lists, so a conflict leaves them as they
 * are.
 */
const INSERTED: Column[] = ['id', 'added_at', ...ALWAYS_REPLACED, ...KEPT_WHEN_OMITTED];

/** Never changes `added_at`, `sha256` or `was_in_cloud`, the facts that the folders cannot give back. */
export const UPSERT_SQL = `
  INSERT INTO media (${INSERTED.join(', ')}) VALUES (${INSERTED.map((column) => `@${column}`).join(', ')})
  ON CONFLICT (id) DO UPDATE SET
    ${ALWAYS_REPLACED.map((column) => `${column} = excluded.${column}`).join(', ')},
    ${KEPT_WHEN_OMITTED.map((column) => `${column} = COALESCE(excluded.${column}, ${column})`).join(', ')}`;

/**
 * An omitted field is bound as null, which `COALESCE` then skips: with 5000 stored in
 * `duration_ms` and no `durationMs` in the entry, 5000 stays. An `alpha` of false becomes 0, not
 * null, and so does replace a stored 1.
 */
export function toParams(entry: MediaIndexEntry): Omit<MediaColumns, 'sha256'> {
  // When there is a reference, its local flag is written as 0 or 1, never null, so a 1 from an
  // earlier reference cannot survive beside a new one.
  const { derivedFrom } = entry;

  return {
    id: entry.id,
    type: entry.type,
    name: entry.name,
    ext: entry.ext,
    rel_path: entry.relPath,
    thumb_rel_path: entry.thumbRelPath,
    bytes: entry.bytes,
    added_at: entry.addedAt,
    updated_at: Date.now(),
    rotation: entry.rotation,
    aspect_behavior: entry.aspectBehavior,
    broken: Number(entry.broken),
    origin: entry.origin ?? null,
    video_width: entry.videoWidth ?? null,
    video_height: entry.videoHeight ?? null,
    video_fps: entry.videoFps ?? null,
    video_codec: entry.videoCodec ?? null,
    audio_codec: entry.audioCodec ?? null,
    duration_ms: entry.durationMs ?? null,
    normalize_state: entry.normalizeState ?? null,
    proxy_rel_path: entry.proxyRelPath ?? null,
    alpha: typeof entry.alpha === 'boolean' ? Number(entry.alpha) : null,
    derived_from_media_id: derivedFrom?.mediaId ?? null,
    derived_recipe: derivedFrom?.recipe ?? null,
    derived_local_only: derivedFrom ? Number(derivedFrom.localOnly === true) : null,
  };
}

/**
 * Half a reference counts as none. `localOnly` is present only when true, and otherwise absent
 * rather than false.
 */
function toDerivedRef(columns: MediaColumns): MediaIndexRow['derivedFrom'] {
  const { derived_from_media_id: mediaId, derived_recipe: recipe } = columns;
  if (!mediaId || !recipe) return null;

  return { mediaId, recipe, ...(columns.derived_local_only === 1 && { localOnly: true }) };
}

/**
 * Unrecognised text does not fail the read: a type other than `video` becomes `photo`, an unknown
 * origin `user`, and an unknown normalize state null.
 */
export function toRow(columns: MediaColumns): MediaIndexRow {
  const display = validDisplaySettings({
    rotation: columns.rotation,
    aspectBehavior: columns.aspect_behavior,
  });

  return {
    id: columns.id,
    sha256: columns.sha256,
    type: columns.type === 'video' ? 'video' : 'photo',
    name: columns.name,
    ext: columns.ext,
    relPath: columns.rel_path,
    thumbRelPath: columns.thumb_rel_path,
    bytes: columns.bytes,
    addedAt: columns.added_at,
    updatedAt: columns.updated_at,
    rotation: display.rotation ?? null,
    aspectBehavior: display.aspectBehavior ?? null,
    broken: columns.broken === 1,
    origin: isMediaOrigin(columns.origin) ? columns.origin : 'user',
    videoWidth: columns.video_width,
    videoHeight: columns.video_height,
    videoFps: columns.video_fps,
    videoCodec: columns.video_codec,
    audioCodec: columns.audio_codec,
    durationMs: columns.duration_ms,
    normalizeState: isNormalizeState(columns.normalize_state) ? columns.normalize_state : null,
    proxyRelPath: columns.proxy_rel_path,
    alpha: columns.alpha === null ? null : columns.alpha === 1,
    derivedFrom: toDerivedRef(columns),
  };
}
