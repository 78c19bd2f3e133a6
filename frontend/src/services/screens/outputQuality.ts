import { RENDER_QUALITY_LEVELS } from '@shared/screens/renderQuality';
import { onSustainedLoad } from '@/services/playback/budget/autoTuning';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

const renderQuality = () => useUnifiedStore.getState().renderQuality;

/** Nothing steps back up: a computer that struggled once would only struggle again. */
function stepDown(): void {
  const { autoAdjustEnabled, currentAutoLevel, requestAutoQualityLevel } = renderQuality();
  const current = RENDER_QUALITY_LEVELS.indexOf(currentAutoLevel === 'auto' ? 'full' : currentAutoLevel);
  const lower = RENDER_QUALITY_LEVELS[current + 1];

  if (autoAdjustEnabled && lower) requestAutoQualityLevel(lower);
}

/** Applies the saved quality settings, and keeps them applied as screens change and the load rises. */
export function keepOutputQuality(): () => void {
  renderQuality().initRenderQuality();
  renderQuality().applyPerformanceMode();

  const stopWatchingLoad = onSustainedLoad(stepDown);
  // Displays too: after a restart on unchanged screens, outputs become active without changing themselves.
  const stopWatchingScreens = useDisplaysStore.subscribe((state, previous) => {
    if (state.outputs !== previous.outputs || state.displays !== previous.displays) {
      renderQuality().reapplyOutputQuality();
    }
  });

  return () => {
    stopWatchingLoad();
    stopWatchingScreens();
  };
}
