import { orThrow } from '@shared/bridge/contract';
import type { FpsChoice, VideoInfo } from '@shared/media/manifest';
import type { MediaItem } from '@shared/media/mediaItem';
import {
  asksFpsChoice,
  checkVideoCompliance,
  shouldSkipNormalize,
} from '@shared/media/video/videoCompliance';
import { mediaNormalizeQueue } from '@/services/video/normalizeQueue';
import { probeVideoInfo } from '@/services/video/probe/probeVideoInfo';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { askFpsChoice } from '@/stores/video/fpsChoiceRequestStore';
import { createRendererLogger } from '@/utils/logger';
import { mediaUrlOf } from '@/utils/playback/mediaPaths';

const log = createRendererLogger('MediaImport');

async function saveInfo(id: string, info: VideoInfo): Promise<void> {
  const item = await orThrow(window.mediaAPI.setVideoInfo(id, info));
  useUnifiedStore.getState().media.updateMedia(id, item);
}

async function record(id: string, info: VideoInfo): Promise<void> {
  await saveInfo(id, info);

  const { fpsChoice } = useUnifiedStore.getState().settings.media;
  if (!asksFpsChoice(info)) await settle(id, info, null);
  else if (fpsChoice) await settle(id, info, fpsChoice);
  else void settleWhenAnswered(id, info);
}

/** The import goes on meanwhile, and only this video is not converted before its answer. */
async function settleWhenAnswered(id: string, info: VideoInfo): Promise<void> {
  const choice = await askFpsChoice(id);
  await mediaNormalizeQueue.holdDuring(() => settle(id, info, choice)).catch(() => warnUnrecorded(id));
}

async function settle(id: string, info: VideoInfo, fpsChoice: FpsChoice | null): Promise<void> {
  if (fpsChoice) await orThrow(window.mediaAPI.setNormalizeFpsChoice(id, fpsChoice));

  if (shouldSkipNormalize(info, checkVideoCompliance(info, fpsChoice)))
    await orThrow(window.mediaAPI.setNormalizeState(id, 'compliant'));
}

const warnUnrecorded = (id: string) => log.warn('Could not record the video probe result', { id });

async function measure(
  { id, relPath }: MediaItem,
  note: (id: string, info: VideoInfo) => Promise<void>,
): Promise<void> {
  await probeVideoInfo(mediaUrlOf(relPath)).then(
    (info) => note(id, info).catch(() => warnUnrecorded(id)),
    () => log.warn('Video probe failed; leaving the item pending', { id }),
  );
}

/** Measures a new video, and settles it at once when it needs no work. The queue does the rest. Never rejects. */
export function recordVideoProbe(item: MediaItem): Promise<void> {
  return measure(item, record);
}

/** The same for a video whose church has answered all questions about it at another computer. */
export function recordArrivedVideo(item: MediaItem): Promise<void> {
  return measure(item, async (id, info) => {
    await saveInfo(id, info);
    await settle(id, info, null);
  });
}
