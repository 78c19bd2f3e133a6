export const PHOTO_EXTENSIONS: readonly string[] = [
  'jpg',
  'jpeg',
  'jfif',
  'jpe',
  'png',
  'webp',
  'gif',
  'heic',
  'heif',
  'bmp',
  'tif',
  'tiff',
  'psd',
  'avif',
];

export const VIDEO_EXTENSIONS: readonly string[] = ['mp4', 'mov', 'm4v', 'webm', 'mkv'];

export const MEDIA_EXTENSIONS: readonly string[] = [...PHOTO_EXTENSIONS, ...VIDEO_EXTENSIONS];

/** Refused like any unknown type; listed so that the refusal can say what to do about it. */
export const KNOWN_UNPLAYABLE_VIDEO_EXTENSIONS: readonly string[] = ['avi', 'wmv', 'mpg', 'vob', 'flv'];

/** Never part of `MEDIA_EXTENSIONS`: the plain import would take a package for a playable file. */
export const PACKAGE_EXTENSIONS: readonly string[] = ['ovv', 'ovi'];

/** The first extension listed for a type is its canonical one. */
const MIME_BY_MEDIA_EXT = new Map([
  ['jpg', 'image/jpeg'],
  ['jpeg', 'image/jpeg'],
  ['jfif', 'image/jpeg'],
  ['jpe', 'image/jpeg'],
  ['png', 'image/png'],
  ['webp', 'image/webp'],
  ['gif', 'image/gif'],
  ['heic', 'image/heic'],
  ['heif', 'image/heif'],
  ['bmp', 'image/bmp'],
  ['tif', 'image/tiff'],
  ['tiff', 'image/tiff'],
  ['psd', 'image/vnd.adobe.photoshop'],
  ['avif', 'image/avif'],
  ['mp4', 'video/mp4'],
  ['m4v', 'video/mp4'],
  ['mov', 'video/quicktime'],
  ['webm', 'video/webm'],
  ['mkv', 'video/x-matroska'],
]);

/** The lower-case extension of a file name or path, without its dot; empty when it has none. */
export function extOf(name: string): string {
  return /\.([^./\\]*)$/.exec(name)?.[1]?.toLowerCase() ?? '';
}

export function mimeForMediaExt(ext: string): string {
  return MIME_BY_MEDIA_EXT.get(ext.replace(/^\./, '').toLowerCase()) ?? 'application/octet-stream';
}

export function extForMediaMime(mime: string | null | undefined): string | undefined {
  const essence = mime?.split(';')[0]?.trim().toLowerCase();

  return [...MIME_BY_MEDIA_EXT].find(([, known]) => known === essence)?.[0];
}

export function isPackagePath(name: string): boolean {
  return PACKAGE_EXTENSIONS.includes(extOf(name));
}
