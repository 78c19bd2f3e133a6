import { libraryKeyOf, mediaAddressForSurface } from '@/stores/playback/renditions';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { loadableMediaUrl } from '@/utils/playback/mediaPaths';
import type { Presentable } from '@/utils/timeline/navigation/projection';

const KB = 1024;
const SETTLE_MS = 150;

/** How much of a file to read, by its distance from the current row in the direction of travel. */
const WARM_BYTES = [
  { distance: 0, video: 5120 * KB, photo: 64 * KB },
  { distance: 1, video: 2048 * KB, photo: 64 * KB },
  { distance: 2, video: 512 * KB, photo: 0 },
  { distance: 3, video: 512 * KB, photo: 0 },
  { distance: -1, video: 512 * KB, photo: 0 },
];

function mediaToPreloadFor({ originalSlide: slide, isChild }: Presentable) {
  if (!('relPath' in slide)) return undefined;

  const isMedia = slide.kind === 'media' || (isChild && slide.originalType === 'Media');
  const relPath = isMedia && libraryKeyOf(slide.relPath);
  return relPath ? ({ relPath, mediaType: slide.mediaType ?? 'photo' } as const) : undefined;
}

function readHead(relPath: string, bytes: number): void {
  const url = loadableMediaUrl(mediaAddressForSurface(relPath, { kind: 'output' }));

  // A file that cannot be read is reported when it is shown.
  fetch(url, { headers: { Range: `bytes=0-${bytes - 1}` }, priority: 'low' })
    .then((response) => response.arrayBuffer())
    .catch(() => {});
}

/** Reads the start of the media around the operator's position, so that a slow disk has it ready. */
export function keepNearbyMediaWarm(): () => void {
  let lastIndex = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function warm(): void {
    const { projection, currentKey } = useUnifiedStore.getState().navigation;
    const index = projection?.keyToIndex.get(currentKey ?? '');
    if (index === undefined) return;

    const direction = index < lastIndex ? -1 : 1;
    lastIndex = index;

    for (const { distance, ...bytes } of WARM_BYTES) {
      const row = projection?.items[index + distance * direction];
      const media = row && mediaToPreloadFor(row);
      if (media && bytes[media.mediaType] > 0) readHead(media.relPath, bytes[media.mediaType]);
    }
  }

  // The slide that is going live has the disk to itself first.
  const unsubscribe = useUnifiedStore.subscribe(
    (state) => state.navigation.currentKey,
    () => {
      clearTimeout(timer);
      timer = setTimeout(warm, SETTLE_MS);
    },
  );

  return () => {
    unsubscribe();
    clearTimeout(timer);
  };
}
