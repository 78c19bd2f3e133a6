import { readdir, readFile, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { toPosixRelPath } from '@backend/utils/files/pathSecurity';
import { createLogger } from '@backend/utils/logger';
import { MEDIA_URL_PREFIX } from '@shared/media/libraryLayout';
import { mediaIdFromLibraryRelPath } from '@shared/media/mediaIdFromLibraryRelPath';
import { presetMediaValues } from '@shared/store/presetMediaRefs';
import { errorFields } from '@shared/utils/errorName';
import { findMissingRelPaths, type PresenceSources } from '../access/mediaFilePresence';

interface PresetRefs {
  /** The file's time and size when it was read. */
  stamp: string;
  media: string[];
  posters: string[];
}

const log = createLogger('PresetMediaUsage');

/** The last scan of each presets folder, by preset id. An unchanged preset then costs one status call. */
const lastScans = new Map<string, Map<string, PresetRefs>>();

/** Designs come from Windows and macOS alike. */
function normalizeRelPath(relPath: string): string {
  return toPosixRelPath(relPath).replace(/^\.\//, '');
}

/** The data-folder path that a media field names, if it names one. */
function referenceIn(value: string): string[] {
  if (value.startsWith(MEDIA_URL_PREFIX)) return [normalizeRelPath(value.slice(MEDIA_URL_PREFIX.length))];

  const relPath = normalizeRelPath(value);
  return mediaIdFromLibraryRelPath(relPath) ? [relPath] : [];
}

async function readPresetFileRefs(path: string, cached: PresetRefs | undefined): Promise<PresetRefs> {
  const { mtimeMs, size } = await stat(path);
  const stamp = `${mtimeMs}:${size}`;
  if (cached?.stamp === stamp) return cached;

  const text = await readFile(path, 'utf8');
  let fields: ReturnType<typeof presetMediaValues> = [];
  try {
    fields = presetMediaValues(JSON.parse(text));
  } catch {
    // The preset library tells the operator about a damaged design.
  }

  const references = (posters: boolean) => [
    ...new Set(fields.flatMap(({ value, isPoster }) => (isPoster === posters ? referenceIn(value) : []))),
  ];
  return { stamp, media: references(false), posters: references(true) };
}

/** Never fails: a scan must not block a delete. */
async function readPresetMediaRefs(presetsDir: string): Promise<Map<string, PresetRefs>> {
  const fileNames = await readdir(presetsDir).catch((error: unknown) => {
    log.warn('Presets directory unreadable', errorFields(error));
    return [];
  });

  const scan = new Map<string, PresetRefs>();
  for (const fileName of fileNames.filter((name) => name.endsWith('.json'))) {
    const presetId = basename(fileName, '.json');
    const cached = lastScans.get(presetsDir)?.get(presetId);
    const refs = await readPresetFileRefs(join(presetsDir, fileName), cached).catch(() => null);

    if (refs) scan.set(presetId, refs);
  }

  lastScans.set(presetsDir, scan);
  return scan;
}

/** Any file of an item stands for the item: a design may still name a master that was since re-encoded. */
function usageKeyOf(relPath: string): string {
  return mediaIdFromLibraryRelPath(relPath) ?? relPath;
}

/** The ids of the presets that use each path, keyed by the path exactly as it was given. */
export async function findPresetsUsingMedia(
  presetsDir: string,
  relPaths: readonly unknown[],
): Promise<Record<string, string[]>> {
  const requested = relPaths
    .filter((relPath) => typeof relPath === 'string')
    .filter((relPath) => relPath !== '');
  if (requested.length === 0) return {};

  const presets = [...(await readPresetMediaRefs(presetsDir))].map(([presetId, { media, posters }]) => ({
    presetId,
    used: new Set([...media, ...posters].map(usageKeyOf)),
  }));

  return Object.fromEntries(
    requested.map((relPath) => {
      const key = usageKeyOf(normalizeRelPath(relPath));
      return [relPath, presets.filter(({ used }) => used.has(key)).map(({ presetId }) => presetId)];
    }),
  );
}

/** What an output would show nothing for: by preset id, and among `extraRelPaths`. A lost poster is not that. */
export async function findMissingMedia(
  presetsDir: string,
  userDataPath: string,
  extraRelPaths: readonly string[] = [],
  sources?: PresenceSources,
): Promise<{ missing: Record<string, string[]>; missingFiles: string[] }> {
  const presets = [...(await readPresetMediaRefs(presetsDir))];
  const extras = new Set(extraRelPaths.filter((relPath) => relPath !== '').map(normalizeRelPath));
  const everyPath = new Set([...presets.flatMap(([, { media }]) => media), ...extras]);

  const missingPaths = await findMissingRelPaths(everyPath, userDataPath, sources);
  const missingAmong = (relPaths: Iterable<string>) =>
    [...relPaths].filter((relPath) => missingPaths.has(relPath));

  const missing = presets.flatMap(([presetId, { media }]) => {
    const lost = missingAmong(media);
    return lost.length > 0 ? [[presetId, lost] as const] : [];
  });

  return { missing: Object.fromEntries(missing), missingFiles: missingAmong(extras) };
}
