import { extOf, mimeForMediaExt } from '@shared/media/extensions';

/** Both ends are included. */
export interface ByteRange {
  start: number;
  end: number;
}

/** Never immutable: a thumbnail is rewritten in place under an unchanged address. */
const MEDIA_CACHE_CONTROL = 'private, max-age=3600';

/** Types that the import refuses, but that an older library may hold. */
const LEGACY_MIME_TYPES = new Map([
  ['avi', 'video/x-msvideo'],
  ['svg', 'image/svg+xml'],
]);

export function getMimeType(filePath: string): string {
  const ext = extOf(filePath);

  return LEGACY_MIME_TYPES.get(ext) ?? mimeForMediaExt(ext);
}

/** The first range of the header, cut at the end of the file. Without one, the whole file is sent. */
export function parseRangeHeader(header: string | null, fileSize: number): ByteRange | null {
  if (!header?.startsWith('bytes=')) return null;

  const [from = '', to = ''] = header.slice('bytes='.length).split('-');
  const start = Number.parseInt(from, 10);
  const end = Math.min(to === '' ? fileSize : Number.parseInt(to, 10), fileSize - 1);

  return start <= end ? { start, end } : null;
}

/** The program's own pages may read the bytes. A foreign web page gets no such permission. */
export function mediaCorsAllowOrigin(origin: string | null, devServerOrigin?: string): string | null {
  const protocol = URL.parse(origin ?? '')?.protocol;
  if (protocol !== 'http:' && protocol !== 'https:') return '*';

  return origin === devServerOrigin ? origin : null;
}

export function buildMediaHeaders(
  contentType: string,
  fileSize: number,
  range: ByteRange | null,
  allowOrigin: string | null,
): Record<string, string> {
  return {
    'Content-Type': contentType,
    'Content-Length': String(range ? range.end - range.start + 1 : fileSize),
    ...(range && { 'Content-Range': `bytes ${range.start}-${range.end}/${fileSize}` }),
    'Accept-Ranges': 'bytes',
    'Cache-Control': MEDIA_CACHE_CONTROL,
    ...(allowOrigin && {
      'Access-Control-Allow-Origin': allowOrigin,
      'Access-Control-Allow-Methods': 'GET, HEAD, OPTIONS',
      'Access-Control-Allow-Headers': 'Range, Content-Type',
      'Access-Control-Expose-Headers': 'Content-Range, Content-Length, Accept-Ranges',
    }),
    ...(allowOrigin && allowOrigin !== '*' && { Vary: 'Origin' }),
  };
}
