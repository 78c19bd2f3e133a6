/*
 * Runs whole output surfaces against the real stores and the real barrier on a fake clock. Frames
 * are staged as a set, each surface draws its own in a hidden layer and signals, and the barrier
 * then flips the outputs. Staging and waiting are separate steps, so that a test can look in
 * between. The helpers read the page anew at each call, because the layers change places. Stores
 * are set back before each test, since they outlive it.
 */
import type { OutputFrame } from '@shared/frames/outputFrame';
import type { OutputRole } from '@shared/frames/outputRole';
import { act, cleanup, fireEvent, render, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { useOutputSyncWarnings } from '@/hooks/outputs/useOutputSyncWarnings';
import { withStagedFrames } from '@/services/live/pipeline/outputFrames';
import { barrierCoordinator } from '@/services/outputs/barrier/BarrierCoordinator';
import * as animationFrames from '@/services/outputs/surface/animationFrames';
import { useHiddenLayersStore } from '@/stores/live/hiddenLayersStore';
import { outputs, startWithOutputs, testFrame } from '@/stores/live/testing/frames';
import { useTransitionsStore } from '@/stores/live/transitionsStore';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { OutputErrorBoundary } from '../window/OutputErrorBoundary';
import { OutputSurface } from './OutputSurface';

const BOX = { x: 0, y: 0, width: 1, height: 1 };

/**
 * The id is made of words and role, so the same words give the same frame again. The fill is the
 * same unless a test names one, so frames that follow each other share a background.
 */
function frameOf(text: string, role: OutputRole = 'MAIN', fill = '#112233'): OutputFrame {
  return testFrame(`${text}-${role}`, role, {
    nodes: [
      { ...BOX, id: `${text}-background`, type: 'shape', fill },
      { ...BOX, id: 'words', type: 'text', text, zIndex: 1 },
    ],
  });
}

/**
 * The outer boundary takes what a frame's own boundary throws on. The screen id is the role, so a
 * test can clear layers on the screen called MAIN.
 */
function openOutput(role: OutputRole, kind: 'output' | 'preview' = 'output') {
  const { container } = render(
    <OutputErrorBoundary role={role}>
      <OutputSurface kind={kind} role={role} screenId={role} width={960} height={540} isAudioOwner={false} />
    </OutputErrorBoundary>,
  );
  // The gate names its front layer in this attribute. When the whole output has failed there is no
  // gate, and text and shown both answer undefined, not an empty string.
  const shownName = () => container.querySelector('.frame-gate')?.getAttribute('data-flip-layer');

  return {
    text: () => container.querySelector('.frame-gate')?.textContent,
    shown: () => container.querySelector(`[data-layer="${shownName()}"]`)?.textContent,
    media: (tag: 'img' | 'video') =>
      container.querySelector<HTMLElement>(`[data-bg-slot] ${tag}:not([hidden])`),
    /** What is not cleared, in both layers of a change. */
    seen: () =>
      [...container.querySelectorAll<HTMLElement>('[data-visibility-fade]')]
        .filter(({ style }) => style.opacity !== '0')
        .map((node) => node.textContent || node.querySelector('img')?.getAttribute('src')),
    backgrounds: () => [...container.querySelectorAll('[data-bg-slot] [data-shape]')],
  };
}

/**
 * Only the outputs that are passed get a frame. After this the frames are drawn but not yet
 * signalled as painted, as no time has passed.
 */
const stage = (...frames: OutputFrame[]) =>
  act(async () =>
    barrierCoordinator.stageFrames(Object.fromEntries(frames.map((frame) => [frame.output, frame]))),
  );
/**
 * The default leaves room for the two animation frames that the paint marker waits for, and for
 * the turn that follows.
 */
const wait = (ms = 100) => act(() => vi.advanceTimersByTimeAsync(ms));

async function present(...frames: OutputFrame[]) {
  await stage(...frames);
  await wait();
}

beforeEach(() => {
  vi.useFakeTimers();
  startWithOutputs();
  // Without a fade the outgoing layer goes at once, so most tests need not wait for it.
  useTransitionsStore.setState({ durationMs: 0 });
  useHiddenLayersStore.setState({ screens: {} });
  useNotificationStore.getState().clearAll();
});

afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

test('a staged frame stays out of sight until it is painted, and an unchanged output does not turn', async () => {
  const [main, stream] = [openOutput('MAIN'), openOutput('STREAM')];
  await present(frameOf('one'), frameOf('one', 'STREAM'));
  await present(frameOf('two'), frameOf('two', 'STREAM'));

  // The livestream gets the slide that it already shows, while the main output gets a new one.
  // Before any time passes, the main output must still show the old slide.
  await stage(frameOf('three'), frameOf('two', 'STREAM'));
  expect(main.shown()).toBe('two');

  await wait();
  expect([main.shown(), stream.shown()]).toEqual(['three', 'two']);
});

test('an output signals again when the same frame is staged again', async () => {
  const main = openOutput('MAIN');
  // This output is registered but has no surface, so nothing signals for it, and the barrier stays
  // closed until the test does so by hand.
  outputs().registerLocalOutput('STREAM');
  await present(frameOf('one'), frameOf('one', 'STREAM'));
  await present(frameOf('one'), frameOf('one', 'STREAM'));

  // The first staging was replaced before it could flip, so its signal is spent. If the main
  // output had not signalled for the second one too, it would still be empty after this.
  act(() => barrierCoordinator.handleReadySignal('STREAM'));
  await wait();
  expect(main.shown()).toBe('one');
});

/** The test's page has no animations. */
function fadeWithoutEnd(): void {
  // The animation can be cancelled but never reports an end, so an outgoing layer stays until
  // something else removes it.
  const fading = { animate: () => ({ cancel() {} }), getAnimations: () => [] };
  Object.assign(HTMLElement.prototype, fading);
  onTestFinished(() => {
    for (const name of Object.keys(fading)) Reflect.deleteProperty(HTMLElement.prototype, name);
  });
  // The setup before each test sets 0, and then there would be no fade to hold open.
  useTransitionsStore.setState({ durationMs: 300 });
}

test('a preview keeps the outgoing words through the fade of a quick second step', async () => {
  fadeWithoutEnd();
  const preview = openOutput('MAIN', 'preview');

  for (const words of ['one', 'two', 'three']) await present(frameOf(words));
  // Both layers are still drawn, in their fixed order. The first words are gone because the third
  // frame took over their layer, which ended that fade early.
  expect(preview.text()).toBe('twothree');
});

test('a background keeps its element while it goes on, and an empty frame clears everything', async () => {
  const main = openOutput('MAIN');
  await present(frameOf('one'));
  const [background] = main.backgrounds();

  await present(frameOf('two'));
  expect(main.backgrounds()).toHaveLength(1);
  // Comparing the element itself shows that it was kept. An equal one made anew would pass the
  // count above but would start its content over.
  expect(main.backgrounds()[0]).toBe(background);

  await present(frameOf('three', 'MAIN', '#445566'));
  expect([main.shown(), main.backgrounds().length, background?.isConnected]).toEqual(['three', 1, false]);

  await present(testFrame('empty', 'MAIN', { nodes: [] }));
  expect([main.shown(), main.backgrounds()]).toEqual(['', []]);
});

test.each([
  ['picture', 'img', { type: 'image', src: 'media-library/aaaaaaaaaaaaaaaa/original.jpg' }],
  ['built-in picture', 'img', { type: 'image', src: 'app://sky.jpg' }],
  ['video', 'video', { type: 'video', videoSrc: 'media-library/bbbbbbbbbbbbbbbb/original.mp4' }],
] as const)('a background %s that fails is loaded again, also with later slides', async (_, tag, media) => {
  useNotificationStore.getState().setPresentationLive(true);
  onTestFinished(() => useNotificationStore.getState().setPresentationLive(false));
  const main = openOutput('MAIN');
  const show = (text: string) =>
    present(testFrame(text, 'MAIN', { nodes: [{ ...BOX, id: 'background', ...media }] }));
  const fail = async () => {
    const element = main.media(tag) ?? expect.unreachable();
    // The property is defined on the element itself and cannot be defined again with another
    // object. A second failure on the same element would throw here, so each round needs the
    // element of a new attempt.
    Object.defineProperty(element, 'error', { value: { code: 3 } });
    await act(async () => fireEvent.error(element));
  };
  const toasts = () => useNotificationStore.getState().toasts.length;

  await show('one');
  await fail();
  await wait(1);
  // The first failure is made good within a millisecond and without a word to the operator.
  expect([main.media(tag) !== null, toasts()]).toEqual([true, 0]);

  // Three more failures follow, each with a longer wait. After the fourth in all, the element is
  // gone and a single toast tells of it.
  for (const ms of [1000, 4000, 60_000]) {
    await fail();
    await wait(ms);
  }
  expect([main.media(tag), toasts()]).toEqual([null, 1]);

  // The source is the same under a new frame, so giving up holds only until the next slide.
  await show('two');
  expect(main.media(tag)).not.toBeNull();
});

test('a frame of typed layers draws its text, unless text is cleared on that screen', async () => {
  const main = openOutput('MAIN');
  const runs = [{ content: 'First\n\nSecond', lineBackground: { isEnabled: true } }];
  await present(testFrame('layers', 'MAIN', { layers: [{ type: 'SHAPE' }, { type: 'TEXT', runs }] }));
  // The line breaks do not appear in the text that is read back, so the words meet without a
  // space.
  expect(main.shown()).toBe('FirstSecond');

  act(() => useHiddenLayersStore.getState().hideType('MAIN', 'text'));
  expect(main.shown()).toBe('');
});

test('layers that return with a new frame do not bring the old one back while it fades out', async () => {
  fadeWithoutEnd();
  const main = openOutput('MAIN');
  const show = (name: string) => {
    const photo = { ...BOX, id: 'background', type: 'image', src: `app://${name}.jpg` } as const;
    const words = { ...BOX, id: 'words', type: 'text', text: name, zIndex: 1 } as const;
    return stage(testFrame(name, 'MAIN', { nodes: [photo, words] }));
  };
  await show('old');
  await wait(3000);
  act(() => useHiddenLayersStore.getState().hideAll('MAIN'));

  await show('new');
  // The layers return while the new frame is only staged. Shown at once, they would bring the old
  // picture back before the change.
  withStagedFrames(() => useHiddenLayersStore.getState().showAll('MAIN'));
  await wait(3000);
  // The old layer is still in the page, as its fade does not end, so it must be left out by its
  // opacity. A picture has no text and is listed by its source.
  expect(main.seen()).toEqual(['app://new.jpg', 'new']);
});

test('a frame that cannot be drawn blanks only its own output, which returns with the next slide', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const [main, stream] = [openOutput('MAIN'), openOutput('STREAM')];
  // Parsing gives a value without a type, so a run that is null gets past the compiler and fails
  // only when it is drawn.
  const unreadable = JSON.parse('[{ "type": "TEXT", "runs": [null] }]');

  await present(frameOf('one'), testFrame('spoilt', 'STREAM', { layers: unreadable }));
  // Undefined means that the livestream's gate is gone, not just its frame. The main output has
  // turned all the same, so the failed one did not hold the barrier.
  expect([main.shown(), stream.shown()]).toEqual(['one', undefined]);
  expect(useNotificationStore.getState().banner?.message).toBe('Livestream stopped showing slides');

  await present(frameOf('two'), frameOf('two', 'STREAM'));
  expect([main.shown(), stream.shown()]).toEqual(['two', 'two']);
  expect(useNotificationStore.getState().banner).toBeNull();
});

