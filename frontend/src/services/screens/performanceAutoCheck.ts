import { deviceDetection } from '@/services/playback/budget/deviceDetection';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';

const FEW_THREADS = 4;

const H264_TEST: MediaDecodingConfiguration = {
  type: 'file',
  video: {
    contentType: 'video/mp4; codecs="avc1.640028"',
    width: 1920,
    height: 1080,
    bitrate: 8_000_000,
    framerate: 30,
  },
};

const logger = createRendererLogger('PerformanceMode');

/** A reading that fails is unknown, and counts for nothing. */
async function orUnknown<Value>(name: string, read: () => Promise<Value>): Promise<Value | undefined> {
  try {
    return await read();
  } catch (error) {
    logger.debug(`Could not read ${name}`, error);
    return undefined;
  }
}

async function needsPerformanceMode(): Promise<boolean> {
  const [videoDecode = 'unknown', decoding] = await Promise.all([
    orUnknown('the video decode status', () => window.appAPI.system.getVideoDecodeStatus()),
    orUnknown('the H.264 capabilities', () => navigator.mediaCapabilities.decodingInfo(H264_TEST)),
  ]);

  const threads = navigator.hardwareConcurrency;
  // Finding the tier wakes the graphics card, so it is only asked for where it matters.
  const tier = threads <= FEW_THREADS ? deviceDetection.getProfile().tier : undefined;

  const reasons = {
    noHardwareDecode: videoDecode !== 'unknown' && !videoDecode.startsWith('enabled'),
    notPowerEfficient: decoding?.powerEfficient === false,
    weakComputer: tier === 'low',
  };
  const isOn = Object.values(reasons).includes(true);

  logger.info('Performance mode auto decision', {
    isOn,
    ...reasons,
    videoDecode,
    powerEfficient: decoding?.powerEfficient,
    tier,
    threads,
  });
  return isOn;
}

/** Decides, once for each page, what the performance mode "auto" means on this computer. */
export async function runPerformanceAutoCheck(): Promise<void> {
  try {
    const isOn = await needsPerformanceMode();
    useUnifiedStore.getState().renderQuality.setPerformanceAutoDecision(isOn);
  } catch (error) {
    logger.warn('Performance mode auto check failed; leaving it off', error);
  }
}
