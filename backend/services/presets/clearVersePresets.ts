import type { UnifiedPresetDatabase } from '@backend/db/presetDb/UnifiedPresetDatabase';
import { createLogger } from '@backend/utils/logger';
import { runMigrationOnce } from '@backend/utils/runMigrationOnce';
import type { StoredPreset } from '@shared/bridge/preset';
import { listLayoutPages } from '@shared/presets/layouts/layoutPages';
import { normalizeLoadedPreset } from '@shared/presets/normalizeLoadedPreset';
import { errorFields } from '@shared/utils/errorName';
import { backUpLegacyPreset } from './bootstrapPresets';

const log = createLogger('clearVersePresets');

function isVersePresetWithoutCopyright(stored: StoredPreset): boolean {
  // A document without a contentTypes list is never a match, so it stays.
  if (!Array.isArray(stored.contentTypes) || !stored.contentTypes.includes('verse')) return false;

  // Normalising seeds the layouts a document lacks, and those do have the box.
  const { nodes, layouts } = normalizeLoadedPreset(stored);
  // A document without layouts of its own yields no pages here, and its top-level nodes alone
  // decide.
  const ownPages = listLayoutPages(layouts).filter(({ at }) =>
    Object.hasOwn(stored.layouts ?? {}, at.layout),
  );
  return ![...nodes, ...ownPages.flatMap((page) => page.nodes)].some(
    (node) => node.role === 'verse-copyright',
  );
}

/** Once for each installation, retires the early verse presets that cannot show a translation's notice. */
export async function clearVersePresets(library: UnifiedPresetDatabase): Promise<void> {
  await runMigrationOnce(library.userDataPath, 'verse-copyright-v1', async () => {
    for (const id of await library.files.listIds()) {
      const stored = library.files.load(id);
      if (!stored || !isVersePresetWithoutCopyright(stored)) continue;

      try {
        await backUpLegacyPreset(library, `${id}_no-copyright`, stored);
        await library.files.delete(id);
        library.invalidateLaunchSync();
      } catch (error) {
        log.error('Failed to process preset file', errorFields(error));
      }
    }
    return true;
  });
}
