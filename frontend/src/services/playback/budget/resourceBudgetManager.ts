/*
 * Holds the limits for loaded videos, which start from the device profile and move with the
 * measurements. The admission check compares those limits with the videos that callers have
 * registered, so its count is right only if they also unregister them. Each tuning check takes the
 * averaged metrics and lowers the budget under strain, or raises it after a run of good checks.
 * Once moved, the tuned budget takes the profile's place, both for admission and as the start of
 * the next step.
 */
import { createRendererLogger } from '@/utils/logger';
import { type DeviceProfile, deviceDetection } from './deviceDetection';
import type { MediaMetrics } from './mediaPerformanceMonitor';

export interface ResourceBudget {
  maxActiveVideos: number;
  maxMemoryMB: number;
  /** How many slides ahead are preloaded. */
  preloadDistance: number;
  enableThumbnails: boolean;
  enableEffects: boolean;
}

export type TuningStep = 'none' | 'upgrade' | 'downgrade' | 'emergency';

/**
 * Used where a caller gives no size.
 */
const ESTIMATED_VIDEO_MB = 50;
const DOWNGRADE_COOLDOWN_MS = 30_000;
const UPGRADE_GOOD_CHECKS_REQUIRED = 3;

const logger = createRendererLogger('ResourceBudget');

/**
 * Without samples the rate is 0, so `hasFrameRate` must be asked as well.
 */
const isStuttering = ({ hasFrameRate, frameRate }: MediaMetrics) => hasFrameRate && frameRate < 20;

/** One bad sign alone may be a single large file; two mean the machine is struggling. */
function isStruggling(metrics: MediaMetrics): boolean {
  const { videoLoadTime, memoryUsage, suspenseWaitTime } = metrics;
  const badSigns = [videoLoadTime > 3000, memoryUsage > 0.85, isStuttering(metrics), suspenseWaitTime > 3000];
  return badSigns.filter(Boolean).length >= 2;
}

function isComfortable({
  videoLoadTime,
  memoryUsage,
  hasFrameRate,
  frameRate,
  suspenseWaitTime,
}: MediaMetrics) {
  // Stricter than the absence of strain: an average load time of 2000 ms is no bad sign, yet it
  // ends a run of good checks.
  return (
    videoLoadTime < 1000 && memoryUsage < 0.7 && (!hasFrameRate || frameRate > 40) && suspenseWaitTime < 1000
  );
}

/** Decides how many videos may be loaded at once, and adapts that to how the machine copes. */
export class ResourceBudgetManager {
  /**
   * A function rather than a profile, so that the slow detection can wait until a budget is first
   * needed.
   */
  readonly #getProfile: () => DeviceProfile;
  /**
   * Registering a key again replaces its size instead of counting the video twice.
   */
  readonly #videoSizesMB = new Map<string, number>();
  #tunedBudget: ResourceBudget | undefined;
  /**
   * On the same clock as `now` in `autoTune`; 0 lets the very first check step down.
   */
  #cooldownEndsAt = 0;
  #goodChecks = 0;

  constructor(getProfile: () => DeviceProfile) {
    this.#getProfile = getProfile;
  }

