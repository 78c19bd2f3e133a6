/*
 * Checks the picture sweep, clip recording and baked backgrounds together, with the real modules
 * running against a stubbed appAPI. openLibrary fills the preset store and returns the bridge
 * mocks, whose recorded calls show what was captured and in which order. Timers are faked because
 * the sweep pauses between pictures, so a test has to advance the clock for it to finish. The sets
 * and flags inside the tested modules outlive a single test, since the hooks restore just the
 * timers and globals.
 */
import type { PresetDocument } from '@shared/presets/document';
import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { usePresetStore } from '@/stores/presets/presetStore';
import { requestBakedBackground, useBakedBackgrounds } from './bakedBackgrounds';
import { demandPresetPicture, retakePresetPictures, runPresetPictureSweep } from './pictureSweep';
import { enforceClipDiskCap, isClipWorthTrying } from './presetClips';
import { captureAndPersistThumbnail } from './presetPictures';

const TAKEN_AT = Date.UTC(2027, 0, 1);
/**
 * Counts as fresh: the edit at 1 is older than the picture, and a picture dated TAKEN_AT passes
 * the staleness rules, which one dated 2 does not.
 */
const FRESH = { modifiedAt: 1, thumbnailUpdatedAt: TAKEN_AT };
const VIDEO = {
  id: 'video',
  type: 'video',
  videoSrc: 'sea.mp4',
  x: 0,
  y: 0,
  width: 1,
  height: 1,
  zIndex: 0,
} as const;

/**
 * An id that starts with "video" gets a video node, which is what makes a preset need a clip.
 */
const presetOf = (id: string): PresetDocument => ({
  id,
  name: id,
  nodes: id.startsWith('video') ? [VIDEO] : [],
});

function openLibrary(entries: Record<string, Partial<CatalogEntry>>) {
  const ids = Object.keys(entries);
  // Without isInitialized the sweep returns before it looks at the catalogue.
  usePresetStore.setState({
    isInitialized: true,
    refresh: vi.fn(),
    catalog: ids.map((id) => ({ id, name: id, type: 'song', ...entries[id] })),
    presetCache: new Map(ids.map((id) => [id, presetOf(id)])),
  });

  const bridge = {
    captureThumbnail: vi.fn(async (..._args: unknown[]) => ({
      success: true,
      url: 'u',
      thumbnailUpdatedAt: TAKEN_AT + 9,
    })),
    captureClip: vi.fn(async (_presetId: string): Promise<object> => ({ success: true })),
    // This preset already has its clip on disk, so the clip pass is expected to leave it out.
    listClipFiles: async () => [{ presetId: 'video-with-clip', bytes: 1, mtimeMs: 1 }],
    cancelClip: vi.fn(),
  };
  const load = async (id: string) => ({ success: true, preset: presetOf(id) });
  vi.stubGlobal('appAPI', { preset: bridge, presets: { load } });
  return bridge;
}

beforeEach(() => void vi.useFakeTimers());

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('the sweep takes the pictures on show first, and calls only real edits a change of content', async () => {
  const { captureThumbnail } = openLibrary({
    fresh: FRESH,
    oldRules: { modifiedAt: 1, thumbnailUpdatedAt: 2 },
    edited: { ...FRESH, modifiedAt: TAKEN_AT + 1 },
    fromStore: { modifiedAt: 3, thumbnailUpdatedAt: 2, storeId: 's' },
    forced: FRESH,
    onShow: { thumbnailUpdatedAt: null },
  });

  // The sweep picks its first candidate at once, before 'forced' is added. The second request
  // finds it already running, and 'forced' is picked up when the next candidate is looked for.
  const withdraw = demandPresetPicture('onShow');
  retakePresetPictures(['forced']);
  await vi.runAllTimersAsync();
  withdraw();

  // 'fresh' and 'fromStore' are left alone. 'onShow' has no earlier picture to compare with and
  // 'oldRules' was modified at 1, before its picture at 2, so neither counts as edited.
  expect(captureThumbnail.mock.calls.map(([id, , , options]) => [id, options])).toEqual([
    ['onShow', { contentChanged: false }],
    ['oldRules', { contentChanged: false }],
    ['edited', { contentChanged: true }],
    ['forced', { contentChanged: true }],
  ]);
  expect(usePresetStore.getState().refresh).toHaveBeenCalledOnce();
});

