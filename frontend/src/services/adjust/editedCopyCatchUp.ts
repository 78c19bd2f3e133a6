/*
 * Asks the media bridge which edited copies are still owed and makes them in sequence, tallying
 * what was made and what was skipped. A copy that fails is counted and passed over, whereas a
 * failure to get the list rejects the whole run. The caller supplies the stop test and the work to
 * do after a success, and reads from the result whether another run is due.
 */
import { orThrow } from '@shared/bridge/contract';
import type { OwedDerivedCopy } from '@shared/bridge/derivedMedia';
import { adjustRecipeId } from '@shared/media/adjust/adjustRecipe';
import { readImageAdjust } from '@shared/media/adjust/nodeAdjust';
import { findMediaItem } from '@/stores/media/mediaItems';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { saveEditedPhoto, saveEditedVideo } from './editedCopies';

interface CatchUpResult {
  made: number;
  skipped: number;
  waitingForCloudList: boolean;
  interrupted: boolean;
}

const logger = createRendererLogger('EditedCopies');

async function makeOwedEditedCopy(owed: OwedDerivedCopy): Promise<boolean> {
  const { kind, recipe, poster } = owed;
  const adjust = readImageAdjust(owed);
  const source = findMediaItem(useUnifiedStore.getState().media.items, adjust?.src);
  if (!adjust || !source || source.broken) return false;

  try {
    // The id is worked out again from the source and its adjustment, and only an exact match goes
    // on to be saved.
    if (recipe !== (await adjustRecipeId(source.id, adjust))) {
      logger.once(
        'derived-recipe-mismatch',
        'warn',
        'An edited copy was made by another app version; waiting for it',
      );
      return false;
    }

    if (kind === 'image') await saveEditedPhoto(source, adjust, { localOnly: true });
    else await saveEditedVideo(source, adjust, { localOnly: true, poster });

    return true;
  } catch {
    // The error ends here as a skipped copy, so the loop goes on to the next one.
    logger.throttle('derived-catch-up-failed', 60_000, 'warn', 'Could not make an edited copy', { kind });
    return false;
  }
}

/** Makes, one at a time, the edited copies that designs show and that this computer cannot get from elsewhere. */
export async function catchUpOwedEditedCopies(
  shouldStop: () => boolean,
  afterEach: () => Promise<void>,
): Promise<CatchUpResult> {
  const { owed, waitingForCloudList } = await orThrow(window.mediaAPI.listOwedDerivedMedia()).catch(
    (cause: unknown) => {
      throw new Error('Owed edited copies could not be listed', { cause });
    },
  );
  const result = { made: 0, skipped: 0, waitingForCloudList, interrupted: false };

  for (const copy of owed) {
    // Asked before a copy is begun, so one under way is finished first. With three owed and a stop
    // after the first success, the result is made 1, skipped 0, interrupted true.
    result.interrupted = shouldStop();
    if (result.interrupted) break;

    if (await makeOwedEditedCopy(copy)) {
      result.made += 1;
      await afterEach();
    } else {
      result.skipped += 1;
    }
  }

  if (result.made + result.skipped > 0) logger.debug('Edited copies caught up', result);
  return result;
}
