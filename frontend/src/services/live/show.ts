import * as rule from '@shared/live/show';
import { anyOutputLive } from '@/stores/live/liveSelectors';
import { rememberShow, setShow, useShowStore } from '@/stores/live/showStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** A show can end by the passing of time alone. Long timers would stand still while the computer sleeps. */
const CHECK_MS = 1000;

/** Whether the program is in the middle of a service. See `shared/live/show` for what that means. */
export function isShowUnderWay(): boolean {
  return rule.isShowUnderWay(useShowStore.getState().show, Date.now());
}

/** Whether the screens of a show are on, though perhaps blank. For what the operator can have by turning them off. */
export function isShowOnScreens(): boolean {
  return isShowUnderWay() && anyOutputLive(useUnifiedStore.getState());
}

/** Calls back at the beginning and at the end of each show. */
export function onShowChange(listener: (isUnderWay: boolean) => void): () => void {
  return useShowStore.subscribe(({ isUnderWay }, before) => {
    if (isUnderWay !== before.isUnderWay) listener(isUnderWay);
  });
}

/** Somebody has shown a slide: the operator, a controller or AutoPilot. A loop's own steps are nobody's. */
export function noteSlideShown(): void {
  const hasScreen = anyOutputLive(useUnifiedStore.getState());
  setShow(rule.showAfterSlide(useShowStore.getState().show, hasScreen, Date.now()));
}

/** Has the show follow the screens and the clock, and the main process know of it. */
export function keepShow(): () => void {
  function noteScreens(hasScreen: boolean): void {
    const hasSlide = useUnifiedStore.getState().live.current !== null;
    setShow(rule.showAfterScreens(useShowStore.getState().show, { hasScreen, hasSlide }, Date.now()));
  }

  function tell({ show }: { show: rule.Show | null }): void {
    rememberShow(show);
    window.presentAPI.reportShow(show);
  }

  const stopTelling = useShowStore.subscribe((now, before) => {
    if (now.show !== before.show) tell(now);
  });
  const stopWatching = useUnifiedStore.subscribe(anyOutputLive, noteScreens, { fireImmediately: true });
  const timer = setInterval(() => {
    if (useShowStore.getState().isUnderWay && !isShowUnderWay()) setShow(null);
  }, CHECK_MS);

  return () => {
    stopTelling();
    stopWatching();
    clearInterval(timer);
  };
}
