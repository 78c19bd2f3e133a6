import type { SlideV3 } from '@shared/timeline/slide';
import { isHeldByOperator } from '@/services/autopilot/isHeldByOperator';
import { selectLiveCard } from '@/stores/timeline/view/liveCard';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { isAhead } from '@/utils/autopilot/follower/isAhead';

const COOLDOWN_MS = 5000;

/** Keeps the song follower from hurrying through the service, and from going back in it. */
export class AdvanceGuard {
  /** The item that the operator or the follower was in last. Ticks tell nothing of that: they may be the rehearsal's. */
  private reachedItemId: string | null = null;
  private lastAdvanceAt = Number.NEGATIVE_INFINITY;

  /** Why the follower may not begin an item with this slide now, if so. */
  evaluate(slide: SlideV3): 'cooldown' | 'backward' | null {
    if (isHeldByOperator() || performance.now() - this.lastAdvanceAt < COOLDOWN_MS) return 'cooldown';

    const state = useUnifiedStore.getState();
    const progress = { itemId: this.reachedItemId, liveSlide: selectLiveCard(state) };
    return isAhead(slide, progress, state.timeline) ? null : 'backward';
  }

  recordReached({ id, parentId }: SlideV3): void {
    this.reachedItemId = parentId ?? id;
  }

  recordAdvance(slide: SlideV3): void {
    this.recordReached(slide);
    this.lastAdvanceAt = performance.now();
  }
}
