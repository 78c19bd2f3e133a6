import { isVideoSlide, type LiveSlide } from '@shared/frames/liveSlide';
import { hiddenTypesOf, useHiddenLayersStore } from '@/stores/live/hiddenLayersStore';
import { liveVideoLoops } from '@/stores/playback/liveVideoLoops';
import { useVideoControlStore } from '@/stores/playback/videoControlStore';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { audioOwnerOf } from '@/stores/screens/outputRecords';

const videos = useVideoControlStore.getState;

/** Whether the congregation would hear a clip and not see it. */
function isHeardUnseen(): boolean {
  const heardOn = audioOwnerOf(useDisplaysStore.getState())?.role ?? 'MAIN';
  return hiddenTypesOf(useHiddenLayersStore.getState(), heardOn).has('media');
}

/**
 * Has the clip of a slide that goes live begin at its start, also when its file is on the screens already. A video that
 * loops just goes on, and so does the live slide's own until the operator asks for it again after its end.
 */
export function startClip(slide: LiveSlide, before: LiveSlide | null, isByHand: boolean): void {
  const { relPath } = slide;
  if (!isVideoSlide(slide) || !relPath) {
    // A clip that is held is still on its screen until the new slide shows, and must not begin to sound meanwhile.
    if (!isHeardUnseen()) videos().setHeld(false);
    return;
  }

  const isOnScreens = isVideoSlide(before) && before?.relPath === relPath;
  if (isOnScreens) {
    const hasEnded = videos().hasClipEnded(relPath);
    const restarts = before?.id === slide.id ? hasEnded && isByHand : hasEnded || !liveVideoLoops(slide);
    if (!restarts) return;
  }

  videos().setHeld(isHeardUnseen());
  if (isOnScreens) videos().restartClip(relPath);
}

/** Lets a clip that was started in the dark begin once its screen shows media again. */
export function releaseHeldClips(): () => void {
  const review = () => {
    if (videos().isHeld && !isHeardUnseen()) videos().setHeld(false);
  };
  const stops = [useHiddenLayersStore.subscribe(review), useDisplaysStore.subscribe(review)];

  return () => {
    for (const stop of stops) stop();
  };
}
