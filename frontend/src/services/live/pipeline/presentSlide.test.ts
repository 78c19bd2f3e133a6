/*
 * Exercises the whole way of a slide to the screens: designs, frames, barrier, clip start, notices
 * and refusals. The tests present slides directly, through AutoPilot's entry points or by
 * navigation, and then read the frames and the live slide back from the store. Stores are shared
 * between the tests, so the outputs, the Bible state and the notices are reset before each.
 * Failures and delays are simulated at the preset resolver, from which a slide without a ready
 * merge gets its design.
 */
import type { LiveSlide } from '@shared/frames/liveSlide';
import { presetOf, textNode } from '@shared/presets/testing/presetOf';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { barrierCoordinator } from '@/services/outputs/barrier/BarrierCoordinator';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useBibleStore } from '@/stores/bible/bibleStore';
import { useHiddenLayersStore } from '@/stores/live/hiddenLayersStore';
import type { Operator } from '@/stores/live/operator';
import { outputs, startWithOutputs } from '@/stores/live/testing/frames';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { useVideoControlStore } from '@/stores/playback/videoControlStore';
import { loadSlidePreset } from '@/stores/presets/loadSlidePreset';
import { PresetResolver } from '@/stores/presets/presetResolver';
import { mergeSlideForTimeline } from '@/stores/presets/slideMerge';
import { stubPresetLibrary } from '@/stores/presets/testing/stubPresetLibrary';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { fakeVideo } from '@/utils/playback/testing/fakeVideo';
import { createVerseSlide } from '@/utils/timeline/createVerseSlide';
import { autoPresent, presentTimelineSlide } from '../autoPresent';
import { liveSlideId, openService, textSlideFields } from '../testing/service';
import { releaseHeldClips } from './clipStart';
import { presentSlide } from './presentSlide';

const VERSE = { text: 'Jesus wept.', reference: 'John 11:35', presetId: '', fumsToken: 'token' };

const CLIP = {
  id: '1',
  type: 'video',
  name: 'Testimony',
  ext: 'mp4',
  relPath: 'media-library/1/original.mp4',
  audioCodec: 'mp4a.40.2',
  addedAt: 0,
} as const;

const slide = (id: string): LiveSlide => ({ id, kind: 'slide', presetId: 'gone', ...textSlideFields(id) });
/**
 * Hidden nodes and nodes without text drop out. The result is undefined when MAIN has no frame or
 * no nodes field, and an empty list when its nodes hold no words, so the two cases can be told
 * apart.
 */
const wordsOnMain = () =>
  outputs().frames.MAIN?.nodes?.flatMap((node) => (node.visible !== false && node.text) || []);
const isPresenting = () => useUnifiedStore.getState().live.isPresenting;

const recordNavigation = vi.fn(async () => {});

beforeEach(() => {
  startWithOutputs();
  vi.stubGlobal('aiAPI', { recordNavigation });
  useBibleStore.setState(useBibleStore.getInitialState());
  useNotificationStore.getState().clearAll();
});

test('a verse becomes three frames, with its usage token on the main one alone', async () => {
  expect(await presentSlide(createVerseSlide(VERSE))).toEqual({ status: 'presented' });
  expect(recordNavigation.mock.calls).toEqual([['John', 11, 35]]);

  const { MAIN, STREAM, CONFIDENCE } = outputs().frames;
  expect(wordsOnMain()).toContain('Jesus wept.');
  expect([MAIN?.fumsToken, STREAM?.fumsToken]).toEqual(['token', undefined]);
  expect(STREAM).toMatchObject({
    canvasBackground: 'transparent',
    present: { transition: { kind: 'fade' } },
  });
  // CONFIDENCE is built without nodes and with a fade of 0, which gives no transition at all.
  expect([CONFIDENCE?.nodes, CONFIDENCE?.present.transition]).toEqual([undefined, null]);
});

// The rows without a loop setting show the defaults: a clip the library does not hold loops, while
// the library's clip, which has an audio codec, plays once. The rows with a setting show that it
// overrides the default in both directions.
test.each([
  ['clip.MOV', undefined, { type: 'video', videoSrc: 'clip.MOV', autoLoop: true }],
  ['clip.mp4', false, { type: 'video', autoLoop: false }],
  [CLIP.relPath, undefined, { type: 'video', autoLoop: false }],
  [CLIP.relPath, true, { type: 'video', autoLoop: true }],
  ['photo.jpg', undefined, { type: 'image', src: 'photo.jpg' }],
])(
  'the media slide %s, set to loop: %s, fills the main screen and the stream',
  async (relPath, loopVideo, node) => {
    useUnifiedStore.getState().media.addMedia(CLIP);
    await presentSlide({ kind: 'media', presetId: 'media-passthrough', relPath, loopVideo });

    expect(outputs().frames).toMatchObject({ MAIN: { nodes: [node] }, STREAM: { nodes: [node] } });
  },
);

