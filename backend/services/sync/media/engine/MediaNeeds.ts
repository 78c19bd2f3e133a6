import type { MediaSurroundings } from './MediaContext';

/**
 * What the working service, songs and designs show. They are read again only after a change, and so is every plan that is
 * made of them: with thousands of files, none may be made anew for each one that moves.
 */
export class MediaNeeds {
  /** Rises with every change after which another file may have to move first. */
  revision = 0;
  private serviceIds: readonly string[] | null = null;
  private libraryIds: readonly string[] | null = null;

  constructor(
    private readonly source: Pick<MediaSurroundings, 'getServiceMediaIds' | 'getLibraryMediaIds'>,
  ) {}

  /** There are other files, here or in the cloud, or somebody has asked for one. */
  noteFilesChanged(): void {
    this.revision += 1;
  }

  noteServiceChanged(): void {
    this.serviceIds = null;
    this.revision += 1;
  }

  noteLibraryChanged(): void {
    this.libraryIds = null;
    this.noteServiceChanged();
  }

  readServiceIds(): readonly string[] {
    this.serviceIds ??= this.source.getServiceMediaIds();
    return this.serviceIds;
  }

  /** Slow after a change, since it reads all songs and designs. */
  readLibraryIds(): readonly string[] {
    this.libraryIds ??= this.source.getLibraryMediaIds();
    return this.libraryIds;
  }
}
