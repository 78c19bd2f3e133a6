import type { LiveSlide } from '@shared/frames/liveSlide';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useServiceLedgerStore } from '@/stores/autopilot/serviceLedgerStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { planItemOf } from '@/utils/autopilot/servicePlan';
import { serviceLedger } from './ServiceLedgerClient';

/** Hears of every slide that reached the screens, and ticks off the song or passage that it belongs to. */
export function tickOffAiredSlide({ id, parentId }: LiveSlide): void {
  const { slides, groups } = useUnifiedStore.getState().timeline;
  const group = groups.get(parentId ?? '');
  const slide = slides.get(id ?? '');
  if (!slide || slide.parentId !== group?.id || !useServiceLedgerStore.getState().isLoaded) return;

  const item = planItemOf(group ?? slide, slides);
  if (!item) return;

  // While it listens, the song follower hears how far a song has come.
  if (!useAutopilotControlStore.getState().isListening) {
    const childIds = group?.childIds.filter((childId) => slides.has(childId)) ?? null;
    serviceLedger.markAired(item, slide.id, childIds);
  } else if (group) {
    serviceLedger.recordAiredChild(item, slide.id);
  }
}
