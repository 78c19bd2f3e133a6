import type { StoredPreset } from '@shared/bridge/preset';
import type { PresetDocument } from '@shared/presets/document';
import { errorMessage } from '@shared/utils/errorName';
import { isRecord } from '@shared/utils/isRecord';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { canonicalConfidencePresets } from '@/utils/stage/canonicalPresets';
import { confidencePresetToPresetData } from '@/utils/stage/confidencePreset';

interface SeedingResult {
  /** Names. */
  seeded: string[];
  /** Ids of the presets that matched already. */
  skipped: string[];
  errors: string[];
}

const logger = createRendererLogger('ConfidencePresets');

/** Deep equality in which a member without a value counts as absent, as it is after a trip through JSON. */
function deepEqualDefined(a: unknown, b: unknown): boolean {
  if (Array.isArray(a) && Array.isArray(b)) {
    return a.length === b.length && a.every((element, index) => deepEqualDefined(element, b[index]));
  }
  if (!isRecord(a) || !isRecord(b)) return a === b;

  return Object.keys({ ...a, ...b }).every((key) => deepEqualDefined(a[key], b[key]));
}

/** Whatever saving adds to a document, such as its dates, makes no difference. */
function matches(stored: StoredPreset, canonical: PresetDocument): boolean {
  return Object.entries(canonical).every(([key, value]) => deepEqualDefined(stored[key], value));
}

async function seedConfidencePresets(): Promise<SeedingResult> {
  const { presets } = window.appAPI;
  const result: SeedingResult = { seeded: [], skipped: [], errors: [] };

  function noteFailure(message: string, { name }: PresetDocument, error: string) {
    logger.error(message, error, { name });
    result.errors.push(`${name}: ${error}`);
  }

  for (const canonical of canonicalConfidencePresets.map(confidencePresetToPresetData)) {
    try {
      const isListed = usePresetStore.getState().catalog.some(({ id }) => id === canonical.id);
      const stored = isListed ? await presets.load(canonical.id) : null;
      if (stored?.success && matches(stored.preset, canonical)) {
        result.skipped.push(canonical.id);
        continue;
      }

      const saved = await presets.save(canonical);
      if (saved.success) result.seeded.push(canonical.name);
      else noteFailure('Failed to seed confidence preset:', canonical, saved.error);
    } catch (error) {
      noteFailure('Error seeding confidence preset:', canonical, errorMessage(error));
    }
  }
  return result;
}

/** Other stage displays go to the trash, from where they can be had back. Answers how many went. */
async function deduplicateConfidencePresets(): Promise<number> {
  const canonicalIds = canonicalConfidencePresets.map(({ id }) => id);
  const others = usePresetStore
    .getState()
    .catalog.filter(({ id, category }) => category === 'confidence' && !canonicalIds.includes(id));
  let removed = 0;

  for (const { id } of others) {
    const reply = await window.appAPI.preset.trash(id).catch((error) => ({ success: false, error }));

    if (reply.success) removed++;
    else logger.warn('Failed to remove duplicate:', { id, error: reply.error });
  }

  if (removed > 0) logger.info(`Removed ${removed} non-canonical confidence presets`);
  return removed;
}

function configureConfidencePresetsInSettings(): void {
  const presetMapping = Object.fromEntries(
    canonicalConfidencePresets.map(({ targetType, id }) => [targetType, id]),
  );
  const wanted = { presetMapping, defaultPresetId: presetMapping.verse ?? null };
  const { confidenceMonitor, updateConfidenceSettings } = useUnifiedStore.getState().settings;
  if (deepEqualDefined(confidenceMonitor, { ...confidenceMonitor, ...wanted })) return;

  updateConfidenceSettings(wanted);
  logger.info('Confidence monitor settings configured with canonical IDs');
}

/** Brings the library and the settings in line with the stage displays that the program ships. */
export async function restoreCanonicalConfidencePresets(): Promise<void> {
  const removed = await deduplicateConfidencePresets();
  const { seeded, skipped, errors } = await seedConfidencePresets();

  logger.info('Confidence preset seeding complete:', { seeded: seeded.length, skipped: skipped.length });
  if (errors.length > 0) logger.warn('Some confidence presets failed to seed:', { errors });

  const { refresh, reloadCachedPresets, getPreset } = usePresetStore.getState();
  if (removed > 0 || seeded.length > 0) await refresh().then(reloadCachedPresets);

  // Loaded ahead, so that the stage never goes dark between two kinds of content.
  await Promise.all(canonicalConfidencePresets.map(({ id }) => getPreset(id)));
  configureConfidencePresetsInSettings();
}
