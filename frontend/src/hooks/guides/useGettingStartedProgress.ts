/*
 * Works out the getting-started checklist from the stores on each render, so no task is ticked off
 * by hand. The flags come from the outputs, the visible songs, the timeline and the guide
 * settings, and the counts are taken from the flags.
 */
import { useMemo, useSyncExternalStore } from 'react';
import { hasOwnItems } from '@/services/sampleService/hasOwnItems';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

/**
 * The snapshot is a plain boolean, so a change in the library causes a render only when the answer
 * flips.
 */
const hasSongs = () => SongLibraryClient.getVisibleSongs().length > 0;

/** Whether the service holds something, and a verse, that did not come with the program's sample service. */
function useOwnService() {
  const slides = useUnifiedStore(({ timeline }) => timeline.slides);
  const order = useUnifiedStore(({ timeline }) => timeline.timelineOrder);
  const sample = useUnifiedStore(({ settings }) => settings.guides.sampleServiceItemIds);

  return useMemo(() => {
    const isVerse = (kind: string) => kind === 'verse' || kind === 'passage';
    return {
      verse: slides.values().some(({ id, kind }) => isVerse(kind) && !sample.includes(id)),
      service: hasOwnItems(order, sample),
    };
  }, [slides, order, sample]);
}

/** Which of the first tasks the operator has done. */
export function useGettingStartedProgress() {
  const done = {
    screen: useDisplaysStore(({ outputs }) => outputs.some(({ role }) => role === 'MAIN')),
    songs: useSyncExternalStore(SongLibraryClient.subscribe, hasSongs),
    ...useOwnService(),
    practice: useUnifiedStore(({ settings }) => settings.guides.hasPresentedOnce),
  };
  // With only a screen and songs in place this gives 2 of 5. A flag added to done raises the total
  // by itself.
  const doneCount = Object.values(done).filter(Boolean).length;
  const total = Object.keys(done).length;

  return { done, doneCount, total, complete: doneCount === total };
}
