/*
 * Sorts the machine into a tier and gives the media limits that belong to it. Memory, core count
 * and the name of the graphics card are read from the browser once, reduced to a tier, and looked
 * up in a fixed table. Readings that can't be had fall back to 4 GB, 4 cores and the low graphics
 * tier. The steps from name to tier and from capabilities to profile touch no browser interface,
 * so they can be run with invented machines.
 */
import { createRendererLogger } from '@/utils/logger';

export type DeviceTier = 'low' | 'mid' | 'high';

export interface DeviceCapabilities {
  /** Gigabytes. */
  memory: number;
  cores: number;
  gpuTier: DeviceTier;
}

export interface DeviceProfile {
  tier: DeviceTier;
  maxVideos: number;
  maxMemoryMB: number;
  preloadDistance: number;
  concurrentLoads: number;
  enableThumbnails: boolean;
  enableEffects: boolean;
}

const PROFILES: Record<DeviceTier, Omit<DeviceProfile, 'tier'>> = {
  high: {
    maxVideos: 15,
    maxMemoryMB: 2000,
    preloadDistance: 5,
    concurrentLoads: 4,
    enableThumbnails: true,
    enableEffects: true,
  },
  mid: {
    maxVideos: 8,
    maxMemoryMB: 1000,
    preloadDistance: 3,
    concurrentLoads: 2,
    enableThumbnails: true,
    enableEffects: false,
  },
  low: {
    maxVideos: 4,
    maxMemoryMB: 500,
    preloadDistance: 1,
    concurrentLoads: 1,
    enableThumbnails: false,
    enableEffects: false,
  },
};

/** The first pattern that matches decides. */
const GPU_PATTERNS: [RegExp, DeviceTier][] = [
  [/Iris\s*\(?R?\)?\s*Xe|\bArc\b/i, 'mid'],
  [/Intel.*(HD|Iris)/i, 'low'],
  [/NVIDIA|GeForce RTX|Radeon RX [67]|Apple M\d/i, 'high'],
  [/GeForce GTX|Radeon RX 5/i, 'mid'],
];

const logger = createRendererLogger('DeviceDetection');

/**
 * Browsers without the Device Memory API give undefined here.
 */
export const estimatedDeviceMemoryGB = () => navigator.deviceMemory || 4;

export function gpuTierOf(renderer: string): DeviceTier {
  // "Intel(R) Iris(R) Xe Graphics" meets the first pattern and is mid; the second one would have
  // made it low. A name that meets none is low.
  return GPU_PATTERNS.find(([pattern]) => pattern.test(renderer))?.[1] ?? 'low';
}

function detectGPUTier(): DeviceTier {
  try {
    const context = document.createElement('canvas').getContext('webgl');
    const info = context?.getExtension('WEBGL_debug_renderer_info');
    const renderer: unknown = info && context?.getParameter(info.UNMASKED_RENDERER_WEBGL);
    // Browsers limit the number of live WebGL contexts, so this one is given back at once, after
    // its name has been read.
    context?.getExtension('WEBGL_lose_context')?.loseContext();

    return typeof renderer === 'string' ? gpuTierOf(renderer) : 'low';
  } catch (error) {
    logger.warn('GPU detection failed; assuming the low tier', error);
    return 'low';
  }
}

function tierOf({ memory, cores, gpuTier }: DeviceCapabilities): DeviceTier {
  // All three must reach the mark: 16 GB and a high card with 4 cores make a mid machine.
  if (memory >= 8 && cores >= 8 && gpuTier === 'high') return 'high';
  return memory >= 4 && cores >= 4 && gpuTier !== 'low' ? 'mid' : 'low';
}

export function profileFor(capabilities: DeviceCapabilities): DeviceProfile {
  const tier = tierOf(capabilities);
  return { tier, ...PROFILES[tier] };
}

let capabilities: DeviceCapabilities | undefined;
let profile: DeviceProfile | undefined;

/** Worked out on first use, since asking for the graphics card is too slow for the page's start. */
export const deviceDetection = {
  detectCapabilities(): DeviceCapabilities {
    capabilities ??= {
      memory: estimatedDeviceMemoryGB(),
      cores: navigator.hardwareConcurrency || 4,
      gpuTier: detectGPUTier(),
    };
    return capabilities;
  },

  getProfile(): DeviceProfile {
    // Goes through `deviceDetection` instead of `this`, so that `getProfile` can be passed around
    // as a bare function.
    profile ??= profileFor(deviceDetection.detectCapabilities());
    return profile;
  },
};
