/*
 * Opens the song and slide libraries on one database path and registers a handler for each. They
 * are built apart, so if one fails the other's channels still work, but later steps get both or
 * nothing.
 */
import { libraryDatabasePath } from '@backend/db/libraryDb/libraryDatabase';
import { SlideLibrary } from '@backend/services/library/SlideLibrary';
import { SongLibrary } from '@backend/services/library/SongLibrary';
import { SlideLibraryHandler, SongLibraryHandler } from '../handlers/LibraryHandlers';
import type { IPCRegistry } from '../IPCRegistry';
import type { IpcDependencies } from './dependencies';
import { registerGuarded } from './guards';

export interface Libraries {
  songs: SongLibrary;
  slides: SlideLibrary;
}

/** The two libraries for later steps, or null when either could not be opened. */
export function registerLibraryHandlers(
  registry: IPCRegistry,
  { paths, onQuit }: IpcDependencies,
): Libraries | null {
  const dbPath = libraryDatabasePath(paths.userData);
  const songs = registerGuarded(
    registry,
    'SongLibraryHandler',
    () => new SongLibraryHandler(new SongLibrary(dbPath)),
  )?.library;
  const slides = registerGuarded(
    registry,
    'SlideLibraryHandler',
    () => new SlideLibraryHandler(new SlideLibrary(dbPath)),
  )?.library;

  // Added even when a library is missing, so that the one that did open is closed at the quit.
  onQuit('song and slide libraries', () => {
    songs?.close();
    slides?.close();
  });
  return songs && slides ? { songs, slides } : null;
}