test('a clip starts again when it is asked for after its end or by another slide, unless it loops', async () => {
  useUnifiedStore.getState().media.addMedia(CLIP);
  const video = fakeVideo();
  const { registerVideo, unregisterVideo } = useVideoControlStore.getState();
  registerVideo(video, CLIP.relPath);
  onTestFinished(() => unregisterVideo(video));

  const clip = { kind: 'media', presetId: '', relPath: CLIP.relPath } as const;
  // Puts the video at 5 seconds before it presents the slide, so a result of 5 means that the clip
  // was left to play on and 0 that it was started again.
  const placeAfter = async (slide: LiveSlide, operator: Operator | null, ended = false) => {
    Object.assign(video, { currentTime: 5, ended });
    await presentSlide(slide, undefined, { operator });
    return video.currentTime;
  };
  const byHand = { userId: null };

  // The first present makes slide a the live one, so the next calls ask for a slide that is
  // already on.
  await presentSlide({ ...clip, id: 'a' });
  expect(await placeAfter({ ...clip, id: 'a' }, byHand)).toBe(5);
  // The clip has ended, but no operator asked, so it is left where it is.
  expect(await placeAfter({ ...clip, id: 'a' }, null, true)).toBe(5);
  expect(await placeAfter({ ...clip, id: 'a' }, byHand, true)).toBe(0);
  // Another slide with the same file restarts the clip, though it has not ended.
  expect(await placeAfter({ ...clip, id: 'b' }, byHand)).toBe(0);
  // A third slide id would restart the clip as b did, but a looping one carries on from where it
  // is.
  expect(await placeAfter({ ...clip, id: 'c', loopVideo: true }, byHand)).toBe(5);
});

test('a clip that is started in the dark waits until its screen shows media again', async () => {
  onTestFinished(releaseHeldClips());
  const clip = { kind: 'media', presetId: '', relPath: 'clip.mp4' } as const;
  const isHeld = () => useVideoControlStore.getState().isHeld;
  const { hideAll, showAll } = useHiddenLayersStore.getState();

  hideAll('MAIN');
  await presentSlide(clip);
  expect(isHeld()).toBe(true);
  // A text slide in between does not release the hold; only showing the layers again does.
  await presentSlide(slide('next'));
  expect(isHeld()).toBe(true);
  showAll('MAIN');
  expect(isHeld()).toBe(false);

  // Hiding the layers once the clip has been released must not hold it a second time.
  hideAll('MAIN');
  expect(isHeld()).toBe(false);
  showAll('MAIN');
});

// With MAIN registered, the barrier waits for that output's ready signal, which leaves time to
// look at the state between dispatch and flip.
test('a present lasts until the barrier flips, and only the newest of overlapping ones is staged', async () => {
  startWithOutputs('MAIN');
  // Both calls start in the same turn. The second names another slide and overtakes the first
  // while that one still waits for its designs.
  const outcomes = await Promise.all([presentSlide(slide('first')), presentSlide(slide('second'))]);

  expect(outcomes.map(({ status }) => status)).toEqual(['superseded', 'presented']);
  expect(isPresenting()).toBe(true);

  barrierCoordinator.handleReadySignal('MAIN');
  expect([wordsOnMain(), liveSlideId(), isPresenting()]).toEqual([['second'], 'second', false]);
});

// A media slide needs no preset, so this failure comes after the design step, when the presenting
// flag is already set. The last assertions show that the flag is taken back and that no frame of
// the spoilt slide got out.
test('a slide that cannot be dispatched is reported, and the slide before it stays live', async () => {
  await presentSlide(slide('before'));
  const outcome = await presentSlide({
    id: 'spoilt',
    kind: 'media',
    presetId: '',
    relPath: 'data:image/png;base64,',
  });

  expect(outcome.status).toBe('failed');
  expect([wordsOnMain(), liveSlideId(), isPresenting()]).toEqual([['before'], 'before', false]);
  expect(useNotificationStore.getState().toasts).toMatchObject([{ kind: 'error', critical: true }]);
});

test('a slide looks the same whether the service has its merge ready or not', async () => {
  // The stream has a layout of its own with another role, so a merge that mixed up the two outputs
  // would show in the comparison.
  const layouts = {
    body: { mainNodes: [textNode('slide-body'), textNode('slide-quote')] },
    'body-livestream': { mainNodes: [textNode('slide-title')] },
  };
  await stubPresetLibrary(presetOf([], { id: 'design', layouts, canvasBackground: '#102030' }));
  const fresh = { ...slide('words'), presetId: 'design' };
  // The timestamp is set to 0 because it differs from one present to the next even when the
  // picture is the same.
  const shown = () => [outputs().frames.MAIN, outputs().frames.STREAM].map((frame) => ({ ...frame, ts: 0 }));

  await presentSlide(fresh);
  const mergedNow = shown();
  const { preset } = await loadSlidePreset(fresh);
  // This time the slide brings its merge along, which takes the eager path instead of resolving
  // the preset again.
  await presentSlide({ ...fresh, mergedData: mergeSlideForTimeline(preset, fresh) });
  expect(shown()).toEqual(mergedNow);
  expect(wordsOnMain()).toEqual(['words']);
});

