import type { MediaItem } from './mediaItem';

/** What the web engine decodes. AC-3 and DTS, as films have them, are not among it. */
const PLAYABLE_SOUND = /^(mp4a\.\d|mp3|opus|vorbis|flac|pcm|ulaw|alaw)/i;

/** Whether a video has sound that nobody would hear. */
export function hasUnplayableSound({ audioCodec }: Pick<MediaItem, 'audioCodec'>): boolean {
  return Boolean(audioCodec) && !PLAYABLE_SOUND.test(audioCodec ?? '');
}
