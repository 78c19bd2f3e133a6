/*
 * Runs the group loop on a fake clock, with a group G of three slides and a loose slide a behind
 * it. Each test starts the loop, moves the clock or the operator, and reads which slide is live or
 * what the loop store says. The guard runs throughout, so the loop's own slide changes must not be
 * taken for the operator's.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { isHeldByOperator } from '@/services/autopilot/isHeldByOperator';
import { useVideoControlStore } from '@/stores/playback/videoControlStore';
import { navigation, openService, recordPresentations, timeline } from '@/stores/timeline/testing/service';
import { useGroupLoopStore } from '@/stores/timeline/view/groupLoopStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { fakeVideo } from '@/utils/playback/testing/fakeVideo';
import { endGroupLoop, guardGroupLoop, pauseGroupLoop, resumeGroupLoop, startGroupLoop } from './groupLoop';

// Puts the slide live before the call returns, as nothing in the body is awaited. The tests can
// therefore read the live slide right after a tick. The third part of a child key is the slide's
// id.
vi.mock('@/services/live/navigationPresenter', () => ({
  async presentProjectionKey(key: string) {
    const slide = timeline().slides.get(key.split(':')[2] ?? '');
    if (slide) useUnifiedStore.getState().live.setCurrent(slide);
  },
}));

const liveId = () => useUnifiedStore.getState().live.current?.id;

function liveAfter(ms: number) {
  vi.advanceTimersByTime(ms);
  return liveId();
}

beforeEach(() => {
  vi.useFakeTimers();
  openService('G[x,y,z] a');
  // Vitest runs a function returned from beforeEach as cleanup, so the guard's subscription ends
  // with each test.
  return guardGroupLoop();
});

afterEach(() => {
  endGroupLoop();
  vi.useRealTimers();
});

it('gives each slide its own time, never under two seconds, skips what is marked, and wraps', () => {
  const childOverrides = { y: { skip: true }, z: { durationMs: 3_000 } };
  // The group's 500 ms is raised to the minimum of 2,000 for x, while z has 3,000 of its own.
  timeline().updateGroupLoopSettings('G', { durationMs: 500, childOverrides });
  startGroupLoop('G');

  // The steps end at 1,900, 2,000, 4,900 and 5,000 ms: x gives way at 2,000, y is passed over, and
  // z gives way to x 3,000 ms later.
  expect([1_900, 100, 2_900, 100].map(liveAfter)).toEqual(['x', 'z', 'z', 'x']);
});

it('is left alone by AutoPilot when the operator has just started it', () => {
  startGroupLoop('G');
  expect(isHeldByOperator()).toBe(true);
  // The default time of 5,000 ms brings up y. Starting the loop marked x as picked by the
  // operator, but the loop moves on to y by itself.
  expect([5_000, 1].map(liveAfter)).toEqual(['y', 'y']);
  expect(isHeldByOperator()).toBe(false);
});

it('keeps the remaining time over a pause, and goes on when the slide that is up is removed', () => {
  startGroupLoop('G');
  liveAfter(4_000);
  // The last tick before the pause stored 1,000 ms as the time left, which is why y comes 900 +
  // 100 ms after resuming.
  pauseGroupLoop();
  expect(liveAfter(60_000)).toBe('x');

  resumeGroupLoop();
  expect([900, 100].map(liveAfter)).toEqual(['x', 'y']);

  timeline().removeSlide('y');
  // With y gone its index is unknown, so advance counts on from the place before it: index 1 - 1 =
  // 0 is x, and the next one is now z.
  expect(liveAfter(5_000)).toBe('z');
});

it('goes on when a repeating video has begun anew, and not when it is rewound', () => {
  timeline().updateSlide('x', { mediaType: 'video' });
  const activeVideo = fakeVideo({ duration: 20, paused: false });
  useVideoControlStore.setState({ activeVideo });
  onTestFinished(() => useVideoControlStore.setState({ activeVideo: null }));
  // Moves the video and then lets exactly one tick of 100 ms look at it.
  const liveAt = (seconds: number) => {
    activeVideo.currentTime = seconds;
    return liveAfter(100);
  };

  startGroupLoop('G');
  // At normal speed, 15 to 2 is a rewind, since the video could only have reached 15.1 of its 20
  // seconds. From 19.8 it could have reached 19.9, past the 19.75 that counts as near the end, so
  // the fall to 0.1 is a new round.
  expect([15, 2, 19.8, 0.1].map(liveAt)).toEqual(['x', 'x', 'x', 'y']);
});

it('pauses as soon as the operator moves, before their slide is live, and ends with its group', () => {
  // A presentation that never settles keeps a from going live, so the pause can come only from the
  // moved navigation key.
  recordPresentations({ presentSlide: () => new Promise(() => {}) });
  startGroupLoop('G');
  void navigation().goToKey('slide:a');

  expect(useGroupLoopStore.getState().playbackState).toBe('paused');
  expect(liveAfter(5_000)).toBe('x');

  timeline().removeSlide('G');
  expect(useGroupLoopStore.getState().activeGroupId).toBeNull();
});

it('plays on while the next item is cued, and pauses when that is shown', () => {
  recordPresentations({ presentSlide: () => new Promise(() => {}) });
  startGroupLoop('G');
  navigation().cueItem('a');
  expect(liveAfter(5_000)).toBe('y');

  // The live slide cannot change here either. Once the cue is lifted, the guard looks at the
  // current key even if that key has not moved.
  void navigation().navigate('next');
  expect(useGroupLoopStore.getState().playbackState).toBe('paused');
});
