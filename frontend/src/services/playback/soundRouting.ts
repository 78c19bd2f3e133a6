import { listSpeakers, resolveSavedInput } from '@/services/audio/audioDevices';
import { notify } from '@/stores/notifications/notify';
import { useVideoControlStore } from '@/stores/playback/videoControlStore';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { audioOwnerOf } from '@/stores/screens/outputRecords';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { AUDIO_OUTPUT_STORAGE_KEY, applySavedAudioOutput, resetAudioOutput } from './audioOutput';

const logger = createRendererLogger('Video:Attachment');

/** The chosen speaker failed in the middle of a video. It may still be listed, and fail again. */
let hasSpeakerFailed = false;
let hasToldUnplugged = false;

/** Sends a video's sound to the chosen speaker, or to the computer's own while that one is gone. */
export async function routeSound(video: HTMLVideoElement): Promise<void> {
  const routing = hasSpeakerFailed ? null : await applySavedAudioOutput(video);
  if (routing?.success) return;

  if (routing) logger.change('audio-route-failure', routing.reason, 'warn', 'Audio output routing failed');
  await resetAudioOutput(video);
  await tellIfUnplugged();
}

/** Once, until devices come or go. Whoever prepares a service without a screen expects no other speaker. */
async function tellIfUnplugged(): Promise<void> {
  if (hasToldUnplugged || !audioOwnerOf(useDisplaysStore.getState())) return;

  const savedId = localStorage.getItem(AUDIO_OUTPUT_STORAGE_KEY);
  const saved = resolveSavedInput(savedId, await listSpeakers());
  if (hasToldUnplugged || saved?.kind !== 'saved-missing') return;

  hasToldUnplugged = true;
  const { openSettings } = useUnifiedStore.getState().modals;
  notify.warning("Video sound is on the computer's default speaker", {
    id: 'video-speaker-default-fallback',
    description: "Your saved speaker isn't plugged in.",
    duration: 12_000,
    critical: true,
    action: { label: 'Open audio settings', onClick: () => openSettings('audio') },
  });
}

export function leaveFailedSpeaker(): void {
  hasSpeakerFailed = true;
}

/** Has the next videos try the chosen speaker again. */
export function trustSpeaker(): void {
  hasSpeakerFailed = false;
  hasToldUnplugged = false;
}

/** Looks for the chosen speaker again whenever devices come and go. */
export function followSpeakers(): () => void {
  const { mediaDevices } = navigator;

  const routeAgain = () => {
    trustSpeaker();
    for (const { element } of useVideoControlStore.getState().registeredVideos.values())
      if (!element.muted) void routeSound(element);
  };

  mediaDevices.addEventListener('devicechange', routeAgain);
  return () => mediaDevices.removeEventListener('devicechange', routeAgain);
}
