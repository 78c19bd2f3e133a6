/*
 * Brings the preset packs from the database into the unified store, after moving any that an older
 * record in local storage still holds. The move comes first, so that the list read afterwards
 * already contains the moved packs. A failed move does not stop the loading.
 */
import type { PresetPack } from '@shared/presets/packs/presetPack';
import { errorMessage } from '@shared/utils/errorName';
import { isRecord } from '@shared/utils/isRecord';
import { z } from 'zod';
import { slicePatcher } from '@/stores/slicePatcher';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';

const OLD_RECORD_KEY = 'preset-pack-store';
const MOVED_FLAG_KEY = 'preset-packs-moved-to-database';

const log = createRendererLogger('PresetPacks');

/** The old record kept its times as text, and called the later one `modifiedAt`. */
type OldPack = Omit<PresetPack, 'createdAt'> & { createdAt?: string; modifiedAt?: string };

const oldRecordSchema = z.object({
  state: z.object({ packs: z.array(z.custom<OldPack>(isRecord)).default([]) }),
});

function fromOldPack({ createdAt = '', modifiedAt = '', ...pack }: OldPack): PresetPack {
  // Turns '1970-01-01T00:00:01Z' into 1000. Text that is missing or no date parses to NaN, which
  // becomes undefined.
  return {
    ...pack,
    createdAt: Date.parse(createdAt) || undefined,
    updatedAt: Date.parse(modifiedAt) || undefined,
  };
}

/** Packs used to live in local storage. A record that is unreadable stays there, but is tried only once. */
async function moveOldPacksOnce(): Promise<void> {
  const stored = localStorage.getItem(OLD_RECORD_KEY);
  if (stored === null || localStorage.getItem(MOVED_FLAG_KEY) === 'true') return;

  let packs: OldPack[];
  try {
    packs = oldRecordSchema.parse(JSON.parse(stored)).state.packs;
  } catch (error) {
    log.warn('JSON parse failed for presetPackStore:migration:', error);
    // Set before the error goes on, so the next start does not stumble over the same record again.
    localStorage.setItem(MOVED_FLAG_KEY, 'true');
    throw error;
  }

  const answer = await window.appAPI.presets.bulkSavePacks(packs.map(fromOldPack));
  // Neither the record nor the flag has been touched yet, so a refused save is tried again at the
  // next call.
  if (!answer.success) throw new Error(answer.error);

  localStorage.removeItem(OLD_RECORD_KEY);
  localStorage.setItem(MOVED_FLAG_KEY, 'true');
}

/** Loads the packs into the store. Never rejects. */
export async function hydrateFromBackend(): Promise<void> {
  const patch = slicePatcher(useUnifiedStore.setState, 'presetPacks');
  patch({ isLoading: true, error: null });

  await moveOldPacksOnce().catch((error) => {
    log.error('[MIGRATION] Failed to migrate packs', error);
    // This message outlives a successful load, since the patch with the packs leaves the error as
    // it is.
    patch({ error: 'Migration failed' });
  });

  try {
    const answer = await window.appAPI.presets.listPacks();
    if (!answer.success) throw new Error(answer.error || 'Failed to load packs');
    patch({ packs: answer.packs });
  } catch (error) {
    log.error('Failed to load packs:', error);
    patch({ error: errorMessage(error) });
  }
  // Reached after a failure too, so isInitialized means that loading was tried, and the error
  // field tells whether it worked.
  patch({ isLoading: false, isInitialized: true });
}
