import type { MediaIndex } from './mediaIndex/MediaIndex';

/** What every media service works on. */
export interface MediaLibrary {
  /** The `media-library` folder of the data folder. */
  readonly root: string;
  /** Null when it could not be opened; everything then works from the disk alone. */
  readonly index: MediaIndex | null;
}
