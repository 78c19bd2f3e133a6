import type { SectionRun } from './sectionRuns';

export const IMPORT_SOURCE_APPS = [
  'propresenter7',
  'propresenter6',
  'easyworship7',
  'easyworship6',
  'openlp',
  'pptx',
  'songselect',
] as const;

export type ImportSourceApp = (typeof IMPORT_SOURCE_APPS)[number];

/** A song goes to the Songs library; a Scripture reading and anything else become slide decks. */
export type ImportClassification = 'song' | 'verse' | 'other';

/** One item read from another program's library. */
export interface ImportedSong {
  title: string;
  /** The lines of each slide, in show order. */
  slides: string[][];
  sourceApp: ImportSourceApp;
  artist?: string;
  ccli?: string;
  copyright?: string;
  /** The runs cover the slides exactly. */
  sections?: SectionRun[];
  /** Absent means a song. */
  classification?: ImportClassification;
  /** Lyrics that have no slide breaks of their own; the page splits them as the lyric editor would. */
  taggedLyricText?: string;
}

export function isSongItem({ classification = 'song' }: ImportedSong): boolean {
  return classification === 'song';
}

/** Something that could not be imported. It names a program and a count, never a file or a lyric. */
export interface ImportNotice {
  kind:
    | 'skipped-files'
    | 'too-large'
    | 'unsupported-format'
    | 'library-locked'
    | 'library-unreadable'
    | 'no-text-slides'
    | 'whole-service'
    | 'non-songselect-files';
  app: ImportSourceApp;
  format?: string;
  count?: number;
}

export interface CloudStatus {
  provider: string;
  notDownloadedCount: number;
}

export interface DetectedApp {
  app: ImportSourceApp;
  label: string;
}

/** One row of the import dialog's list of sources. */
export interface ImportSource extends DetectedApp {
  /** Empty while the row needs a folder. */
  libraryPath: string;
  songCount: number;
  notices?: ImportNotice[];
  cloudSync?: CloudStatus;
  error?: string;
  needsFolderPicker?: true;
  pickerHint?: string;
}

export interface AutoDetectResult {
  sources: ImportSource[];
  songs: ImportedSong[];
}

export interface ImportScanResult {
  songs: ImportedSong[];
  notices: ImportNotice[];
  /** The folder that was read, so that a retry needs no picker. */
  resolvedPath?: string;
  /** Of that folder as it is now, so that a retry sees what has been downloaded since. */
  cloudSync?: CloudStatus;
  /** The operator closed the folder picker. */
  cancelled?: true;
}
