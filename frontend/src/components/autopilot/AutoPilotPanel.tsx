import { PanelRightClose, PanelRightOpen, RotateCcw } from 'lucide-react';
import { EmptyState, IconButton, PanelHeader } from '@/components/ui';
import { useChecklistRows } from '@/hooks/autopilot/useChecklistRows';
import { startChecklistAgain } from '@/services/autopilot/checklistActions';
import { useServiceLedgerStore } from '@/stores/autopilot/serviceLedgerStore';
import {
  handleAIPanelToggle,
  selectIsAIPanelExpanded,
  usePanelLayoutStore,
} from '@/stores/workspace/panelLayoutStore';
import { ServiceChecklist } from './checklist/ServiceChecklist';
import { ListeningControl } from './ListeningControl';

/** Beside the strip the panel is a column that folds away; beside the grid it lies under the live preview. */
export function AutoPilotPanel({ isGrid }: { isGrid: boolean }) {
  const isExpanded = usePanelLayoutStore((layout) => isGrid || selectIsAIPanelExpanded(layout));
  const rows = useChecklistRows();
  const hasTicks = useServiceLedgerStore((ledger) => ledger.rows.size > 0);

  const canListen = Boolean(window.appAPI.cloudSettings?.relayUrl);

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
      <div className="grid justify-items-center gap-1 py-1.5">
        {toggle}
        {canListen && <ListeningControl compact />}
      </div>
    );
  }

  return (
    <section aria-label="AutoPilot" className="flex h-full flex-col">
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
      {canListen && <ListeningControl />}

      {rows.length > 0 ? (
        <ServiceChecklist rows={rows} isGrid={isGrid} />
      ) : (
        <EmptyState title="Your service plan will appear here." className="animate-fade-in" />
      )}
    </section>
  );
}
