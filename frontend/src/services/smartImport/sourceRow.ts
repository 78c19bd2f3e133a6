import type { ImportedSong, ImportNotice, ImportScanResult, ImportSource } from '@shared/import/importedSong';
import { countOf } from '@shared/utils/countOf';

export const CHOOSE_WHERE = 'Choose the folder where your songs are saved.';

/** One source in the dialog, with what has been learnt of it so far. */
export interface SourceRow {
  source: ImportSource;
  songs: ImportedSong[];
  notices: ImportNotice[];
  /** Whether a folder has been read for it. */
  isRead: boolean;
  isLoading: boolean;
  isWanted: boolean;
}

export function initialRow(source: ImportSource, detected: readonly ImportedSong[]): SourceRow {
  const songs = detected.filter(({ sourceApp }) => sourceApp === source.app);
  return {
    source,
    songs,
    notices: source.notices ?? [],
    isRead: !source.needsFolderPicker,
    isLoading: false,
    isWanted: true,
  };
}

/** A closed picker says nothing of any folder, so the row stays as it was. */
export function resolvedRow(
  row: SourceRow,
  { songs, notices, resolvedPath, cloudSync, cancelled }: ImportScanResult,
): SourceRow {
  if (cancelled) return { ...row, isLoading: false };

  // A retry that finds nothing must not cost the songs that were read before it.
  if (songs.length === 0 && row.songs.length > 0) return { ...row, notices, isLoading: false };

  // A picked folder without songs is forgotten, so that the next try asks again.
  const libraryPath = songs.length > 0 && resolvedPath ? resolvedPath : row.source.libraryPath;
  return {
    source: {
      ...row.source,
      libraryPath,
      cloudSync: row.source.cloudSync && (cloudSync ?? row.source.cloudSync),
    },
    songs,
    notices,
    isRead: true,
    isLoading: false,
    isWanted: true,
  };
}

export function describeRow(row: SourceRow) {
  const { source, songs, notices, isRead, isLoading } = row;
  const isImportable = !isLoading && songs.length > 0;
  const hasFailed = !isLoading && isRead && songs.length === 0;
  const isIncomplete =
    Boolean(source.cloudSync?.notDownloadedCount) || notices.some(({ kind }) => kind === 'library-locked');

  const needsFolder = !isLoading && source.needsFolderPicker && songs.length === 0;
  const needsRetry = !isLoading && (hasFailed || isIncomplete);

  return {
    isImportable,
    isChecked: isImportable && row.isWanted,
    hasFailed,
    action: needsFolder ? ('choose' as const) : needsRetry ? ('retry' as const) : null,
    status: sourceStatusText(row),
  };
}

function sourceStatusText({ source, songs, isRead, isLoading }: SourceRow): string {
  if (isLoading) return 'Looking…';
  if (!isRead) return source.pickerHint ?? CHOOSE_WHERE;

  const { provider, notDownloadedCount: missing = 0 } = source.cloudSync ?? {};
  if (songs.length > 0) {
    const found = `${countOf(songs.length, 'song')} found`;
    return missing > 0 ? `${found}. ${missing} more not downloaded from ${provider}.` : found;
  }

  if (provider) {
    return `${missing > 0 ? countOf(missing, 'song') : 'Your songs'} in ${provider} aren't downloaded to this computer. Download them in ${provider}, then click Try again.`;
  }
  if (source.needsFolderPicker) return 'No songs found in that folder. Try a different one.';
  return source.error || source.notices?.length ? "Couldn't read this library." : 'No songs found.';
}
