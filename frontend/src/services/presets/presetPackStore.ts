/*
 * Creates, changes and deletes preset packs, resolves a pack to its loaded presets, and copies its
 * tokens into them. Writes of a pack go through one helper that waits for the database before the
 * store is patched, and failures come back as an outcome with an error text. Adding and removing a
 * variant changes the pack first and then the membership noted in the preset. Resolved packs are
 * cached in the store, so whatever alters a pack or its presets here has to invalidate its entry.
 */
import type { Result } from '@shared/bridge/contract';
import { isBuiltInPresetId } from '@shared/presets/builtIn/builtInIds';
import type { PackMembership } from '@shared/presets/document';
import { PACK_VARIANT_TYPES, type PackVariantType, type PresetPack } from '@shared/presets/packs/presetPack';
import { deriveTokensFromPreset, writeTokensIntoPreset } from '@shared/presets/packs/presetTokens';
import { errorMessage } from '@shared/utils/errorName';
import { randomTag } from '@shared/utils/randomTag';
import type { ResolvedPack } from '@/stores/presets/presetPacksSlice';
import { type Outcome, READ_ONLY_PRESET_MESSAGE } from '@/stores/presets/presetState';
import { usePresetStore } from '@/stores/presets/presetStore';
import { slicePatcher } from '@/stores/slicePatcher';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';

const PACK_NOT_FOUND = { success: false, error: 'Pack not found' } as const;

const log = createRendererLogger('PresetPacks');

const patch = slicePatcher(useUnifiedStore.setState, 'presetPacks');
/**
 * Reads the state anew at each call, which matters after an await, when an object taken earlier
 * may be out of date.
 */
const slice = () => useUnifiedStore.getState().presetPacks;
const presets = () => usePresetStore.getState();

/** The page shows a change only once the database has taken it. */
async function commit(
  verb: 'create' | 'update' | 'delete',
  write: Promise<Result>,
  apply: () => void,
): Promise<Outcome> {
  try {
    // The request is already under way when it is passed in. A refusal is turned into an error
    // here, so it is logged and answered in the same way as a rejected call.
    const answer = await write;
    if (!answer.success) throw new Error(answer.error);
  } catch (error) {
    log.error(`Failed to ${verb} pack:`, error);
    return { success: false, error: errorMessage(error) };
  }

  apply();
  return { success: true };
}

/** The pack's own list of variants is what counts, so a failure here does not fail the operation. */
async function setMembership(presetId: string, packMembership: PackMembership | undefined): Promise<void> {
  // Undefined clears the membership, and this wording is just for the log.
  const step = packMembership ? 'update preset with' : 'clear preset';

  await presets()
    .updatePreset(presetId, { packMembership })
    .catch((error) => log.warn(`Failed to ${step} packMembership (non-fatal):`, error));
}