  getBudget(): Readonly<ResourceBudget> {
    const { maxVideos, maxMemoryMB, preloadDistance, enableThumbnails, enableEffects } = this.#getProfile();
    return (
      this.#tunedBudget ?? {
        maxActiveVideos: maxVideos,
        maxMemoryMB,
        preloadDistance,
        enableThumbnails,
        enableEffects,
      }
    );
  }

  getPreloadDistance(): number {
    return this.getBudget().preloadDistance;
  }

  getUsage() {
    const sizes = [...this.#videoSizesMB.values()];
    return { activeVideos: sizes.length, estimatedMemoryMB: sizes.reduce((sum, size) => sum + size, 0) };
  }

  /** Priority 0, the frame about to be shown, is always admitted. */
  canLoadVideo(priority: number, sizeMB = ESTIMATED_VIDEO_MB): boolean {
    // Answered before the limits are looked at, so registered videos can exceed them.
    if (priority === 0) return true;

    const { activeVideos, estimatedMemoryMB } = this.getUsage();
    const { maxActiveVideos, maxMemoryMB } = this.getBudget();

    // The new video would come on top, so a full count refuses already, while the memory check
    // below lets the limit be filled exactly.
    if (activeVideos >= maxActiveVideos) {
      logger.info(`Cannot load: video limit reached (${activeVideos}/${maxActiveVideos})`);
      return false;
    }
    if (estimatedMemoryMB + sizeMB > maxMemoryMB) {
      logger.info(
        `Cannot load: memory limit would be exceeded (${estimatedMemoryMB + sizeMB}/${maxMemoryMB}MB)`,
      );
      return false;
    }
    return true;
  }

  registerVideo(key: string, sizeMB = ESTIMATED_VIDEO_MB): void {
    this.#videoSizesMB.set(key, sizeMB);
  }

  unregisterVideo(key: string): void {
    this.#videoSizesMB.delete(key);
  }

  /** One check: moves the budget by at most one step, and says which. */
  autoTune(metrics: MediaMetrics, now = Date.now()): TuningStep {
    // Counted during the cool-off too, so the budget may rise again before those 30 seconds are
    // over.
    this.#goodChecks = isComfortable(metrics) ? this.#goodChecks + 1 : 0;

    // The cool-off holds back steps down alone, emergencies included. It gives the averages time
    // to reflect the smaller budget before it is cut again.
    if (now >= this.#cooldownEndsAt && isStruggling(metrics)) {
      this.#cooldownEndsAt = now + DOWNGRADE_COOLDOWN_MS;
      return this.#downgrade(metrics);
    }
    return this.#goodChecks >= UPGRADE_GOOD_CHECKS_REQUIRED ? this.#upgrade() : 'none';
  }

  #downgrade(metrics: MediaMetrics): TuningStep {
    logger.warn('Downgrading resources due to poor performance', metrics);

    const budget = this.getBudget();
    // 1000 MB becomes 750, then 562.5, and no step goes below 200.
    const maxMemoryMB = Math.max(200, budget.maxMemoryMB * 0.75);

    // Reached with two bad signs already, so heap use above 0.9 alone is no emergency.
    if (metrics.memoryUsage > 0.9 || isStuttering(metrics)) {
      logger.error('🚨 EMERGENCY: Triggering resource cleanup');
      this.#tunedBudget = {
        maxActiveVideos: 3,
        maxMemoryMB,
        preloadDistance: 1,
        enableThumbnails: false,
        enableEffects: false,
      };
      return 'emergency';
    }

    // Thumbnails and effects keep their setting here; an emergency is what turns them off.
    this.#tunedBudget = {
      ...budget,
      maxActiveVideos: Math.max(3, budget.maxActiveVideos - 1),
      maxMemoryMB,
      preloadDistance: Math.max(1, budget.preloadDistance - 1),
    };
    return 'downgrade';
  }

  #upgrade(): TuningStep {
    logger.info('Upgrading resources due to good performance');

    const budget = this.getBudget();
    const { tier } = this.#getProfile();
    // Each step up needs three new good checks.
    this.#goodChecks = 0;
    // The caps are the same for all tiers, so a mid machine can climb past its profile's 8 videos,
    // up to 20. The tier still decides what comes back after an emergency: mid regains thumbnails
    // but not effects.
    this.#tunedBudget = {
      maxActiveVideos: Math.min(20, budget.maxActiveVideos + 1),
      maxMemoryMB: Math.min(3000, budget.maxMemoryMB * 1.25),
      preloadDistance: Math.min(5, budget.preloadDistance + 1),
      enableThumbnails: budget.enableThumbnails || tier !== 'low',
      enableEffects: budget.enableEffects || tier === 'high',
    };
    return 'upgrade';
  }
}

/**
 * Detection doesn't run here yet, but when the budget is first read.
 */
export const resourceBudgetManager = new ResourceBudgetManager(deviceDetection.getProfile);
