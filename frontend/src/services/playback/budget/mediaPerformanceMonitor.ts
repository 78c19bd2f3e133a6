/*
 * Gathers load times, cache hits, output waits, heap use and frame rates into rolling averages,
 * and hands them out as one set of metrics. Loads, waits and memory are added when a caller
 * reports or asks for them, while frame rates come from a loop of animation frames. That loop runs
 * as long as a watched video plays or a measuring window is open, and then ends by itself. The
 * videos come from a source that announces changes, and each announcement rebuilds the listeners.
 */
import { createRendererLogger } from '@/utils/logger';
import { listenTo } from '@/utils/playback/listenTo';
import { pathForLog } from '@/utils/playback/mediaPaths';
import { RollingAverage } from './RollingAverage';

export interface MediaMetrics {
  /**
   * Milliseconds, with loads from the cache averaged in.
   */
  videoLoadTime: number;
  /** The share of the script heap in use. */
  memoryUsage: number;
  frameRate: number;
  /**
   * Without samples `frameRate` is 0, which would otherwise read as the worst stutter.
   */
  hasFrameRate: boolean;
  /**
   * From 0 to 1.
   */
  cacheHitRate: number;
  /** How long output frames wait for their media. */
  suspenseWaitTime: number;
}

interface MediaLoadSample {
  relPath: string;
  startTime: number;
  endTime: number;
  fromCache: boolean;
}

export interface VideoSource {
  getVideos(): HTMLVideoElement[];
  subscribe(listener: () => void): () => void;
}

const FRAME_DROP_FPS_THRESHOLD = 30;
const FRAME_DROP_CONSECUTIVE_THRESHOLD = 15;
const FRAME_DROP_WARN_COOLDOWN_MS = 5000;
const MEASURE_AFTER_PLAYBACK_MS = 5000;
const SLOW_LOAD_MS = 1500;

const logger = createRendererLogger('MediaPerformance');

function pressureBandOf(usage: number) {
  if (usage > 0.9) return 'critical';
  return usage > 0.75 ? 'high' : 'normal';
}

/** Collects the measurements by which the media budget tunes itself. */
class MediaPerformanceMonitor {
  readonly #loadTimes = new RollingAverage(100);
  readonly #cacheHits = new RollingAverage(100);
  readonly #memoryUsage = new RollingAverage(10);
  /**
   * Capacities count samples, not time: at 60 frames a second this one covers about the last
   * second.
   */
  readonly #frameRate = new RollingAverage(60);
  readonly #suspenseWaits = new RollingAverage(50);
  readonly #watchedVideos = new Map<HTMLVideoElement, () => void>();
  #unsubscribe: (() => void) | undefined;
  #isVideoPlaying = false;
  /**
   * On the clock of `performance.now()`, which animation frames report too.
   */
  #measureUntil = 0;
  /**
   * Doubles as the sign that the loop is running, and so keeps a second loop from starting.
   */
  #frameRequest: number | undefined;
  #slowFrames = 0;
  #hasReportedPressure = false;

