import { isVideoNode } from '@shared/frames/backgroundNode';
import { ChangeListeners } from '@shared/utils/ChangeListeners';
import { effectiveBackgroundCrossfadeMs, useTransitionsStore } from '@/stores/live/transitionsStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { picturePathsOf } from './frameResources';

/** The browser keeps about 15 MiB for each: the picture, and its copies in the sizes of screens and previews. */
const MANY_PICTURES = 6;

/**
 * After a fade. Past the look-ahead of a change and, with fades of less than half a second, short of the next step of the
 * fastest loop.
 */
const REST_MS = 1500;

const logger = createRendererLogger('PictureMemory');
const releaseListeners = new ChangeListeners();

/** Calls back once the browser has dropped its decoded pictures, those made ready for the next slides included. */
export function onPicturesReleased(listener: () => void): () => void {
  return releaseListeners.add(listener);
}

const nodesOnAir = () =>
  Object.values(useUnifiedStore.getState().outputs.frames).flatMap((frame) => frame?.nodes ?? []);

/** Pictures that stand still cannot stutter. */
function isStill(): boolean {
  const { staged } = useUnifiedStore.getState().outputs;
  return !Object.values(staged).some(Boolean) && !nodesOnAir().some(isVideoNode);
}

function fadeMs(): number {
  const transitions = useTransitionsStore.getState();
  return Math.max(transitions.durationMs, effectiveBackgroundCrossfadeMs(transitions));
}

/**
 * The browser would keep half a gigabyte of pictures that it has decoded. Has it drop them whenever many have been
 * shown and the operator rests on a slide: a step that came right after would have to decode its picture anew.
 */
export function keepPictureMemoryLow(): () => void {
  let picturesShown = 0;
  let lastPictures = '';
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function releasePictures(): Promise<void> {
    if (picturesShown < MANY_PICTURES || !isStill()) return;

    picturesShown = 0;
    try {
      await window.appAPI.system.releaseCaches();
    } catch (error) {
      logger.warn('The browser could not be asked for memory', error);
    }
    releaseListeners.notify();
  }

  const unsubscribe = useUnifiedStore.subscribe(
    ({ outputs }) => outputs.frames,
    () => {
      const pictures = picturePathsOf(nodesOnAir()).join();
      if (pictures !== '' && pictures !== lastPictures) picturesShown += 1;
      lastPictures = pictures;

      clearTimeout(timer);
      timer = setTimeout(releasePictures, fadeMs() + REST_MS);
    },
  );

  return () => {
    unsubscribe();
    clearTimeout(timer);
  };
}
