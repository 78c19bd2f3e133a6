import type { LiveSlide } from '@shared/frames/liveSlide';
import { useServiceLedgerStore } from '@/stores/autopilot/serviceLedgerStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { planItemOf, tickedIdsOf } from '@/utils/autopilot/servicePlan';
import { isFollowing } from './isFollowing';
import { serviceLedger } from './ServiceLedgerClient';

/** Hears of every slide that reached the screens, and ticks off the song or passage that it belongs to. */
export function tickOffAiredSlide({ id, parentId }: LiveSlide): void {
  const { slides, groups } = useUnifiedStore.getState().timeline;
  const group = groups.get(parentId ?? '');
  const slide = slides.get(id ?? '');
  if (!slide || slide.parentId !== group?.id || !useServiceLedgerStore.getState().isLoaded) return;

  const item = planItemOf(group ?? slide, slides);
  if (!item) return;

  if (!isFollowing()) {
    serviceLedger.markAired(item, slide.id, tickedIdsOf(group, slides));
  } else {
    serviceLedger.recordAired(item, group ? slide.id : null);
  }
}
