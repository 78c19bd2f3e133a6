/*
 * Turns library folders into songs, notices and dialog rows, with the reading itself done by a
 * function that the caller passes in. Every read goes through `readSafely`, which turns a
 * rejection into a value, so one broken library does not cost the others their songs. Libraries
 * are read one after another, and the results keep the order of the input.
 */
import { createLogger } from '@backend/utils/logger';
import {
  type AutoDetectResult,
  type DetectedApp,
  IMPORT_SOURCE_APPS,
  type ImportScanResult,
  type ImportSource,
  type ImportSourceApp,
} from '@shared/import/importedSong';
import { errorFields, errorMessage } from '@shared/utils/errorName';
import { describeCloudStatus } from './discovery/cloudStorage';
import type { DiscoveredLibrary } from './discovery/discoverLibraries';
import type { LibraryReading, ReadLibrary } from './readLibrary';

const logger = createLogger('SmartImportHandler');

/** Reads a folder as one program's library. */
export async function parseLibrary(
  app: ImportSourceApp,
  folder: string,
  read: ReadLibrary,
): Promise<ImportScanResult> {
  const { songs, notices, failure } = await readSafely(app, folder, read);
  if (!failure) return { songs, notices };

  logger.warn('Smart Import: library failed to parse', { app, ...errorFields(failure) });
  return { songs: [], notices: [...notices, { kind: 'library-unreadable', app }] };
}

/** A library may be more than its reader can hold. */
function readSafely(app: ImportSourceApp, folder: string, read: ReadLibrary): Promise<LibraryReading> {
  // The failure travels beside empty lists, so callers take apart the same shape whether the read
  // worked or not.
  return read(app, folder).catch((failure: unknown) => ({ songs: [], notices: [], failure }));
}

/** Reads a folder in every format. EasyWorship's two versions are one format, and would give each song twice. */
export async function parseAnyFormatSongs(folder: string, read: ReadLibrary): Promise<ImportScanResult> {
  const results: ImportScanResult[] = [];
  for (const app of IMPORT_SOURCE_APPS) {
    // Without a folder the reader is never called and both lists come back empty.
    if (folder && app !== 'easyworship6') results.push(await parseLibrary(app, folder, read));
  }
  return { songs: results.flatMap(({ songs }) => songs), notices: results.flatMap(({ notices }) => notices) };
}

/** The dialog's rows, and the items of every library that was found for certain. */
export async function readDiscovered(
  libraries: DiscoveredLibrary[],
  read: ReadLibrary,
): Promise<AutoDetectResult> {
  const results: AutoDetectResult[] = [];
  for (const library of libraries) results.push(await readOne(library, read));
  return { sources: results.flatMap(({ sources }) => sources), songs: results.flatMap(({ songs }) => songs) };
}

/**
 * Ends in a row that asks for a folder, a row with an error, a row with a count, or no row. A
 * library that needs confirming is not read here, even when its path is known.
 */
async function readOne(
  { spec, libraryPath, appInstalled }: DiscoveredLibrary,
  read: ReadLibrary,
): Promise<AutoDetectResult> {
  const row: ImportSource = { app: spec.app, label: spec.label, libraryPath: '', songCount: 0 };

  if (!libraryPath || spec.confirmBeforeUse) {
    const isOffered = appInstalled || spec.alwaysOffer;
    return {
      sources: isOffered ? [{ ...row, needsFolderPicker: true, pickerHint: spec.picker.message }] : [],
      songs: [],
    };
  }

  const { songs, notices, failure } = await readSafely(spec.app, libraryPath, read);
  if (failure) return { sources: [{ ...row, libraryPath, error: errorMessage(failure) }], songs: [] };

  const cloudSync = await describeCloudStatus(libraryPath, spec.libraryFilePattern);
  // No songs alone does not hide the row. A notice or a cloud status may explain the gap, so
  // either one keeps the row, with a count of 0.
  const isSimplyEmpty = songs.length === 0 && notices.length === 0 && !cloudSync;
  return {
    sources: isSimplyEmpty ? [] : [{ ...row, libraryPath, songCount: songs.length, notices, cloudSync }],
    songs,
  };
}

/**
 * Reads nothing, so an app can be listed here although `readOne` gives it no row because its
 * library is empty.
 */
export function detectedAppsFrom(libraries: DiscoveredLibrary[]): DetectedApp[] {
  return libraries
    .filter(({ spec, libraryPath, appInstalled }) => !spec.confirmBeforeUse && (libraryPath || appInstalled))
    .map(({ spec: { app, label } }) => ({ app, label }));
}
