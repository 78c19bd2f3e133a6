/*
 * Lays out the AutoPilot panel in three shapes. Folded, it is a narrow strip of buttons; open
 * beside the strip, it has the microphone area above a checklist that can be resized; in the grid,
 * or where listening isn't configured, the checklist fills it. The panel layout store holds the
 * folded state and the chosen height, and a guide can unfold the panel by leaving a destination in
 * its own store.
 */
import { PanelRightClose, PanelRightOpen, RotateCcw } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { EmptyState, IconButton, PanelHeader } from '@/components/ui';
import { ResizeHandle } from '@/components/workspace/ResizeHandle';
import { useChecklistRows } from '@/hooks/autopilot/useChecklistRows';
import { useElementSize } from '@/hooks/workspace/useElementSize';
import { startChecklistAgain } from '@/services/autopilot/checklistActions';
import { useServiceLedgerStore } from '@/stores/autopilot/serviceLedgerStore';
import { useDestinationIntentStore } from '@/stores/guides/destinationIntentStore';
import {
  checklistResize,
  handleAIPanelToggle,
  selectIsAIPanelExpanded,
  usePanelLayoutStore,
} from '@/stores/workspace/panelLayoutStore';
import { checklistHeightFor } from '@/utils/workspace/panelSizes';
import { ServiceChecklist } from './checklist/ServiceChecklist';
import { FoldedMicButton, MicArea } from './microphone/MicArea';

/** Beside the strip the panel is a column that folds away; beside the grid it lies under the live preview. */
export function AutoPilotPanel({ isGrid }: { isGrid: boolean }) {
  // The grid overrules the stored state, so the panel can't be folded there and needs no toggle.
  const isExpanded = usePanelLayoutStore((layout) => isGrid || selectIsAIPanelExpanded(layout));
  // Without a relay address in the cloud settings there is no microphone control in any of the
  // shapes.
  const canListen = Boolean(window.appAPI.cloudSettings?.relayUrl);
  useOpeningByGuide();

  // Is false in the grid, which React renders as nothing, so it can be passed on as it is.
  const toggle = !isGrid && (
    <IconButton
      size="sm"
      icon={isExpanded ? PanelRightClose : PanelRightOpen}
      label={isExpanded ? 'Collapse panel' : 'Expand panel'}
      data-tour="aipanel.collapse"
      onClick={() => handleAIPanelToggle(!isExpanded)}
    />
  );
  if (!isExpanded) {
    return (
      // Notices keep off the anchor, and so off these buttons.
      <div data-tooltips-beside className="grid justify-items-center gap-1 py-1.5 [anchor-name:--mic-area]">
        {toggle}
        {canListen && <FoldedMicButton />}
      </div>
    );
  }

  // The split layout has its own header for the toggle. In the other one the checklist's header
  // carries it, and the microphone, if there is one, becomes a row beneath.
  return (
    <section aria-label="AutoPilot" className="flex h-full flex-col">
      {canListen && !isGrid ? (
        <>
          <PanelHeader title="AutoPilot">{toggle}</PanelHeader>
          <MicOverChecklist />
        </>
      ) : (
        <Checklist isGrid={isGrid} toggle={toggle} mic={canListen && <MicArea isRow />} />
      )}
    </section>
  );
}

/**
 * Called before the panel's early return, so a folded panel also notices that a guide wants it
 * open.
 */
function useOpeningByGuide(): void {
  const { pendingDestination, clearPending } = useDestinationIntentStore();

  useEffect(() => {
    // Destinations meant for others are left alone. One for this panel is cleared after it has
    // been acted on; if it stayed, the panel would be opened again the next time it mounts,
    // against the operator's choice.
    if (pendingDestination !== 'ai') return;
    handleAIPanelToggle(true);
    clearPending();
  }, [pendingDestination, clearPending]);
}

function MicOverChecklist() {
  const roomRef = useRef<HTMLDivElement>(null);
  // The height shared by the microphone, the handle and the checklist. It is measured on their
  // container, not on the checklist, so that dragging the handle doesn't change the measure it
  // depends on.
  const { height: room } = useElementSize(roomRef);
  // The chosen height is stored, but the one shown is worked out anew from the room there is. The
  // handle and the checklist must both use this result, or the handle would report a size that
  // isn't on screen.
  const height = usePanelLayoutStore((layout) => checklistHeightFor(layout.chosenChecklistHeight, room));

  return (
    <div ref={roomRef} className="flex min-h-0 flex-1 flex-col">
      <MicArea isRow={false} />
      <ResizeHandle
        label="Drag to resize the checklist"
        orientation="horizontal"
        size={height}
        begin={() => checklistResize(room)}
        dataTour="aipanel.checklist-resize"
        className="h-2 shrink-0"
      />
      <div style={{ height }} className="flex shrink-0 flex-col border-t">
        <Checklist isGrid={false} />
      </div>
    </div>
  );
}

function Checklist({ isGrid, toggle, mic }: { isGrid: boolean; toggle?: ReactNode; mic?: ReactNode }) {
  const rows = useChecklistRows();
  // Asks the ledger and not the plan, so the button to start again is there even when the list of
  // rows is empty but something is still recorded.
  const hasTicks = useServiceLedgerStore((ledger) => ledger.rows.size > 0);

  return (
    <>
      <PanelHeader title="Checklist" detail={rows.length > 0 && `(${rows.length})`}>
        {hasTicks && (
          <IconButton
            size="sm"
            icon={RotateCcw}
            label="Start the checklist again"
            onClick={startChecklistAgain}
          />
        )}
        {toggle}
      </PanelHeader>
      {mic}
      {rows.length > 0 ? (
        <ServiceChecklist rows={rows} isGrid={isGrid} />
      ) : (
        <EmptyState title="Your service plan will appear here." className="animate-fade-in" />
      )}
    </>
  );
}
