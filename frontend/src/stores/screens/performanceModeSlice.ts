import { createRendererLogger } from '@/utils/logger';
import { slicePatcher } from '../slicePatcher';
import type { GetState, SetState } from '../unifiedState';

const logger = createRendererLogger('RenderQuality');

export type PerformanceMode = 'on' | 'off' | 'auto';

/** Performance mode makes every surface play the light copies of its videos. */
export interface PerformanceModeSlice {
  performanceMode: PerformanceMode;
  /** What "auto" means on this computer; null until the start-up check has decided. */
  performanceAutoOn: boolean | null;
  setPerformanceMode(mode: PerformanceMode): void;
  setPerformanceAutoDecision(isOn: boolean): void;
  applyPerformanceMode(): void;
}

export function createPerformanceModeSlice(
  set: SetState,
  get: GetState,
  isShowLive: () => boolean,
): PerformanceModeSlice {
  const patch = slicePatcher(set, 'renderQuality');

  function applyPerformanceMode(): void {
    const { performanceMode, performanceAutoOn, renditionFloor, pendingRenditionFloor } = get().renderQuality;
    const isOn = performanceMode === 'on' || (performanceMode !== 'off' && performanceAutoOn === true);
    const target = isOn ? 'proxy' : 'full';

    // Relief comes at once; a rise can wait for the next slide.
    const mustWait = target === 'full' && renditionFloor === 'proxy' && isShowLive();
    const floor = mustWait ? renditionFloor : target;
    const pending = mustWait ? target : null;
    if (floor === renditionFloor && pending === pendingRenditionFloor) return;

    patch({ renditionFloor: floor, pendingRenditionFloor: pending });
    logger.info('Rendition floor changed', { performanceMode, floor, pending });
  }

  return {
    performanceMode: 'auto',
    performanceAutoOn: null,
    applyPerformanceMode,

    setPerformanceMode(performanceMode) {
      patch({ performanceMode });
      applyPerformanceMode();
    },

    setPerformanceAutoDecision(performanceAutoOn) {
      patch({ performanceAutoOn });
      applyPerformanceMode();
    },
  };
}
