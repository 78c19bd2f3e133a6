import { presentTimelineSlide } from '@/services/live/autoPresent';
import { useHeardVersesStore } from '@/stores/autopilot/heardVersesStore';
import { useServiceLedgerStore } from '@/stores/autopilot/serviceLedgerStore';
import { offerUndo } from '@/stores/notifications/offerUndo';
import { scrollTimelineGridTo } from '@/stores/timeline/view/revealStore';
import { commitPendingTimelineHistory } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { computeReorderMove } from '@/utils/timeline/drag/reorder';
import type { NavigationKey } from '@/utils/timeline/navigation/keys';
import { serviceLedger } from './ServiceLedgerClient';

const present = (key: NavigationKey) =>
  void presentTimelineSlide(key, { confidence: 1, force: true, source: 'operator' });

interface ListedSlide {
  itemId: string;
  title: string;
  /** For the row of a whole item, what else a screen reader says of it. */
  itemDetails?: string;
  /** Absent for a group without slides. */
  slideKey: NavigationKey | undefined;
}

/** What a slide's button in the checklist does. Beside the grid, which shows every slide, it first of all finds it. */
export function slideButtonProps({ itemId, title, itemDetails, slideKey }: ListedSlide, isGrid: boolean) {
  const show = () => slideKey && present(slideKey);
  if (!isGrid) return { 'aria-label': `Show ${title}`, onClick: show };

  const shownSlide = itemDetails ? 'its first slide' : 'this slide';
  return {
    'aria-label': itemDetails ? `${title}, ${itemDetails}` : title,
    'data-tooltip': `Click to jump to it. Double-click to put ${shownSlide} on screen.`,
    onClick: () => scrollTimelineGridTo(itemId),
    onDoubleClick: show,
  };
}

/** Puts an item of the service in the place of another. */
export function moveChecklistItem(itemId: string, targetId: string): void {
  const { timelineOrder, reorderSlides } = useUnifiedStore.getState().timeline;
  const move = computeReorderMove(timelineOrder, itemId, targetId);
  if (!move) return;

  commitPendingTimelineHistory();
  reorderSlides(move.fromIndex, move.toIndex);
}

export function startChecklistAgain(): void {
  const { history } = useHeardVersesStore.getState();
  const { additions } = useServiceLedgerStore.getState();
  const restoreTicks = serviceLedger.clear();
  useHeardVersesStore.setState({ history: [], prompt: null });

  function undo(): void {
    restoreTicks();
    useServiceLedgerStore.setState({ additions });
    useHeardVersesStore.setState({ history });
  }
  offerUndo('The checklist starts again.', { undo });
}