test('callers share a capture, but one that follows a save takes its own', async () => {
  const { captureThumbnail } = openLibrary({ a: {} });

  await Promise.all(
    [false, false, true].map((force) => captureAndPersistThumbnail('a', undefined, { force })),
  );
  // The second call shares the first capture, while the forced third waits for that one to end and
  // then takes its own.
  expect(captureThumbnail).toHaveBeenCalledTimes(2);
});

test('a clip that gave way is tried again in its pass, and one that failed not until it is edited', async () => {
  const ids = ['still', 'video-with-clip', 'video-interrupted', 'video-broken'];
  const { captureClip, cancelClip } = openLibrary(Object.fromEntries(ids.map((id) => [id, FRESH])));
  captureClip
    .mockImplementationOnce(() => captureAndPersistThumbnail('still').then(() => ({ success: false })))
    .mockResolvedValueOnce({ success: false, code: 'media-load-failed' });

  async function recordedInSweep() {
    // Clears the recorded calls but keeps the queued answers above.
    captureClip.mockClear();
    // The clock must run alongside the sweep, which would otherwise wait for ever on a faked
    // pause.
    await Promise.all([runPresetPictureSweep(), vi.runAllTimersAsync()]);
    return captureClip.mock.calls.map(([presetId]) => presetId);
  }

  expect(await recordedInSweep()).toEqual(['video-interrupted', 'video-broken', 'video-interrupted']);
  expect(cancelClip).toHaveBeenCalledExactlyOnceWith('video-interrupted');
  expect(await recordedInSweep()).not.toContain('video-broken');

  await captureAndPersistThumbnail('video-broken', undefined, { contentChanged: true });
  expect(await recordedInSweep()).toContain('video-broken');
});

test('a failing background is baked eight times at most, and afresh after an edit of its own preset', async () => {
  const { captureThumbnail } = openLibrary({ a: {}, ab: {} });
  // The id 'ab' begins with 'a', so its background shows whether forgetting 'a' goes by the whole
  // id.
  await requestBakedBackground('ab', presetOf('ab'), 'lyrics');
  captureThumbnail.mockClear().mockRejectedValue(new Error('No oven'));

  for (let round = 0; round < 6; round++) {
    await requestBakedBackground('a', presetOf('a'), 'lyrics');
    await vi.advanceTimersByTimeAsync(30_000);
  }
  expect(captureThumbnail).toHaveBeenCalledTimes(8);

  // This capture is rejected too, yet takePicture forgets the old design in its finally block.
  await captureAndPersistThumbnail('a', undefined, { contentChanged: true });
  expect(Object.keys(useBakedBackgrounds.getState())).toEqual(['ab|lyrics']);
});

test('the disk cap takes the oldest clips, none when they just fit, and they are not recorded again', async () => {
  const clips = [2, 1, 3].map((mtimeMs) => ({ presetId: `made-${mtimeMs}`, bytes: 100, mtimeMs }));
  const deleteClipFile = vi.fn(async () => true);
  vi.stubGlobal('appAPI', { preset: { listClipFiles: async () => clips, deleteClipFile } });

  await enforceClipDiskCap(300);
  // Newest first, the sizes add up to 100, 200 and 300: none exceeds 300, but the third, made-1,
  // exceeds 250.
  await enforceClipDiskCap(250);
  expect(deleteClipFile).toHaveBeenCalledExactlyOnceWith('made-1');
  expect(['made-1', 'made-2'].map(isClipWorthTrying)).toEqual([false, true]);
});
