/*
 * Gathers the timeline, the ledger and the heard verses from three stores and has them built into
 * the rows of the checklist.
 */
import { useMemo } from 'react';
import { useHeardVersesStore } from '@/stores/autopilot/heardVersesStore';
import { useServiceLedgerStore } from '@/stores/autopilot/serviceLedgerStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { buildChecklistRows, type ChecklistRow } from '@/utils/autopilot/checklistRows';

export function useChecklistRows(): ChecklistRow[] {
  const timelineOrder = useUnifiedStore((state) => state.timeline.timelineOrder);
  const slides = useUnifiedStore((state) => state.timeline.slides);
  const groups = useUnifiedStore((state) => state.timeline.groups);
  const { rows: ledgerRows, additions } = useServiceLedgerStore();
  const history = useHeardVersesStore((heard) => heard.history);
  // Only the id is selected, so other changes to the prompt cause no render through this line.
  const promptedId = useHeardVersesStore((heard) => heard.prompt?.entryId);

  // The rows keep their identity until one of these inputs changes, even if the component renders
  // for another reason.
  return useMemo(
    () =>
      buildChecklistRows({
        timeline: { timelineOrder, slides, groups },
        ledgerRows,
        history,
        promptedId,
        additions,
      }),
    [timelineOrder, slides, groups, ledgerRows, history, promptedId, additions],
  );
}
