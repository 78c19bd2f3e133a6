/*
 * One choice in the picker: a live picture of the preset with its name below. The button holds
 * only the text, but its `after` layer stretches over the whole tile, so a click on the picture
 * counts too. This works because the outer element is positioned and the button isn't; making the
 * button `relative` would shrink the layer to the text. The badges lie on the picture and show
 * what is built in, lacks media or is selected.
 */
import { isBuiltInPresetId } from '@shared/presets/builtIn/builtInIds';
import { layoutHintForKind } from '@shared/presets/layouts/previewNodes';
import type { CatalogEntry, PresetType } from '@shared/presets/library/presetMetadata';
import { Check } from 'lucide-react';
import { CornerBadge, cn, Icon } from '@/components/ui';
import { useMissingMediaStore } from '@/stores/presets/missingMediaStore';
import { PresetPickerBadge } from './PresetPickerBadge';
import { PresetThumbnail } from './PresetThumbnail';

interface PresetPickerTileProps {
  preset: CatalogEntry;
  /**
   * Sets the ring and the check mark, and also the button's pressed state, which tells screen
   * readers the same.
   */
  isSelected: boolean;
  onClick(): void;
  previewType?: PresetType;
  previewText?: string;
  previewAddress?: string;
  /** Stands before the preset's name. */
  label?: string;
}

export function PresetPickerTile(props: PresetPickerTileProps) {
  // The sample layout follows the kind of content being chosen for. In a picker that lists every
  // type there is none, so the preset's own type decides.
  const { preset, isSelected, label, previewType = preset.type } = props;
  // The selector returns a plain boolean, so a change to the set redraws only the tiles whose own
  // answer changes.
  const isMediaMissing = useMissingMediaStore(({ presetIds }) => presetIds.has(preset.id));

  return (
    <div className="group relative min-w-0">
      <div
        className={cn(
          'relative overflow-hidden rounded-sm bg-screen transition',
          isSelected ? 'ring-2 ring-focus' : 'ring-1 ring-default group-hover:ring-2 group-hover:ring-strong',
        )}
      >
        <PresetThumbnail
          preset={preset}
          layoutHint={layoutHintForKind(previewType)}
          customText={props.previewText}
          customAddress={props.previewAddress}
        />
        {isBuiltInPresetId(preset.id) && <CornerBadge position="top-left">Built-in</CornerBadge>}
        {isMediaMissing && <PresetPickerBadge />}
        {isSelected && (
          <CornerBadge tone="accent" shape="circle">
            <Icon icon={Check} size={12} />
          </CornerBadge>
        )}
      </div>

      <button
        type="button"
        aria-pressed={isSelected}
        onClick={props.onClick}
        className="mt-1.5 block w-full text-left text-caption outline-none after:absolute after:inset-0 after:rounded-sm focus-visible:after:outline-2 focus-visible:after:outline-offset-2 focus-visible:after:outline-focus"
      >
        <span className="block truncate font-medium">{label ?? preset.name}</span>
        {label && <span className="block truncate text-tertiary">{preset.name}</span>}
      </button>
    </div>
  );
}
