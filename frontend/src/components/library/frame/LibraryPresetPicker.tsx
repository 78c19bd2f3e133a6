/*
 * Opens a preset picker beside a card and applies the choice to every targeted item. The targets'
 * own presets are reduced to one current value for the picker, and the chosen id goes to the
 * service with the full list of ids.
 */
import { isUsablePreset } from '@shared/presets/library/effectivePreset';
import { PresetPickerPopover } from '@/components/presets/picker/PresetPickerPopover';
import { useLastDefined } from '@/components/ui';
import { useEffectivePresetId } from '@/hooks/presets/useEffectivePresetId';
import { changePresetForItems, RESTYLING, type RestylableKind } from '@/services/library/libraryPresets';
import { usePresetStore } from '@/stores/presets/presetStore';

export interface PresetTarget {
  ids: readonly string[];
  anchorRect: DOMRect;
}

interface LibraryPresetPickerProps {
  kind: RestylableKind;
  /** Null while closed. */
  target: PresetTarget | null;
  onClose(): void;
}

export function LibraryPresetPicker({ kind, target, onClose }: LibraryPresetPickerProps) {
  const catalog = usePresetStore((state) => state.catalog);
  const defaultPresetId = useEffectivePresetId(kind);
  // `isOpen` reads `target` itself, while the ids and anchor come from the last one given, so
  // closing does not empty the popover at once.
  const { ids = [], anchorRect } = useLastDefined(target) ?? {};

  const { ownPresetId, previewText } = RESTYLING[kind];
  // The set keeps distinct presets, with unusable ones counted as null. Two items on "a" leave
  // `others` empty and "a" is passed as current; one on "a" and one on "b" leave one in `others`,
  // so neither is passed.
  const [chosen, ...others] = new Set(
    ids.map(ownPresetId).map((id) => (isUsablePreset(catalog, id) ? id : null)),
  );

  return (
    <PresetPickerPopover
      {...{ onClose, anchorRect, defaultPresetId }}
      isOpen={target !== null}
      placement="right"
      presets={catalog}
      filterType={kind}
      showDefaultOption
      currentPresetId={others.length > 0 ? '' : chosen}
      previewText={previewText(ids[0] ?? '')}
      onSelect={(presetId) => void changePresetForItems(kind, ids, presetId)}
    />
  );
}
