import { MEDIA_URL_PREFIX } from '@shared/media/libraryLayout';
import { toLoadableUrl } from '@shared/shell/loadableUrl';
import { createRendererLogger } from '@/utils/logger';
import type { ResourceErrorCode } from './resourceError';

const CODE_BY_MEDIA_ERROR: Record<number, ResourceErrorCode> = {
  2: 'NETWORK_TIMEOUT',
  3: 'CORRUPTED',
  4: 'UNSUPPORTED',
};
const CODE_BY_STATUS: Record<number, ResourceErrorCode> = { 403: 'PERMISSION_DENIED', 404: 'NOT_FOUND' };

const logger = createRendererLogger('Video:ErrorUtils');

/** The player gives a whole video up when the device that plays its sound goes away. */
export function isSpeakerFailure(error: Pick<MediaError, 'message'> | null): boolean {
  return error?.message?.includes('AUDIO_RENDERER_ERROR') ?? false;
}

/** A video element calls a missing file unsupported, so the library is asked for one byte to tell them apart. */
export async function classifyVideoError(
  error: Pick<MediaError, 'code' | 'message'> | null,
  url: string,
): Promise<ResourceErrorCode> {
  if (isSpeakerFailure(error)) return 'SPEAKER_LOST';

  const code = CODE_BY_MEDIA_ERROR[error?.code ?? 0] ?? 'UNKNOWN';
  if (code !== 'UNSUPPORTED' || !url.startsWith(MEDIA_URL_PREFIX)) return code;

  try {
    const response = await fetch(toLoadableUrl(url), { headers: { Range: 'bytes=0-0' } });
    await response.body?.cancel();
    return CODE_BY_STATUS[response.status] ?? code;
  } catch (failure) {
    logger.debug('Video error probe failed; keeping the element mapping', failure);
    return code;
  }
}
