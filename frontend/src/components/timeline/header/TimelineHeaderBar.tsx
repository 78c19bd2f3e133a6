/*
 * Builds the service panel's header: slide count, loop player, scanning, transitions, undo and
 * redo. Its values come from four stores through narrow selectors, so the bar renders when a count
 * or flag changes and not with each edit. The loop player has two possible places, the header
 * itself or a row below it, and one flag rules both, so a single player is mounted at a time.
 */
import { countTimelineSlides } from '@shared/timeline/queries';
import { countOf } from '@shared/utils/countOf';
import { Redo2, ScanText, Undo2 } from 'lucide-react';
import { TransitionsButton } from '@/components/live/transitions/TransitionsButton';
import { IconButton, PanelHeader } from '@/components/ui';
import { redoEdit, undoEdit } from '@/services/timeline/undoEdit';
import { useAccountStore } from '@/stores/account/accountStore';
import { useGroupLoopStore } from '@/stores/timeline/view/groupLoopStore';
import { canRedoTimeline, canUndoTimeline, useTimelineHistory } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { GroupLoopPlayer } from './GroupLoopPlayer';

/**
 * Reads the store at the click, so the bar needs no subscription for it.
 */
const scanWithPhone = () => useUnifiedStore.getState().modals.setShowScanHandoffModal(true);

export function TimelineHeaderBar({ isGrid }: { isGrid: boolean }) {
  const slideCount = useUnifiedStore((state) => countTimelineSlides(state.timeline));
  const canUndo = useTimelineHistory(canUndoTimeline);
  // Scanning is offered only while the account has a selected seat.
  const hasSeat = useAccountStore((state) => state.selectedSeat !== null);
  const canRedo = useTimelineHistory(canRedoTimeline);

  // The grid's panel can be too narrow for a running loop beside the other controls.
  const hasLoopRow = useGroupLoopStore((loop) => isGrid && loop.activeGroupId !== null);

  // The row depends on the group id and the grid alone, so a paused loop keeps it for as long as
  // that id is set.
  return (
    <>
      <PanelHeader
        title="Service"
        detail={slideCount > 0 && <span className="@max-[440px]:hidden">{countOf(slideCount, 'slide')}</span>}
        className="[&>:last-child]:min-w-fit"
      >
        {!hasLoopRow && <GroupLoopPlayer />}
        {hasSeat && (
          <IconButton
            size="sm"
            icon={ScanText}
            label="Scan a printed order of service"
            onClick={scanWithPhone}
            className="@max-[440px]:hidden"
          />
        )}
        <TransitionsButton />
        <div className="flex gap-1">
          <IconButton
            size="sm"
            icon={Undo2}
            label="Undo last change"
            disabled={!canUndo}
            onClick={undoEdit}
          />
          <IconButton size="sm" icon={Redo2} label="Redo" disabled={!canRedo} onClick={redoEdit} />
        </div>
      </PanelHeader>
      {hasLoopRow && (
        <div className="flex shrink-0 justify-center border-b py-1.5">
          <GroupLoopPlayer />
        </div>
      )}
    </>
  );
}
