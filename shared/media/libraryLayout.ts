/** The folder of the data folder that holds one folder for each item. */
export const MEDIA_LIBRARY_DIRNAME = 'media-library';

export const MEDIA_URL_PREFIX = 'media://';

export const MEDIA_MANIFEST_FILENAME = 'item.json';

/** Renaming this is how the whole library is told to make new thumbnails. */
export const CURRENT_THUMB_FILENAME = 'thumb4.webp';

/** How a thumbnail's bytes travel between the page and the main process. */
export const WEBP_DATA_URL_PREFIX = 'data:image/webp;base64,';

export const CURRENT_PROXY_FILENAME = 'proxy720.mp4';

/** The path of one of an item's files as it is stored and sent: from the data folder, with forward slashes. */
export function libraryRelPath(mediaId: string, fileName: string): string {
  return `${MEDIA_LIBRARY_DIRNAME}/${mediaId}/${fileName}`;
}
