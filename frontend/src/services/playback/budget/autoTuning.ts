import { ChangeListeners } from '@shared/utils/ChangeListeners';
import { useVideoControlStore } from '@/stores/playback/videoControlStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { mediaLoadQueues } from '../cache/mediaLoadQueues';
import { unifiedMediaCache } from '../cache/unifiedMediaCache';
import { mediaPerformanceMonitor, type VideoSource } from './mediaPerformanceMonitor';
import { resourceBudgetManager } from './resourceBudgetManager';

const AUTO_TUNE_INTERVAL_MS = 5000;
const FRAME_SAMPLE_MS = 1000;

const registeredVideos: VideoSource = {
  getVideos: () =>
    [...useVideoControlStore.getState().registeredVideos.values()].map(({ element }) => element),
  subscribe: (listener) =>
    useVideoControlStore.subscribe((state, previous) => {
      if (state.registeredVideos !== previous.registeredVideos) listener();
    }),
};

const sustainedLoadListeners = new ChangeListeners();
let sampledSlide: unknown;
let isTuning = false;

/** Calls back whenever the budget is stepped down, so that the outputs can lower their quality too. */
export function onSustainedLoad(listener: () => void): () => void {
  return sustainedLoadListeners.add(listener);
}

function check(): void {
  mediaPerformanceMonitor.sampleMemory();

  const step = resourceBudgetManager.autoTune(mediaPerformanceMonitor.getMetrics());
  if (step === 'emergency') mediaLoadQueues.clearLowPriority();
  if (step === 'emergency' || step === 'downgrade') {
    sustainedLoadListeners.notify();
  }

  mediaLoadQueues.autoTune();
  unifiedMediaCache.monitorMemory();
}

/** A slide that stays up draws no frames, and to ask for some would keep an idle computer busy. */
function sampleFramesOfNewSlide(): void {
  const slide = useUnifiedStore.getState().live.current;
  if (slide === sampledSlide) return;

  sampledSlide = slide;
  mediaPerformanceMonitor.sampleFrameRate(FRAME_SAMPLE_MS);
}

/** Each check follows a short sample of the frame rate. */
function scheduleCheck(): void {
  setTimeout(sampleFramesOfNewSlide, AUTO_TUNE_INTERVAL_MS - FRAME_SAMPLE_MS);
  setTimeout(() => {
    scheduleCheck();
    check();
  }, AUTO_TUNE_INTERVAL_MS);
}

/** Starts the tuning of the media budget for the life of the page. Later calls do nothing. */
export function startMediaAutoTuning(): void {
  if (isTuning) return;

  isTuning = true;
  mediaPerformanceMonitor.startMonitoring(registeredVideos);
  scheduleCheck();
}
