/*
 * Checks the ways a background keeps playing without a visible break. A sampler fed with made-up
 * frame counts drives the real store between full and proxy, loop positions are sorted into
 * phases, and a faked looping video is played to its end to see what becomes of its copy. The
 * first test runs on fake time; the others use real timers.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { announceSlideBoundary } from '@/stores/live/slideBoundary';
import { renditionOf } from '@/stores/screens/renditionSlice';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { fakeVideo } from '@/utils/playback/testing/fakeVideo';
import { hideLoopSeam, planLoopSeam } from './loopSeam';
import { PlaybackQualitySampler, SAMPLE_INTERVAL_MS } from './playbackQuality';

afterEach(() => vi.useRealTimers());

test('a choppy output drops to the proxy at once, and rises only after the cool-down, at a slide change', () => {
  vi.useFakeTimers();
  const quality = () => useUnifiedStore.getState().renderQuality;
  const sampler = new PlaybackQualitySampler((rendition) =>
    quality().requestRendition('output:MAIN', rendition),
  );
  const counts = { droppedVideoFrames: 0, totalVideoFrames: 0 };
  // Each call returns a new object, because the sampler keeps the last one to compare with; a
  // shared object would never show a difference.
  const video = { getVideoPlaybackQuality: () => ({ ...counts }) };

  function play(droppedInHundred: number, samples = 1) {
    for (let sample = 0; sample < samples; sample++) {
      counts.droppedVideoFrames += droppedInHundred;
      counts.totalVideoFrames += 100;
      vi.advanceTimersByTime(SAMPLE_INTERVAL_MS);
      sampler.sample([video], Date.now());
    }
    return renditionOf(quality(), 'output:MAIN');
  }

  // The first sample only sets the baseline. 12 of 100 is just choppy, but the 5 in between resets
  // the count, so only the last two choppy samples in a row bring the proxy.
  expect([play(0), play(12), play(5), play(12), play(12)]).toEqual(['full', 'full', 'full', 'full', 'proxy']);

  // 150 samples make 225 seconds of smooth play, still too few for the boundary that follows to
  // raise the quality.
  play(0, 150);
  announceSlideBoundary();
  expect(play(0, 100)).toBe('proxy');

  announceSlideBoundary();
  expect(play(0)).toBe('full');
});

test.each([
  [10, 8.4, 'idle'],
  [10, 8.5, 'staging'],
  [10, 9, 'fade'],
  [2, 1.5, 'idle'],
  [Number.NaN, 0, 'idle'],
])('with a fade of a second, a loop of %d s at %d s is %s', (duration, currentTime, phase) => {
  expect(planLoopSeam({ loop: true, duration, currentTime }, 1).phase).toBe(phase);
});

test.each([
  ['is faded in once it is drawn', 2, ['fadeIn']],
  ['that has only begun to draw is let go', 1, ['release']],
])('at the end of a loop a copy %s', async (_, frames, expected) => {
  const requestVideoFrameCallback = vi.fn();
  const element = document.createElement('div');
  element.append(fakeVideo({ requestVideoFrameCallback }));
  const done: string[] = [];
  const copy = {
    element,
    isStaged: () => true,
    fadeIn: async () => done.push('fadeIn') > 0,
    release: () => void done.push('release'),
  };
  const front = fakeVideo({ loop: true, duration: 10, currentTime: 8.6, paused: false });
  const stop = hideLoopSeam({ stageCopy: () => copy }, front, 1000);
  const playTo = (currentTime: number) =>
    Object.assign(front, { currentTime }).dispatchEvent(new Event('timeupdate'));

  playTo(8.6);
  await vi.waitFor(() => expect(requestVideoFrameCallback).toHaveBeenCalled());
  // Each callback registers the next one, so `lastCall` is a new frame request every round.
  for (let frame = 0; frame < frames; frame++) requestVideoFrameCallback.mock.lastCall?.[0]();
  playTo(9);
  stop();

  expect(done).toEqual(expected);
});
