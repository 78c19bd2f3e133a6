import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { planItemOf, tickedIdsOf } from '@/utils/autopilot/servicePlan';
import { serviceLedger } from './ServiceLedgerClient';

/** For the end of listening, and for a start after one that ended while it listened: no item is "Now" any more. */
export function endFollowing(): void {
  if (useAutopilotControlStore.getState().isListening) return;
  const { timelineOrder, slides, groups } = useUnifiedStore.getState().timeline;

  for (const id of timelineOrder) {
    const group = groups.get(id);
    const item = group ?? slides.get(id);
    const planItem = item && planItemOf(item, slides);
    if (planItem) serviceLedger.endFollowing(planItem, tickedIdsOf(group, slides));
  }
}
