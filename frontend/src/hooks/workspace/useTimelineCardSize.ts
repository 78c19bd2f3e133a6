import { selectTimelineHeight, usePanelLayoutStore } from '@/stores/workspace/panelLayoutStore';
import { sixteenByNineWidth, timelineCardHeightFor } from '@/utils/workspace/panelSizes';

/** The size of a card in the one-row timeline, which follows the panel's height. */
export function useTimelineCardSize(): { width: number; height: number } {
  const height = usePanelLayoutStore((layout) => timelineCardHeightFor(selectTimelineHeight(layout)));
  return { width: sixteenByNineWidth(height), height };
}
