import { MEDIA_URL_PREFIX } from '@shared/media/libraryLayout';
import { toLoadableUrl } from '@shared/shell/loadableUrl';

const URL_SCHEME = /^(?:(?:https?|file|media|app|thumbnail):\/\/|blob:|data:)/i;

/** Whether a source is an address already, rather than a path in the library. */
function isMediaUrl(source: string): boolean {
  return URL_SCHEME.test(source);
}

/** The one key for every way of writing a library path. Other addresses are their own key. */
export function normalizeMediaPath(path: string): string {
  const relPath = path.startsWith(MEDIA_URL_PREFIX) ? path.slice(MEDIA_URL_PREFIX.length) : path;
  return relPath.replace(/^\/+/, '');
}

/** The scheme address of a source. Pass it through `toLoadableUrl` where it meets an element. */
export function mediaUrlOf(source: string): string {
  return isMediaUrl(source) ? source : MEDIA_URL_PREFIX + normalizeMediaPath(source);
}

/** A stored path or address, as an element or `fetch` can load it. Never store the result. */
export function loadableMediaUrl(source: string): string {
  return toLoadableUrl(mediaUrlOf(source));
}

export function pathForLog(path: string): string {
  return path.slice(-40);
}

export function schemeOf(source: string): string {
  return /^([a-z][a-z\d+.-]+):/i.exec(source)?.[1]?.toLowerCase() ?? 'relative';
}
