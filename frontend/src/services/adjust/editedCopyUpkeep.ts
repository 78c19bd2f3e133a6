/*
 * Runs the upkeep in a fixed order: wait for the library, watch for copies becoming ready, remove
 * the unused ones, then make the owed ones. The last step repeats every minute until a run is
 * neither interrupted nor waiting for the cloud list.
 */
import { orThrow } from '@shared/bridge/contract';
import { sleep } from '@shared/utils/sleep';
import { isPresentingLive } from '@/services/live/isPresentingLive';
import { whenLibraryLoaded } from '@/services/media/whenLibraryLoaded';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { reportLabelledError } from '@/utils/errorReporting';
import { catchUpOwedEditedCopies } from './editedCopyCatchUp';
import { watchEditedCopyReadiness } from './editedCopyReadiness';

const START_DELAY_MS = 3000;
const PAUSE_BETWEEN_COPIES_MS = 250;
const RETRY_DELAY_MS = 60_000;

async function removeUnusedCopies(): Promise<void> {
  const { removed } = await orThrow(window.mediaAPI.cleanupDerivedMedia());

  if (removed.length > 0) useUnifiedStore.getState().media.removeMultipleMedia(removed);
}

/** Once for each page: drops the edited copies that nothing shows, and makes those that are missing. */
export async function keepEditedCopiesInStep(): Promise<void> {
  await whenLibraryLoaded();
  // Begun before any copy is made, so that the watch has a baseline to see the new ones against.
  watchEditedCopyReadiness();

  await sleep(START_DELAY_MS);
  // A failed cleanup is reported and does not keep the missing copies from being made.
  await removeUnusedCopies().catch((error) => reportLabelledError('EditedCopies.cleanup', error));

  while (true) {
    const run = await catchUpOwedEditedCopies(isPresentingLive, () => sleep(PAUSE_BETWEEN_COPIES_MS));
    if (!run.interrupted && !run.waitingForCloudList) return;

    await sleep(RETRY_DELAY_MS);
  }
}
