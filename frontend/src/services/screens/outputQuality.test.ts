/*
 * Checks how output quality follows load, locks and performance mode, by running keepOutputQuality
 * against the real stores. The main process is replaced by a stub that writes the last level sent
 * for each display into `told`, and a load peak is played by calling the handler that was
 * registered for it. Changes made while live are held back until announceSlideBoundary, so the
 * tests read `told` or the rendition floor before and after it.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { onSustainedLoad } from '@/services/playback/budget/autoTuning';
import { selectIsPresentingLive } from '@/stores/live/liveSelectors';
import { announceSlideBoundary } from '@/stores/live/slideBoundary';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { NO_DISPLAYS } from '@/stores/screens/displaysState';
import { normalizeDisplay } from '@/stores/screens/outputRecords';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { keepOutputQuality } from './outputQuality';

// With spy, the module keeps its real behaviour, while its calls can be read and its results
// replaced.
vi.mock('@/services/playback/budget/autoTuning', { spy: true });
vi.mock('@/stores/live/liveSelectors', { spy: true });

const displays = useDisplaysStore.getState;
const quality = () => useUnifiedStore.getState().renderQuality;
const setLive = (isLive: boolean) => vi.mocked(selectIsPresentingLive).mockReturnValue(isLive);
const strain = () => vi.mocked(onSustainedLoad).mock.lastCall?.[0]();

/** What the main process has been told, by display id. */
let told: Record<string, string>;
let outputId: string;

beforeEach(() => {
  told = {};
  const setOutputRenderQuality = async (level: string, displayId = 'default') => {
    told[displayId] = level;
  };
  vi.stubGlobal('appAPI', { screens: { setOutputRenderQuality } });
  setLive(false);

  useUnifiedStore.setState({ renderQuality: useUnifiedStore.getInitialState().renderQuality });
  useDisplaysStore.setState({ ...NO_DISPLAYS, displays: [normalizeDisplay({ id: 2 })] });
  displays().assignDisplay(2, 'MAIN');
  outputId = displays().outputs[0]?.id ?? '';
  // Starts the service and hands its stop function to the test's end, so that no subscription
  // reaches into the next test.
  onTestFinished(keepOutputQuality());
});

test('sustained load steps down to 720p and no further, and switching it off restores the quality', () => {
  strain();
  expect(told).toEqual({ default: '1080p', 2: '1080p' });

  strain();
  // One step past 720p finds no lower level, so nothing more is requested.
  strain();
  expect(told).toEqual({ default: '720p', 2: '720p' });

  quality().setAutoAdjustEnabled(false);
  strain();
  expect(told).toEqual({ default: 'full', 2: 'full' });
});

test('while live, a lock and a replug wait for the next slide, and a lock taken back never shows', () => {
  setLive(true);
  quality().setOutputQualityLock(outputId, '1080p');
  quality().setOutputQualityLock(outputId, 'auto');
  // The lock is already back at auto, so this boundary has nothing to show. The 720p lock comes
  // after it and needs the next one.
  announceSlideBoundary();
  quality().setOutputQualityLock(outputId, '720p');
  expect(told[2]).toBe('full');

  announceSlideBoundary();
  expect(told[2]).toBe('720p');

  displays().onDisplayRemoved(2);
  // Emptied so that only what the replug sends is seen. The lock is set by output id, so it
  // outlives the display's removal.
  told = {};
  displays().onDisplayAdded(normalizeDisplay({ id: 2 }));
  expect(told).toEqual({});

  announceSlideBoundary();
  expect(told).toEqual({ 2: '720p' });
});

test('performance mode starts at once, but while live ends only at the next slide', () => {
  setLive(true);
  quality().setPerformanceAutoDecision(true);
  expect(quality().renditionFloor).toBe('proxy');

  quality().setPerformanceMode('off');
  expect(quality().renditionFloor).toBe('proxy');

  announceSlideBoundary();
  expect(quality().renditionFloor).toBe('full');
});
