import type { LiveSlide } from '@shared/frames/liveSlide';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useServiceLedgerStore } from '@/stores/autopilot/serviceLedgerStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { planItemOf, tickedIdsOf } from '@/utils/autopilot/servicePlan';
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
    serviceLedger.markAired(item, slide.id, tickedIdsOf(group, slides));
  } else {
    serviceLedger.recordAired(item, group ? slide.id : null);
  }
}
