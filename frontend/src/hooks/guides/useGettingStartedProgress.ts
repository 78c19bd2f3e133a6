import { useSyncExternalStore } from 'react';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import type { UnifiedState } from '@/stores/unifiedState';
import { useUnifiedStore } from '@/stores/unifiedStore';

const hasSongs = () => SongLibraryClient.getVisibleSongs().length > 0;

/** What came with the program's sample service is not the operator's own work. */
function hasOwnVerse({ timeline, settings }: UnifiedState): boolean {
  const sample = settings.guides.sampleServiceItemIds;
  return timeline.slides
    .values()
    .some(({ id, kind }) => (kind === 'verse' || kind === 'passage') && !sample.includes(id));
}

function hasOwnItem({ timeline, settings }: UnifiedState): boolean {
  return timeline.timelineOrder.some((id) => !settings.guides.sampleServiceItemIds.includes(id));
}

/** Which of the first tasks the operator has done. */
export function useGettingStartedProgress() {
  const done = {
    screen: useDisplaysStore(({ outputs }) => outputs.some(({ role }) => role === 'MAIN')),
    songs: useSyncExternalStore(SongLibraryClient.subscribe, hasSongs),
    verse: useUnifiedStore(hasOwnVerse),
    service: useUnifiedStore(hasOwnItem),
    practice: useUnifiedStore(({ settings }) => settings.guides.hasPresentedOnce),
  };
  const doneCount = Object.values(done).filter(Boolean).length;
  const total = Object.keys(done).length;

  return { done, doneCount, total, complete: doneCount === total };
}
