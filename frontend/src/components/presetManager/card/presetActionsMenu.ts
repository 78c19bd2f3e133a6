/*
 * Builds the menu of a preset card from the state of the stores at the moment of the call.
 * `presetIdsActedOn` first settles which presets the menu is about, and the number of ids then
 * shapes everything else. A single preset can get entries for defaults, editing and renaming,
 * while several share only Duplicate and Delete, with their number in the label. An entry whose
 * condition fails leaves `false` in its place in the list.
 */
import { DEFAULT_SLOT_KINDS, isBuiltInPresetId } from '@shared/presets/builtIn/builtInIds';
import { canBeDefaultFor, resolveEffectivePresetId } from '@shared/presets/library/effectivePreset';
import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import { Check, Copy, Pencil, Star, TextCursorInput, Trash2 } from 'lucide-react';
import type { MenuEntry } from '@/components/ui';
import {
  chooseDefaultPreset,
  duplicatePresets,
  editPreset,
  isEditablePreset,
} from '@/services/presetManager/presetActions';
import { presetIdsActedOn } from '@/stores/presetManager/presetOrganization';
import { usePresetStore } from '@/stores/presets/presetStore';
import { SLOT_NAMES } from '../presetKinds';

/**
 * Gives one entry for each slot kind that the preset may be the default for. Where it already is
 * the effective default, the entry is a disabled check mark; elsewhere it chooses the preset.
 */
function defaultSlotEntries(id: string): MenuEntry[] {
  // A snapshot, not a subscription: entries built earlier don't follow a later change of the
  // default.
  const library = usePresetStore.getState();

  return DEFAULT_SLOT_KINDS.filter((kind) => canBeDefaultFor(library.catalog, id, kind)).map((kind) =>
    resolveEffectivePresetId(library, kind) === id
      ? { label: `Default for ${SLOT_NAMES[kind]}`, icon: Check, disabled: true }
      : {
          label: `Set as default for ${SLOT_NAMES[kind]}`,
          icon: Star,
          onSelect: () => chooseDefaultPreset(kind, id),
        },
  );
}

export function presetActionsMenu(
  preset: CatalogEntry,
  { onRename, onDelete }: { onRename(): void; onDelete(ids: string[]): void },
): { ariaLabel: string; items: MenuEntry[] } {
  const ids = presetIdsActedOn(preset.id);
  const isSingle = ids.length === 1;
  // A single preset is taken as passed in; several have to be looked up, since only their ids are
  // known here.
  const presets = isSingle
    ? [preset]
    : usePresetStore.getState().catalog.filter(({ id }) => ids.includes(id));
  // One preset that isn't editable is enough to take Duplicate away from the whole selection.
  const isEditable = presets.every(isEditablePreset);
  // With three ids 'Delete' becomes 'Delete 3'; with one it stays 'Delete'.
  const counted = (label: string) => (isSingle ? label : `${label} ${ids.length}`);

  return {
    ariaLabel: isSingle ? 'Preset actions' : `Actions for ${ids.length} presets`,
    items: [
      { type: 'header', label: isSingle ? 'Preset Actions' : `${ids.length} Presets Selected` },
      ...(isSingle ? [...defaultSlotEntries(preset.id), { type: 'separator' as const }] : []),
      isSingle && isEditable && { label: 'Edit', icon: Pencil, onSelect: () => editPreset(preset.id) },
      isEditable && { label: counted('Duplicate'), icon: Copy, onSelect: () => duplicatePresets(ids) },
      isSingle && isEditable && { label: 'Rename', icon: TextCursorInput, onSelect: onRename },
      { type: 'separator' },
      !isBuiltInPresetId(preset.id) && {
        label: counted('Delete'),
        icon: Trash2,
        danger: true,
        // Passes on the ids gathered when the menu was built and deletes nothing itself.
        onSelect: () => onDelete(ids),
      },
    ],
  };
}
