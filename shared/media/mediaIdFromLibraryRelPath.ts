import { MEDIA_LIBRARY_DIRNAME, MEDIA_URL_PREFIX } from './libraryLayout';

const ITEM_FOLDER = new RegExp(`^(?:${MEDIA_URL_PREFIX})?${MEDIA_LIBRARY_DIRNAME}/([^/]+)/`);

/** The item named by `media-library/<id>/…`, with or without `media://` in front. */
export function mediaIdFromLibraryRelPath(relPath: string | null | undefined): string | undefined {
  return ITEM_FOLDER.exec(relPath ?? '')?.[1];
}
