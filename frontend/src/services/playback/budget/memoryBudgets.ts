import { clamp } from '@shared/utils/clamp';
import { createRendererLogger } from '@/utils/logger';
import { estimatedDeviceMemoryGB } from './deviceDetection';

interface MemoryBudgets {
  mediaMaxMB: number;
  verseSearchMaxMB: number;
  presetCacheItems: number;
  undoStates: number;
}

interface DeviceMemoryProfile {
  /** Gigabytes. */
  estimatedRAM: number;
  isLowMemory: boolean;
  thumbnailCacheLimit: number;
  concurrentLoadLimit: number;
}

const logger = createRendererLogger('System');

function memoryBudgetsForRam(ramGB: number): MemoryBudgets {
  if (ramGB <= 2) return { mediaMaxMB: 100, verseSearchMaxMB: 2, presetCacheItems: 50, undoStates: 5 };
  if (ramGB <= 4) return { mediaMaxMB: 200, verseSearchMaxMB: 5, presetCacheItems: 100, undoStates: 10 };
  if (ramGB <= 8) return { mediaMaxMB: 400, verseSearchMaxMB: 5, presetCacheItems: 150, undoStates: 15 };
  return { mediaMaxMB: 600, verseSearchMaxMB: 5, presetCacheItems: 200, undoStates: 25 };
}

function memoryProfileForRam(ramGB: number): DeviceMemoryProfile {
  const isLowMemory = ramGB <= 4;
  const loadLimitWithRoom = ramGB >= 8 ? 6 : 4;

  return {
    estimatedRAM: ramGB,
    isLowMemory,
    thumbnailCacheLimit: clamp(Math.floor(100 + 50 * ramGB), 100, 800),
    concurrentLoadLimit: isLowMemory ? 2 : loadLimitWithRoom,
  };
}

/** All figures are megabytes. */
export function computeMediaMemoryBudget(systemMemory: number) {
  const totalLimit = clamp(Math.floor(0.15 * systemMemory), 300, 2400);
  return { totalLimit, perOutputLimit: Math.floor(totalLimit / 4), systemMemory };
}

let memoryProfile = memoryProfileForRam(estimatedDeviceMemoryGB());
let budgets = memoryBudgetsForRam(4);
let systemMemoryGB: Promise<number | null> | undefined;

export const getDeviceMemoryProfile = () => memoryProfile;
export const getMemoryBudgets = () => budgets;

async function readSystemMemoryGB(): Promise<number | null> {
  try {
    const gigabytes = await window.appAPI.system.getMemory();
    return Number.isFinite(gigabytes) && gigabytes > 0 ? gigabytes : null;
  } catch (error) {
    logger.warn("Reading the system memory failed; using the page's own estimate", error);
    return null;
  }
}

function getSystemMemoryGB(): Promise<number | null> {
  systemMemoryGB ??= readSystemMemoryGB();
  return systemMemoryGB;
}

/** Run at start-up. Until then the budgets are those of a machine with 4 GB. */
export async function initializeMemoryManager(): Promise<void> {
  memoryProfile = memoryProfileForRam((await getSystemMemoryGB()) ?? memoryProfile.estimatedRAM);
  budgets = memoryBudgetsForRam(memoryProfile.estimatedRAM);
  logger.info('Memory budgets initialized', { ramGB: memoryProfile.estimatedRAM, budgets });
}