test('a stalled output holds no later slide up, and is called back when it has painted', async () => {
  const messages = () => {
    const { toasts, toastQueue } = useNotificationStore.getState();
    // A message may be on screen or still queued, and either will do here.
    return [...toasts, ...toastQueue].map(({ message }) => message);
  };
  renderHook(useOutputSyncWarnings);
  const [main, stream] = [openOutput('MAIN'), openOutput('STREAM')];
  await present(frameOf('one'), frameOf('one', 'STREAM'));

  const stalled = vi
    .spyOn(animationFrames, 'afterAnimationFrames')
    .mockImplementation((element, _, callback) => {
      // The main output is called back, the livestream is not. It stays mounted and registered but
      // never reports a painting.
      if (element.closest('[data-output-type="MAIN"]')) setTimeout(callback);
      return () => {};
    });
  await present(frameOf('two'), frameOf('two', 'STREAM'));
  // The main output has painted the second slide but waits for the livestream. Only after the 5000
  // ms below does the third slide pass without it.
  expect(main.shown()).toBe('one');
  await wait(5000);
  await present(frameOf('three'), frameOf('three', 'STREAM'));
  expect(main.shown()).toBe('three');
  expect(messages()).toContain('Livestream is not responding');

  // With real animation frames the livestream paints the next slide and reports itself, which
  // brings it back among the outputs that are waited for.
  stalled.mockRestore();
  await present(frameOf('four'), frameOf('four', 'STREAM'));
  expect([main.shown(), stream.shown()]).toEqual(['four', 'four']);
  expect(messages()).toContain('Livestream is back');
});
