import { isVideoSlide } from '@shared/frames/liveSlide';
import { useScreenDockStore } from '@/stores/live/screenDockStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { useSettling } from './useSettling';

/** Bridges the moment between two video slides. */
const CONTROLS_LINGER_MS = 100;

/** What the live preview has to find room for, apart from its size. */
export function usePreviewArrangement() {
  const { activeScreenId, dockOrder, dockCollapsed } = useScreenDockStore();
  const hasVideo = useUnifiedStore((state) => isVideoSlide(state.live.current));
  const showVideoControls = useSettling(hasVideo, CONTROLS_LINGER_MS) || hasVideo;

  return { activeScreenId, dockOrder, dockCollapsed, showVideoControls };
}