/** Changes to the preset packs. None of them rejects. */
export const presetPackStore = {
  async createPack(
    fields: Omit<PresetPack, 'id' | 'createdAt' | 'updatedAt'>,
  ): Promise<Outcome<{ packId: string }>> {
    // One reading of the clock serves the id and both times, so a new pack has equal createdAt and
    // updatedAt.
    const now = Date.now();
    const pack = {
      ...fields,
      id: `pack-${now}-${randomTag(9)}`,
      createdAt: now,
      updatedAt: now,
    };

    const outcome = await commit('create', window.appAPI.presets.createPack(pack), () =>
      patch(({ packs }) => ({ packs: [...packs, pack] })),
    );
    return outcome.success ? { success: true, packId: pack.id } : outcome;
  },

  updatePack(id: string, changes: Partial<PresetPack>): Promise<Outcome> {
    return commit('update', window.appAPI.presets.updatePack(id, changes), () => {
      // The id and updatedAt come after the changes, so neither can be overwritten by what the
      // caller passes in.
      patch(({ packs }) => ({
        packs: packs.map((pack) =>
          pack.id === id ? { ...pack, ...changes, id, updatedAt: Date.now() } : pack,
        ),
      }));
      // The cached entry holds the old name, tokens and variants, and would go on being served by
      // loadResolvedPack.
      slice().invalidatePack(id);
    });
  },

  deletePack(id: string): Promise<Outcome> {
    return commit('delete', window.appAPI.presets.deletePack(id), () => {
      // A selection that points to the deleted pack is cleared in the same patch, so no state in
      // between names a pack that is gone.
      patch(({ packs, selectedPackId }) => ({
        packs: packs.filter((pack) => pack.id !== id),
        selectedPackId: selectedPackId === id ? null : selectedPackId,
      }));
      slice().invalidatePack(id);
    });
  },

  /** Null for an unknown pack, and for one whose default preset cannot be loaded. */
  async loadResolvedPack(id: string): Promise<ResolvedPack | null> {
    const pack = slice().getPack(id);
    const known = slice().resolvedPacks.get(id);
    if (known) return known;
    if (!pack) {
      log.warn('Pack not found:', id);
      return null;
    }

    // Variants are loaded one after another. One that is not set or cannot be loaded is left out,
    // and the default is the single one that the result cannot do without.
    const resolved: ResolvedPack = { id, name: pack.name, tokens: pack.tokens, variants: {} };
    for (const type of PACK_VARIANT_TYPES) {
      const presetId = pack.variants?.[type];
      const preset = presetId && (await presets().getPreset(presetId));
      if (preset) resolved.variants[type] = preset;
    }
    if (!resolved.variants.default) {
      log.error('Default variant not loaded for pack:', id);
      return null;
    }

    // A new map lets subscribers see the change. Failures are not kept, so the next call tries to
    // load the pack again.
    patch(({ resolvedPacks }) => ({ resolvedPacks: new Map(resolvedPacks).set(id, resolved) }));
    return resolved;
  },

  /** Writes the pack's tokens into the bound text of its presets. */
  async propagateTokens(id: string): Promise<Outcome & { updatedCount: number }> {
    const pack = slice().getPack(id);
    if (!pack) return { ...PACK_NOT_FOUND, updatedCount: 0 };

    const errors: string[] = [];
    let updatedCount = 0;
    // The set writes a preset once even if it fills several roles: with main as both default and
    // stream, there is one update and the count is 1.
    for (const presetId of new Set(Object.values(pack.variants ?? {}))) {
      const preset = await presets().getPreset(presetId);
      const changes = preset && writeTokensIntoPreset(preset, pack.tokens);
      if (!preset) errors.push(`Failed to load preset: ${presetId}`);
      // No changes means that the preset could not be loaded, which is noted above, or that it has
      // nothing to write, which is neither an error nor counted.
      if (!changes) continue;

      try {
        await presets().updatePreset(presetId, changes);
        updatedCount += 1;
      } catch {
        errors.push(`Failed to update preset: ${presetId}`);
      }
    }

    // Done even after errors, because some of the presets may have been updated before another one
    // failed.
    slice().invalidatePack(id);
    if (errors.length === 0) return { success: true, updatedCount };

    log.warn('Token propagation completed with errors:', errors);
    // The count stands beside the error: if two presets are updated and a third cannot be loaded,
    // the answer is a failure with an updatedCount of 2.
    return { success: false, updatedCount, error: errors.join('; ') };
  },

  async createPackFromPreset(
    presetId: string,
    name: string,
    contentType: string,
  ): Promise<Outcome<{ packId: string }>> {
    const preset = await presets().getPreset(presetId);
    if (!preset) return { success: false, error: 'Failed to load source preset' };

    // The source preset becomes the default variant as well, which gives the new pack the one
    // variant that resolving it requires.
    return presetPackStore.createPack({
      name,
      contentType,
      version: '1.0',
      tokens: deriveTokensFromPreset(preset),
      sourceVariantId: presetId,
      variants: { default: presetId },
    });
  },

  async addVariantToPack(packId: string, variantType: PackVariantType, presetId: string): Promise<Outcome> {
    // Checked before anything is saved, because joining a pack also writes the membership into the
    // preset, and built-in ones are read-only.
    if (isBuiltInPresetId(presetId)) return { success: false, error: READ_ONLY_PRESET_MESSAGE };

    const pack = slice().getPack(packId);
    if (!pack) return PACK_NOT_FOUND;

    // The other variants are spread in, since the update replaces the whole variants object. A
    // preset that already had this role is replaced.
    const outcome = await presetPackStore.updatePack(packId, {
      variants: { ...pack.variants, [variantType]: presetId },
    });
    // The preset is marked only once the pack is saved, so a refused update leaves no preset
    // claiming a pack that does not list it.
    if (outcome.success)
      await setMembership(presetId, { packId, variantType, isSourceVariant: variantType === 'default' });
    return outcome;
  },

  async removeVariantFromPack(packId: string, variantType: PackVariantType): Promise<Outcome> {
    // Without its default, the pack could no longer be resolved.
    if (variantType === 'default') return { success: false, error: 'Cannot remove default variant' };

    const pack = slice().getPack(packId);
    if (!pack) return PACK_NOT_FOUND;

    // Splits off the one variant and keeps the rest for the update. If the pack had none of this
    // type, presetId is undefined and no membership is cleared.
    const { [variantType]: presetId, ...variants } = pack.variants ?? {};
    const outcome = await presetPackStore.updatePack(packId, { variants });
    if (outcome.success && presetId) await setMembership(presetId, undefined);
    return outcome;
  },
};
