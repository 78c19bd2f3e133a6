import { recordSlideShown, type Showing } from '@/services/posts/serviceRecord';
import { commitKeyOf } from '@/stores/live/outputsSlice';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';

interface Presentation extends Showing {
  requestedAt: number;
}

const logger = createRendererLogger('Presenter');

/** The one presentation whose frames are staged and wait for the barrier. */
let pending: (Presentation & { key: string }) | null = null;

export function hasPendingPresentation(): boolean {
  return pending !== null;
}

/** Call it once the frames are dispatched. */
export function completeWhenShown(presentation: Presentation): void {
  const { outputs } = useUnifiedStore.getState();
  const key = commitKeyOf(outputs.staged);
  const superseded = pending;
  pending = null;

  if (superseded) logger.live('Slide advance superseded', { slideId: superseded.slideId });
  const showing = { ...presentation, operator: presentation.operator ?? superseded?.operator ?? null };

  if (key === undefined) {
    complete(showing);
    return;
  }

  pending = { ...showing, key };
  outputs.registerOnCommit('present-pipeline', (committedKey) => {
    if (pending?.key === committedKey) complete(pending);
  });
}

function complete({ requestedAt, slideId, operator, leaving }: Presentation): void {
  pending = null;

  logger.live('Slide presented', { slideId, elapsedMs: Math.round(performance.now() - requestedAt) });
  useUnifiedStore.getState().live.setPresenting(false);
  recordSlideShown({ slideId, operator, leaving });
}
