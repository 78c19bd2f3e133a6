/*
 * Carries out what the user asks of presets: opening one for editing, choosing a default,
 * renaming, duplicating and deleting. The work itself is done by the preset store, while the
 * functions here decide whether it may go ahead and tell the user how it went through
 * notifications. Renaming and deleting catch what the store throws, log it and show an error.
 */
import { isBuiltInPresetId, type SlotKind } from '@shared/presets/builtIn/builtInIds';
import { findPresetById, slideUsesPreset, slotKindOfSlide } from '@shared/presets/library/effectivePreset';
import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import { countOf } from '@shared/utils/countOf';
import { keepRenamedCopy } from '@/services/sync/keepRenamedCopy';
import { notify, notifyError, notifyInfo, notifySuccess } from '@/stores/notifications/notify';
import { usePresetManagerModal } from '@/stores/presetManager/presetManagerModal';
import { usePresetOrganization } from '@/stores/presetManager/presetOrganization';
import { getEffectivePresetId, getEffectivePresetIdForSlide } from '@/stores/presets/effectivePreset';
import { type DeletionOutcome, READ_ONLY_PRESET_MESSAGE } from '@/stores/presets/presetState';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';

const DEFAULT_SETTERS = {
  song: 'setSongDefaultPresetId',
  slide: 'setSlideDefaultPresetId',
  scripture: 'setScripturePresetId',
} as const satisfies Record<SlotKind, string>;

const log = createRendererLogger('PresetManager');

export const isEditablePreset = ({ id, storeId }: CatalogEntry): boolean =>
  !storeId && !isBuiltInPresetId(id);

/** Takes the id by which a slide names the preset, too. */
export function editPreset(name: string): void {
  const { editing, openEditor } = usePresetManagerModal.getState();
  const entry = findPresetById(usePresetStore.getState().catalog, name);
  // A name that the catalogue does not know is kept as it is, so that the check for built-in
  // presets still covers it.
  const presetId = entry?.id ?? name;

  if (entry?.storeId) notifyInfo("Store presets can't be edited");
  else if (isBuiltInPresetId(presetId)) notifyInfo(READ_ONLY_PRESET_MESSAGE);
  // Opening another design over this one would throw its edits away.
  else if (editing) notifyInfo('Close the preset that is open first.');
  else openEditor({ presetId });
}

/** A default is for what is added from then on, which a church that changes its look for Advent may not expect. */
export function chooseDefaultPreset(kind: SlotKind, id: string): void {
  // Must be read before the setter runs, because the search below compares the slides with the old
  // default.
  const before = getEffectivePresetId(kind);
  usePresetStore.getState()[DEFAULT_SETTERS[kind]](id);

  // The slides are resolved after the change, so one that follows the default already answers with
  // the new design. With a default going from plain to advent, a song slide that still resolves to
  // plain brings up the notice.
  const keepsLook = useUnifiedStore
    .getState()
    .timeline.slides.values()
    .filter((slide) => slideUsesPreset(slide) && slotKindOfSlide(slide) === kind)
    .some((slide) => getEffectivePresetIdForSlide(slide) === before);
  if (keepsLook) {
    notifyInfo(
      'What is in the service already keeps its design.',
      'To change it there, select it, right-click it and choose "Change preset…".',
    );
  }
}

/** Answers whether the new name was saved. */
export async function renamePreset(id: string, name: string): Promise<boolean> {
  try {
    // Comes before the new name is saved. If it fails, the name stays as it was and the caller
    // gets false.
    await keepRenamedCopy('preset', id);
    await usePresetStore.getState().updatePreset(id, { name });
    notify.flash(`Renamed to "${name}"`);
    return true;
  } catch (error) {
    log.error('Rename failed', error);
    notifyError("Couldn't rename that. Try again.", { code: 'PRESET_RENAME_FAILED', source: 'PresetCard' });
    return false;
  }
}

export async function duplicatePresets(ids: readonly string[]): Promise<void> {
  // One after another, and a copy that is refused gets its own message without stopping the ones
  // after it.
  for (const id of ids) {
    const { success } = await usePresetStore.getState().duplicatePreset(id);
    if (!success) notifyError("Couldn't duplicate preset. Try again.");
  }
}

function reportDeletion({ successCount, total }: DeletionOutcome): void {
  // With 3 of 5 deleted, failed is 2 and the message reads "Deleted 3 of 5 presets. 2 couldn't be
  // deleted and are still in your list."
  const failed = total - successCount;

  if (failed === 0) {
    notifySuccess(`Deleted ${countOf(total, 'preset')}`);
  } else if (successCount === 0) {
    notifyError(`Couldn't delete ${total === 1 ? 'that preset' : `${total} presets`}. Try again.`);
  } else {
    const remainder = `${failed} couldn't be deleted and ${failed === 1 ? 'is' : 'are'} still in your list.`;
    notifyError(`Deleted ${successCount} of ${total} presets. ${remainder}`);
  }
}

export async function deletePresets(ids: readonly string[]): Promise<void> {
  // Deselected before the outcome is known, so a preset that could not be deleted is no longer
  // selected either.
  usePresetOrganization.getState().deselectPresets(ids);

  try {
    reportDeletion(await usePresetStore.getState().deletePresets(ids));
  } catch (error) {
    log.error('Failed to delete presets', error);
    notifyError('Failed to delete presets');
  }
}
