import type { ChecklistEntry } from '@cloud/sync/timeline';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { planItemOf } from '@/utils/autopilot/servicePlan';
import { endFollowing } from './endFollowing';
import { serviceLedger } from './ServiceLedgerClient';

/** Joins the ticks that came with a service to those of this computer. Items that the service lacks are left out. */
export function mergeCloudChecklist(checklist: readonly ChecklistEntry[]): void {
  const { slides, groups } = useUnifiedStore.getState().timeline;

  for (const entry of checklist) {
    const item = groups.get(entry.itemId) ?? slides.get(entry.itemId);
    const planItem = item && planItemOf(item, slides);
    if (planItem?.groupId === entry.groupId) serviceLedger.mergeFromCloud(planItem, entry);
  }
  // The other computer may have left an item as "Now".
  endFollowing();
}
