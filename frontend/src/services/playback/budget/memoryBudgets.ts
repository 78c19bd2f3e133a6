/*
 * Derives the memory limits for verse search and media from the machine's RAM. The browser's
 * estimate serves until the main process has answered, and stays if that fails.
 */
import { clamp } from '@shared/utils/clamp';
import { createRendererLogger } from '@/utils/logger';
import { estimatedDeviceMemoryGB } from './deviceDetection';

const logger = createRendererLogger('System');

/** The page's own estimate, until the main process has told. */
let systemMemoryGB = estimatedDeviceMemoryGB();

/**
 * 16 GB gives 2457 MB for media, cut to 2400; below about 2 GB the floor of 300 holds.
 */
export function memoryBudgetsForRam(ramGB: number) {
  return {
    verseSearchMaxMB: ramGB <= 2 ? 2 : 5,
    mediaMaxMB: clamp(Math.floor(0.15 * ramGB * 1024), 300, 2400),
  };
}

/**
 * Worked out at each call, so a reading that arrives later counts from then on.
 */
export const getMemoryBudgets = () => memoryBudgetsForRam(systemMemoryGB);

/** Run at start-up. */
export async function initializeMemoryManager(): Promise<void> {
  try {
    const ramGB = await window.appAPI.system.getMemory();
    // Zero, a negative number or NaN would spoil the budgets, so the estimate stays.
    if (Number.isFinite(ramGB) && ramGB > 0) systemMemoryGB = ramGB;
  } catch (error) {
    logger.warn("Reading the system memory failed; using the page's own estimate", error);
  }
  logger.info('Memory budgets initialized', { ramGB: systemMemoryGB, budgets: getMemoryBudgets() });
}
