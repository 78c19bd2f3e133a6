import { selectLiveItemKind } from '@/stores/live/liveSelectors';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** Keeps the relay, which must not record songs, informed of whether one is on the screens. */
export function reportLiveItem(): (() => void) | undefined {
  if (!window.appAPI.cloudSettings?.relayUrl) return;

  return useUnifiedStore.subscribe(selectLiveItemKind, (kind) => void window.aiAPI.sendLiveItem(kind), {
    fireImmediately: true,
  });
}
