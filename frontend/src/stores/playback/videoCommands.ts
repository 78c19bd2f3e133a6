/*
 * Builds the commands of the transport, which change the store's state and the registered video
 * elements together. Each one looks up the elements at the moment it runs, so copies that came or
 * went since are accounted for. Commands build on each other through the shared object: starting
 * playback releases the hold first, and playing from the start may seek before it plays. Starting
 * or restarting also schedules the check that brings silent copies back in step.
 */
import { clamp } from '@shared/utils/clamp';
import { playVideo } from '@/utils/playback/mediaElements';
import { createStepKeeper } from './copiesInStep';
import { isSameMedia, type RegisteredVideo } from './registeredVideos';
import { mediaKeyOf } from './renditions';
import type { GetTransport, SetTransport, TransportState, VideoCommands } from './videoControlState';

const NEAR_END_SECONDS = 0.5;

/** The operator's, unless the last clip was faded out: then what that one began with. */
export function volumeOfNextClip({
  volume,
  volumeAtStart,
}: Pick<TransportState, 'volume' | 'volumeAtStart'>) {
  // Only 0 falls through to the second value. A clip begun at 0.4 and faded to 0 hands on 0.4,
  // while one turned down to 0.2 hands on 0.2, which then becomes the new starting volume.
  const next = volume || volumeAtStart;
  return { volume: next, volumeAtStart: next };
}

/**
 * The key goes through mediaKeyOf, so the path of a proxy removes the choice that is stored under
 * its master.
 */
export function withoutChoiceFor(
  source: string,
  { [mediaKeyOf(source)]: _ended, ...others }: TransportState['loopChoices'],
): TransportState['loopChoices'] {
  return others;
}

/** Every command acts on all copies of what is showing, which keeps the screens in step. */
export function createVideoCommands(set: SetTransport, get: GetTransport): VideoCommands {
  const elements = (test: (video: RegisteredVideo) => boolean = () => true) =>
    [...get().registeredVideos.values()].filter(test).map(({ element }) => element);

  const keepInStep = createStepKeeper(() => [...get().registeredVideos.values()]);

  const commands: VideoCommands = {
    keepInStep,

    play() {
      commands.setHeld(false);
      for (const element of elements()) void playVideo(element);
      keepInStep();
    },

    pause() {
      for (const element of elements()) element.pause();
    },

    togglePlayPause() {
      const { activeVideo } = get();
      if (activeVideo?.paused) commands.play();
      else if (activeVideo) commands.pause();
    },

    seek(currentTime) {
      // A media element throws when its currentTime is set to NaN or Infinity.
      if (!Number.isFinite(currentTime)) return;

      set({ currentTime });
      for (const element of elements()) element.currentTime = currentTime;
    },

    setVolume(value) {
      const volume = clamp(value, 0, 1);
      // Raising the volume above 0 lifts the mute, while 0 leaves it as it was. The starting
      // volume is not touched, so a fade can still be undone for the next clip.
      set({ volume, muted: get().muted && volume === 0 });
      for (const element of elements(({ isBackground }) => !isBackground)) element.volume = volume;
    },

    // Unmuting is left to the outputs, since only one of them may be heard.
    toggleMute() {
      set({ muted: !get().muted });
      // This reads the state after the change: once unmuted, the list is empty.
      for (const element of get().muted ? elements() : []) element.muted = true;
    },

    setPlaybackRate(value) {
      const playbackRate = clamp(value, 0.25, 2);
      set({ playbackRate });
      for (const element of elements()) element.playbackRate = playbackRate;
    },

    playFromStart() {
      const { activeVideo } = get();
      if (!activeVideo) return;

      const { currentTime, duration } = activeVideo;
      // With a duration of 10, a clip at 9.7 has 0.3 s left and starts over, but one at 5 goes on
      // from there.
      if (currentTime === 0 || duration - currentTime <= NEAR_END_SECONDS) commands.seek(0);
      commands.play();
    },

    toggleLoop() {
      const { activeVideo, activeVideoId, loopChoices } = get();
      if (!activeVideo || activeVideoId === null) return;

      const loop = !activeVideo.loop;
      set({ loopChoices: { ...loopChoices, [mediaKeyOf(activeVideoId)]: loop } });
      for (const element of elements(({ id }) => isSameMedia(id, activeVideoId))) {
        // An element that loops never counts as ended, so this is read first.
        const restarts = loop && element.ended;
        commands.applyLoop(element, loop);
        if (!restarts) continue;

        element.currentTime = 0;
        void playVideo(element);
      }
    },

    forgetLoopChoice: (source) => set({ loopChoices: withoutChoiceFor(source, get().loopChoices) }),

    applyLoop(element, loop) {
      element.loop = loop;
      if (element === get().activeVideo) set({ isLooping: loop });
    },

    restartClip(source) {
      // The volume and loop choice are settled before the state is read again below, so the
      // elements get the new clip's volume.
      set({ ...volumeOfNextClip(get()), loopChoices: withoutChoiceFor(source, get().loopChoices) });
      const { volume, isHeld } = get();

      for (const element of elements((video) => !video.isBackground && isSameMedia(video.id, source))) {
        Object.assign(element, { currentTime: 0, volume });
        if (isHeld) element.pause();
        else void playVideo(element);
      }
      keepInStep();
    },

    setHeld: (isHeld) => set({ isHeld }),

    showControls: () => set({ areControlsVisible: true, lastInteractionTime: Date.now() }),
    hideControls: () => set({ areControlsVisible: false }),
  };

  return commands;
}
