import type { LiveItemKind } from '@cloud/autopilot/clientFrames';
import { orThrow } from '@shared/bridge/contract';
import { errorFields } from '@shared/utils/errorName';
import { sleep } from '@shared/utils/sleep';
import { selectLiveItemKind } from '@/stores/live/liveSelectors';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';

const LIVE_ITEM_UPLINK_RETRY_DELAYS = [2000, 10_000, 30_000];

const logger = createRendererLogger('LiveItemUplink');

/** Keeps the relay, which must not record songs, informed of whether one is on the screens. */
export function reportLiveItem(): (() => void) | undefined {
  if (!window.appAPI.cloudSettings?.relayUrl) return;
  let latest = {};

  async function report(kind: LiveItemKind): Promise<void> {
    const news = { kind };
    latest = news;
    for (const delay of [0, ...LIVE_ITEM_UPLINK_RETRY_DELAYS]) {
      if (delay > 0) await sleep(delay);
      if (latest !== news) return;
      try {
        await orThrow(window.aiAPI.sendLiveItem(kind));
        return;
      } catch (error) {
        logger.warn('What is on the screens could not be told', errorFields(error));
      }
    }
  }

  const unsubscribe = useUnifiedStore.subscribe(selectLiveItemKind, (kind) => void report(kind), {
    fireImmediately: true,
  });
  return () => {
    latest = {};
    unsubscribe();
  };
}
