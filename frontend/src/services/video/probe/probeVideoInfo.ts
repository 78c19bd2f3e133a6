import { MEDIA_URL_PREFIX } from '@shared/media/libraryLayout';
import type { VideoInfo } from '@shared/media/manifest';
import { normalizeMediaPath } from '@/utils/playback/mediaPaths';

/** Measures a library video without decoding it. Rejects when the file cannot be read as one. */
export async function probeVideoInfo(url: string): Promise<VideoInfo> {
  if (!url.startsWith(MEDIA_URL_PREFIX)) throw new Error('probeVideoInfo expects a media:// URL');

  const { readVideoInfo, withVideoTrack } = await import('./inspectVideo');
  return withVideoTrack(normalizeMediaPath(decodeURIComponent(url)), readVideoInfo);
}

export async function countSourceVideoFrames(relPath: string): Promise<number> {
  const { countVideoFrames, withVideoTrack } = await import('./inspectVideo');

  return withVideoTrack(relPath, countVideoFrames);
}
