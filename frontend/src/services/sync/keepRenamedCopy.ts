import type { LibraryBodyKind } from '@cloud/sync/limits';
import { errorFields } from '@shared/utils/errorName';
import { useCloudSyncStatusStore } from '@/stores/sync/cloudSyncStatusStore';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('SyncActions');

/**
 * To be called before an item gets its new name. The copy that a clash has left is up for review until somebody gives it
 * a name of its own, which also tells the church's other computers that both are kept.
 */
export async function keepRenamedCopy(kind: LibraryBodyKind, id: string): Promise<void> {
  if (useCloudSyncStatusStore.getState().items.get(`${kind}:${id}`)?.status !== 'conflict') return;

  try {
    await window.librarySyncAPI.keepBothConflict(kind, id);
  } catch (error) {
    logger.warn('The copy stays marked for review', errorFields(error));
  }
}
