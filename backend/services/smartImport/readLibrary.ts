/*
 * Runs the reader registered for one app and turns its rejection into a failure value, beside the
 * notices gathered until then.
 */
import type { ImportedSong, ImportNotice, ImportSourceApp } from '@shared/import/importedSong';
import { NoticeList } from './NoticeList';
import { READERS } from './readers';

export interface LibraryReading {
  songs: ImportedSong[];
  notices: ImportNotice[];
  /** The library is there, and could not be read. */
  failure?: unknown;
}

export type ReadLibrary = (app: ImportSourceApp, folder: string) => Promise<LibraryReading>;

export const readLibrary: ReadLibrary = async (app, folder) => {
  const list = new NoticeList(app);
  try {
    // Awaiting here brings a rejection into the catch, and has the notices read only after the
    // reader is done.
    return { songs: await READERS[app](folder, list), notices: list.notices };
  } catch (failure) {
    return { songs: [], notices: list.notices, failure };
  }
};
