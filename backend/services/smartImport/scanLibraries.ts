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
import { NoticeList } from './NoticeList';

const logger = createLogger('SmartImportHandler');

/** The dialog is rarely opened, so the readers and their XML and code-page libraries load only then. */
async function loadParsers() {
  return (await import('./readers')).READERS;
}

/** Reads a folder as one program's library. */
export async function parseLibrary(app: ImportSourceApp, folder: string): Promise<ImportScanResult> {
  const readers = await loadParsers();
  const list = new NoticeList(app);

  const songs = await readers[app](folder, list).catch((error: unknown) => {
    logger.warn('Smart Import: library failed to parse', { app, ...errorFields(error) });
    list.note('library-unreadable');
    return [];
  });
  return { songs, notices: list.notices };
}

/** Reads a folder in every format. EasyWorship's two versions are one format, and would give each song twice. */
export async function parseAnyFormatSongs(folder: string): Promise<ImportScanResult> {
  const results: ImportScanResult[] = [];
  for (const app of IMPORT_SOURCE_APPS) {
    if (folder && app !== 'easyworship6') results.push(await parseLibrary(app, folder));
  }
  return { songs: results.flatMap(({ songs }) => songs), notices: results.flatMap(({ notices }) => notices) };
}

/** The dialog's rows, and the items of every library that was found for certain. */
export async function readDiscovered(libraries: DiscoveredLibrary[]): Promise<AutoDetectResult> {
  const results: AutoDetectResult[] = [];
  for (const library of libraries) results.push(await readOne(library));
  return { sources: results.flatMap(({ sources }) => sources), songs: results.flatMap(({ songs }) => songs) };
}

async function readOne({ spec, libraryPath, appInstalled }: DiscoveredLibrary): Promise<AutoDetectResult> {
  const row: ImportSource = { app: spec.app, label: spec.label, libraryPath: '', songCount: 0 };

  if (!libraryPath || spec.confirmBeforeUse) {
    const isOffered = appInstalled || spec.alwaysOffer;
    return {
      sources: isOffered ? [{ ...row, needsFolderPicker: true, pickerHint: spec.picker.message }] : [],
      songs: [],
    };
  }

  try {
    const list = new NoticeList(spec.app);
    const songs = await (await loadParsers())[spec.app](libraryPath, list);
    const cloudSync = await describeCloudStatus(libraryPath, spec.libraryFilePattern);
    const { notices } = list;

    const isSimplyEmpty = songs.length === 0 && notices.length === 0 && !cloudSync;
    return {
      sources: isSimplyEmpty ? [] : [{ ...row, libraryPath, songCount: songs.length, notices, cloudSync }],
      songs,
    };
  } catch (error) {
    return { sources: [{ ...row, libraryPath, error: errorMessage(error) }], songs: [] };
  }
}

export function detectedAppsFrom(libraries: DiscoveredLibrary[]): DetectedApp[] {
  return libraries
    .filter(({ spec, libraryPath, appInstalled }) => !spec.confirmBeforeUse && (libraryPath || appInstalled))
    .map(({ spec: { app, label } }) => ({ app, label }));
}
