import { createLogger } from '@backend/utils/logger';
import { errorFields } from '@shared/utils/errorName';
import type { MediaLocalSupply } from '../media/access/cloudSupply';
import { syncEngines } from './controls/syncEngines';

// What the rest of the program tells media sync. Whatever happens there, no caller fails or waits for it.

const logger = createLogger('mediaSyncHooks');

type MediaEngine = NonNullable<typeof syncEngines.media>['engine'];

function tell(notice: (engine: MediaEngine) => void): void {
  try {
    if (syncEngines.media) notice(syncEngines.media.engine);
  } catch (error) {
    logger.warn('Media sync notification threw', errorFields(error));
  }
}

export function notifyMediaImported(localId: string): void {
  tell((engine) => engine.notifyMediaImported(localId));
}

/** Somebody has imported the item, perhaps once more. */
export function notifyMediaChosen(localId: string): void {
  tell((engine) => engine.notifyMediaChosen(localId));
}

export function notifyMediaThumbReady(localId: string): void {
  tell((engine) => engine.notifyMediaThumbReady(localId));
}

export function notifyMediaProxyReady(localId: string): void {
  tell((engine) => engine.notifyMediaProxyReady(localId));
}

export function notifyMediaDisplayChanged(localId: string, options: { onlyIfUnset: boolean }): void {
  tell((engine) => engine.notifyMediaDisplayChanged(localId, options));
}

/** The item has been deleted for the whole church, past its undo window. */
export function notifyMediaDeleted(localId: string): void {
  tell((engine) => engine.notifyMediaDeleted(localId));
}

/** The item has left this computer only, without anybody's wish to delete its file. */
export function notifyMediaLost(localId: string): void {
  tell((engine) => engine.notifyMediaLost(localId));
}

/** Files are missing from their folders, or are back there from Recently Deleted. */
export function notifyMediaMoved(): void {
  tell((engine) => engine.notifyMediaMoved());
}

/** The service, a song or a design may show other files now. */
export function notifyMediaPinsChanged(): void {
  tell((engine) => engine.notifyPinsMayHaveChanged());
}

/** The show is over, so transfers that were held back may go on. */
export function notifyPresentationEnded(): void {
  tell((engine) => engine.notifyPresentationEnded());
}

/** Whether the church's cloud holds an edited copy; "unknown" until its list has arrived. */
export type CloudCopyState = 'present' | 'absent' | 'unknown';

export function cloudDerivedCopyState(recipe: string): CloudCopyState {
  return syncEngines.media?.engine.cloudDerivedCopyState(recipe) ?? 'absent';
}

/** Null without a sync engine. */
export function getMediaLocalSupply(): MediaLocalSupply | null {
  return syncEngines.media?.engine.getLocalSupply() ?? null;
}