  startMonitoring(source: VideoSource): void {
    if (this.#unsubscribe) return;

    this.#unsubscribe = source.subscribe(() => this.#watch(source.getVideos()));
    this.#watch(source.getVideos());
  }

  stopMonitoring(): void {
    this.#unsubscribe?.();
    this.#unsubscribe = undefined;
    // Comes before the cancelling below: if a video was playing, letting go of it opens a
    // measuring window and may request a frame.
    this.#watch([]);

    if (this.#frameRequest !== undefined) cancelAnimationFrame(this.#frameRequest);
    this.#frameRequest = undefined;
    this.#measureUntil = 0;
  }

  /** Measures frames for at least this long. An idle page asks for no frames otherwise. */
  sampleFrameRate(durationMs: number): void {
    // The later end wins, so a short sample never cuts a longer window short.
    this.#measureUntil = Math.max(this.#measureUntil, performance.now() + durationMs);
    if (this.#frameRequest !== undefined) return;

    this.#slowFrames = 0;
    // The first frame counts as its own predecessor and yields no rate, since there is no earlier
    // frame to measure from.
    this.#frameRequest = requestAnimationFrame((now) => this.#onFrame(now, now));
  }

  sampleMemory(): void {
    const { memory } = performance;
    // `performance.memory` is not standard and exists in Chromium browsers.
    if (!memory) {
      logger.once('memory-unavailable', 'warn', 'Memory monitoring not available in this browser');
      return;
    }

    const usage = memory.usedJSHeapSize / memory.jsHeapSizeLimit;
    const band = pressureBandOf(usage);
    this.#memoryUsage.add(usage);
    // Nothing is logged until the first pressure; from then on the normal band is passed on too,
    // so that a recovery can be told.
    this.#hasReportedPressure ||= band !== 'normal';
    if (!this.#hasReportedPressure) return;

    const message = band === 'normal' ? 'Memory pressure recovered' : 'Memory pressure band entered';
    logger.change('memory-pressure', band, band === 'critical' ? 'error' : 'warn', message, {
      band,
      usagePercent: Math.round(usage * 100),
    });
  }

  recordVideoLoad({ relPath, startTime, endTime, fromCache }: MediaLoadSample): void {
    const duration = Math.round(endTime - startTime);
    this.#loadTimes.add(duration);
    // Ones and zeros average to a share: three hits in four loads give 0.75.
    this.#cacheHits.add(fromCache ? 1 : 0);

    if (duration > SLOW_LOAD_MS) logger.warn(`🐢 Slow video load: ${pathForLog(relPath)} took ${duration}ms`);
  }

  recordSuspenseWait(waitMs: number): void {
    this.#suspenseWaits.add(waitMs);
  }

  getMetrics(): MediaMetrics {
    return {
      videoLoadTime: this.#loadTimes.getAverage(),
      memoryUsage: this.#memoryUsage.getAverage(),
      frameRate: this.#frameRate.getAverage(),
      hasFrameRate: this.#frameRate.getCount() > 0,
      cacheHitRate: this.#cacheHits.getAverage(),
      suspenseWaitTime: this.#suspenseWaits.getAverage(),
    };
  }

  #watch(videos: HTMLVideoElement[]): void {
    for (const stopListening of this.#watchedVideos.values()) stopListening();
    this.#watchedVideos.clear();

    const update = () => this.#updateVideoPlaying();
    for (const video of videos) {
      this.#watchedVideos.set(
        video,
        listenTo(video, { play: update, pause: update, ended: update, emptied: update }),
      );
    }
    // The change of videos may itself have started or ended playback, and a video no longer
    // watched sends no event here.
    update();
  }

  #updateVideoPlaying(): void {
    const isPlaying = [...this.#watchedVideos.keys()].some((video) => !video.paused && !video.ended);
    // Stops events that change nothing, such as a second video starting, from opening a new
    // window.
    if (isPlaying === this.#isVideoPlaying) return;

    this.#isVideoPlaying = isPlaying;
    // While a video plays the loop keeps itself going, so 0 is enough to start it. After playback,
    // five more seconds are measured.
    this.sampleFrameRate(isPlaying ? 0 : MEASURE_AFTER_PLAYBACK_MS);
  }

  #onFrame(now: number, previous: number): void {
    // Frames with the same time would divide by zero. A gap of 20 ms gives a rate of 50.
    if (now > previous) this.#recordFrameRate(1000 / (now - previous));

    const goesOn = this.#isVideoPlaying || now < this.#measureUntil;
    this.#frameRequest = goesOn ? requestAnimationFrame((next) => this.#onFrame(next, now)) : undefined;
  }

  #recordFrameRate(rate: number): void {
    this.#frameRate.add(rate);
    // One frame at 30 or above starts the count over, so scattered slow frames raise no warning.
    this.#slowFrames = rate < FRAME_DROP_FPS_THRESHOLD ? this.#slowFrames + 1 : 0;

    if (this.#slowFrames >= FRAME_DROP_CONSECUTIVE_THRESHOLD) {
      logger.throttle('frame-drop', FRAME_DROP_WARN_COOLDOWN_MS, 'warn', 'Sustained frame drop detected', {
        fps: Math.round(rate),
      });
    }
  }
}

export const mediaPerformanceMonitor = new MediaPerformanceMonitor();