test('a design that fails clears the screens instead of leaving stale words', async () => {
  await presentSlide(slide('before'));
  // The rejection is caught while the designs are resolved, and empty ones take their place. The
  // slide is therefore still presented, with a node list that is empty rather than absent.
  vi.spyOn(PresetResolver, 'resolve').mockRejectedValue(new Error('unreadable'));

  await presentSlide(slide('after'));
  expect(wordsOnMain()).toEqual([]);
});

test('a design that never comes from disk holds up neither the next slide nor the operator', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // A promise that never settles stands for a read that hangs, which only the time limit or a
  // newer request can end.
  vi.spyOn(PresetResolver, 'resolve').mockImplementation(() => new Promise(() => {}));
  openService('stuck other', { slides: { other: { kind: 'media', relPath: 'photo.jpg' } } });
  const { navigation } = useUnifiedStore.getState();

  // Not awaited, since it cannot finish before the clock is moved on.
  void navigation.goToKey('slide:stuck');
  // 100 ms is far below the limit of 10 seconds, so the stuck request is still waiting when the
  // other slide overtakes it.
  await vi.advanceTimersByTimeAsync(100);
  await navigation.goToKey('slide:other');
  expect(liveSlideId()).toBe('other');

  void navigation.goToKey('slide:stuck');
  // Now nothing overtakes the request and the limit runs out. This is reported as a failure and
  // does not clear the screens, because the limit lies outside the code that replaces a failed
  // design with an empty one.
  await vi.advanceTimersByTimeAsync(10_000);
  expect([liveSlideId(), isPresenting()]).toEqual(['other', false]);
  expect(useNotificationStore.getState().toasts).toMatchObject([{ message: "Couldn't show that slide" }]);
});

test('a refresh of the live slide waits for a verse that is on its way', async () => {
  openService('a');
  await useUnifiedStore.getState().navigation.goToKey('slide:a');
  const design = Promise.withResolvers<never>();
  // Only the first call gets the pending promise, and that is the verse's; later calls reach the
  // real resolver.
  vi.spyOn(PresetResolver, 'resolve').mockReturnValueOnce(design.promise);

  const verse = presentSlide(createVerseSlide(VERSE));
  // Editing the live slide asks for a refresh. If that went ahead at once, it would name another
  // slide and the verse would come back as superseded.
  useUnifiedStore.getState().timeline.updateSlide('a', { payload: textSlideFields('edited').payload });
  // Lets a full turn of the event loop pass, so the refresh has had its chance to overtake the
  // verse before the design settles.
  await new Promise((resolve) => setTimeout(resolve));
  design.reject(new Error('unreadable'));

  expect(await verse).toEqual({ status: 'presented' });
});

test('a verse whose translation is missing is refused, and announced once for a run of tries', async () => {
  useBibleStore.setState({ localStatus: 'ready' });
  const announced = vi.fn();
  window.addEventListener('kesrin:translation-unavailable', announced);

  const wordless = { ...VERSE, text: '', version: 'NOPE' };
  // A present that comes by itself is refused without an announcement, and must not use up the one
  // that the next try is due.
  await presentSlide(createVerseSlide(wordless), undefined, { isByItself: true });
  expect(announced).not.toHaveBeenCalled();
  await autoPresent(wordless, { confidence: 1, source: 'autopilot' });
  // This try falls within the quiet time after AutoPilot's, so it is refused as well but not
  // announced again.
  const outcome = await presentSlide(createVerseSlide(wordless));

  expect([outcome.status, useAutopilotControlStore.getState().status]).toEqual(['refused', 'error']);
  expect([liveSlideId(), outputs().frames.MAIN]).toEqual([undefined, null]);
  expect(announced).toHaveBeenCalledOnce();

  // Its words alone are enough, wherever the file is that they are from.
  const { status } = await presentSlide(createVerseSlide({ ...VERSE, version: 'NOPE' }));
  expect(status).toBe('presented');
  useBibleStore.setState({ localStatus: 'idle' });
  // The slide is marked as having had its text left out, and with the local Bible no longer ready
  // the refusal is the one about missing words, not the one about the translation.
  const waiting = { ...createVerseSlide({ ...VERSE, text: '' }), textOmitted: true };
  expect(await presentSlide(waiting)).toMatchObject({
    status: 'refused',
    reason: expect.stringMatching('words'),
  });
});

test('a followed slide is presented from the confidence threshold on, even inside a collapsed song', async () => {
  openService('G[a,b]', { groups: { G: { kind: 'SONG', title: 'Hymn' } } });

  // 0.59 lies just below the threshold and 0.6 exactly on it, so the pair shows that the threshold
  // itself is enough.
  await presentTimelineSlide('child:G:b', { confidence: 0.59, source: 'autopilot' });
  expect(liveSlideId()).toBeUndefined();

  await presentTimelineSlide('child:G:b', { confidence: 0.6, source: 'autopilot' });
  const { live, navigation } = useUnifiedStore.getState();
  expect(navigation.currentKey).toBe('child:G:b');
  // The slide index counts from one: b is the second of two slides.
  expect(live.current).toMatchObject({
    kind: 'songLyrics',
    title: 'Hymn',
    slideIndex: 2,
    metadata: { totalSlides: 2 },
  });
});
