import { normalizeMediaPath } from './mediaPaths';

export type SurfaceKind = 'output' | 'preview';
export type Rendition = 'full' | 'proxy';

/** Where a video is drawn. */
export interface VideoSurface {
  kind: SurfaceKind;
  outputType?: string;
  rendition?: Rendition;
}

const MULTIVIEW_PREFIX = 'MULTIVIEW:';
const KEY_SEPARATOR = '::';

export function surfaceIdOf({ kind, outputType = 'MAIN' }: VideoSurface): string {
  return `${kind}:${outputType}`;
}

/** Names one surface. An element can be in one place only, so each surface plays a copy of its own. */
export function multiviewGroupId(kind: SurfaceKind, outputType: string, screenId?: string | null): string {
  return `${MULTIVIEW_PREFIX}${kind}:${outputType}${screenId ? `:${encodeURIComponent(screenId)}` : ''}`;
}

export function isMultiviewGroup(groupId: string | null | undefined): groupId is `MULTIVIEW:${string}` {
  return groupId?.startsWith(MULTIVIEW_PREFIX) ?? false;
}

/** Identifies a video element, both in the cache and in the video control store. */
export function mediaCacheKey(path: string, groupId?: string | null): string {
  const key = normalizeMediaPath(path);
  return isMultiviewGroup(groupId) ? key + KEY_SEPARATOR + groupId : key;
}

/** The path of the file in a cache key. */
export function mediaPathOfKey(cacheKey: string): string {
  return cacheKey.split(KEY_SEPARATOR + MULTIVIEW_PREFIX)[0] ?? cacheKey;
}

/** The surface that a cache key names; no fields for a plain path. */
export function surfaceOfKey(cacheKey: string): { kind?: string; outputType?: string; screenId?: string } {
  const [kind, outputType, screenId] = cacheKey.split(KEY_SEPARATOR + MULTIVIEW_PREFIX)[1]?.split(':') ?? [];
  return { kind, outputType, screenId: screenId && decodeURIComponent(screenId) };
}
