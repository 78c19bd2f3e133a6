import { useVideoControlStore } from '@/stores/playback/videoControlStore';
import { createRendererLogger } from '@/utils/logger';
import { applySavedAudioOutput, resetAudioOutput } from './audioOutput';

const logger = createRendererLogger('Video:Attachment');

/** The chosen speaker failed in the middle of a video. It may still be listed, and fail again. */
let hasSpeakerFailed = false;

/** Sends a video's sound to the chosen speaker, or to the computer's own while that one is gone. */
export async function routeSound(video: HTMLVideoElement): Promise<void> {
  const routing = hasSpeakerFailed ? null : await applySavedAudioOutput(video);
  if (routing?.success) return;

  if (routing) logger.change('audio-route-failure', routing.reason, 'warn', 'Audio output routing failed');
  await resetAudioOutput(video);
}

export function leaveFailedSpeaker(): void {
  hasSpeakerFailed = true;
}

/** Has the next videos try the chosen speaker again. */
export function trustSpeaker(): void {
  hasSpeakerFailed = false;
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
