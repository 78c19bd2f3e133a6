import { useUnifiedStore } from '@/stores/unifiedStore';
import { planItemOf, tickedIdsOf } from '@/utils/autopilot/servicePlan';
import { isFollowing } from './isFollowing';
import { serviceLedger } from './ServiceLedgerClient';

/**
 * For when nobody listens any more, or the relay is out of reach, and for a start after a run that ended while it
 * listened: no item is "Now" any more.
 */
export function endFollowing(): void {
  if (isFollowing()) return;
  const { timelineOrder, slides, groups } = useUnifiedStore.getState().timeline;

  for (const id of timelineOrder) {
    const group = groups.get(id);
    const item = group ?? slides.get(id);
    const planItem = item && planItemOf(item, slides);
    if (planItem) serviceLedger.endFollowing(planItem, tickedIdsOf(group, slides));
  }
}
