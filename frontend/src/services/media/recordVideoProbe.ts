import { orThrow } from '@shared/bridge/contract';
import type { FpsChoice, VideoInfo } from '@shared/media/manifest';
import type { MediaItem } from '@shared/media/mediaItem';
import {
  asksFpsChoice,
  checkVideoCompliance,
  shouldSkipNormalize,
} from '@shared/media/video/videoCompliance';
import { probeVideoInfo } from '@/services/video/probe/probeVideoInfo';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { askFpsChoice } from '@/stores/video/fpsChoiceRequestStore';
import { createRendererLogger } from '@/utils/logger';
import { mediaUrlOf } from '@/utils/playback/mediaPaths';

const log = createRendererLogger('MediaImport');

async function settleFpsChoice(id: string): Promise<FpsChoice> {
  const choice = useUnifiedStore.getState().settings.media.fpsChoice ?? (await askFpsChoice());

  await orThrow(window.mediaAPI.setNormalizeFpsChoice(id, choice));
  return choice;
}

async function record(id: string, info: VideoInfo): Promise<void> {
  const item = await orThrow(window.mediaAPI.setVideoInfo(id, info));
  useUnifiedStore.getState().media.updateMedia(id, item);

  const fpsChoice = asksFpsChoice(info) ? await settleFpsChoice(id) : null;

  if (shouldSkipNormalize(info, checkVideoCompliance(info, fpsChoice)))
    await orThrow(window.mediaAPI.setNormalizeState(id, 'compliant'));
}

/** Measures a new video, and settles it at once when it needs no work. The queue does the rest. Never rejects. */
export async function recordVideoProbe({ id, relPath }: MediaItem): Promise<void> {
  await probeVideoInfo(mediaUrlOf(relPath)).then(
    (info) => record(id, info).catch(() => log.warn('Could not record the video probe result', { id })),
    () => log.warn('Video probe failed; leaving the item pending', { id }),
  );
}
