import type { MediaItem } from '@shared/media/mediaItem';
import { recordArrivedVideo } from '@/services/media/recordVideoProbe';
import { whenLibraryLoaded } from '@/services/media/whenLibraryLoaded';
import { useUnifiedStore } from '@/stores/unifiedStore';

function isUnmeasured({ type, audioCodec, broken, derivedFrom }: MediaItem): boolean {
  return type === 'video' && audioCodec === undefined && !broken && !derivedFrom;
}

async function measureEarlierArrivals(): Promise<void> {
  await whenLibraryLoaded();
  for (const item of useUnifiedStore.getState().media.items.filter(isUnmeasured))
    await recordArrivedVideo(item);
}

/**
 * For videos that come from the cloud, also during a show, when the queue rests: only one that is known to have sound plays
 * just once. Some have arrived before the page could hear of them.
 */
export function measureArrivedVideos(): void {
  window.mediaAPI.onMediaArrived((item) => void (isUnmeasured(item) && recordArrivedVideo(item)));
  void measureEarlierArrivals();
}
