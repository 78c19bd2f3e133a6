/*
 * A button that shows which preset a song or deck uses and opens the picker to change it. The
 * content's own preset counts only while it is usable in the catalog; otherwise the control shows
 * the default of its kind. The same distinction decides the label and which tile the picker marks.
 * A choice goes straight from the picker to `onChange`, and the new look comes back through
 * `presetId`, since the control keeps no choice of its own.
 */
import { findPresetById, isUsablePreset } from '@shared/presets/library/effectivePreset';
import { Palette } from 'lucide-react';
import { useRef, useState } from 'react';
import { cn, DropdownChevron, Icon } from '@/components/ui';
import { useEffectivePresetId } from '@/hooks/presets/useEffectivePresetId';
import { usePresetStore } from '@/stores/presets/presetStore';
import { PresetPickerPopover } from './PresetPickerPopover';
import { PresetThumbnail } from './PresetThumbnail';

interface PresetChoiceControlProps {
  kind: 'song' | 'slide';
  /** The content's own preset; without one it follows the default of its kind. */
  presetId: string | null | undefined;
  /**
   * Gets null when the operator picks Default, so that the content follows the default again.
   */
  onChange(presetId: string | null): void;
  previewText?: string;
  dataTour: string;
  disabled?: boolean;
  /**
   * Shown as a tooltip only while the control is disabled.
   */
  disabledHint?: string;
  size?: 'full' | 'bar';
}

/** Chooses the design of a whole song or deck. */
export function PresetChoiceControl(props: PresetChoiceControlProps) {
  const { kind, presetId, onChange, previewText, dataTour, disabled, disabledHint, size = 'full' } = props;
  const [isOpen, setOpen] = useState(false);
  // Ties the popover to the button that opens it.
  const triggerRef = useRef<HTMLButtonElement>(null);

  const catalog = usePresetStore((state) => state.catalog);
  // The first id is the preset to draw, the content's own or the default. The second is asked for
  // without an own preset, so it is what the picker's Default tile stands for even when the
  // content has chosen another.
  const effectiveId = useEffectivePresetId(kind, presetId);
  const defaultId = useEffectivePresetId(kind);
  // Goes by usability, not by whether an id is set: an id that no longer leads to a usable preset
  // reads as Default here and in the picker.
  const followsDefault = !isUsablePreset(catalog, presetId);

  // Undefined when the effective id isn't in the catalog. A palette icon then takes the place of
  // the thumbnail.
  const name = findPresetById(catalog, effectiveId)?.name;
  // If the default is Amber, content that follows it reads "Default (Amber)", while content that
  // chose Amber itself reads "Amber".
  const defaultLabel = name ? `Default (${name})` : 'Default';
  const label = followsDefault ? defaultLabel : name;
  // Hangs on the wrapper because the disabled button takes no pointer events. While there is a
  // hint, the label gives up its own tooltip so that two don't compete.
  const hint = disabled ? disabledHint : undefined;
  const isFull = size === 'full';

  return (
    <div data-tooltip={hint} className={isFull ? 'w-full' : 'w-56 min-w-0'}>
      <button
        ref={triggerRef}
        type="button"
        disabled={disabled}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        data-tour={dataTour}
        onClick={() => setOpen(!isOpen)}
        className={cn(
          'flex w-full items-center gap-2.5 rounded-md border border-default bg-surface-2 pr-2.5 text-left transition-colors',
          'hover:bg-surface-3 disabled:pointer-events-none disabled:opacity-60',
          isFull ? 'py-1.5 pl-1.5' : 'py-0.5 pl-1',
        )}
      >
        <span
          aria-hidden
          className={cn(
            'grid aspect-video shrink-0 place-items-center overflow-hidden rounded-xs bg-surface-3',
            isFull ? 'w-18' : 'w-12',
          )}
        >
          {name ? (
            <PresetThumbnail preset={{ id: effectiveId, type: kind }} customText={previewText} />
          ) : (
            <Icon icon={Palette} size={isFull ? 20 : 16} color="tertiary" />
          )}
        </span>

        <span className="min-w-0 flex-1">
          <span className="block text-micro text-secondary">Preset</span>
          <span data-tooltip={hint ? undefined : label} className="block truncate text-control font-medium">
            {label}
          </span>
        </span>

        {isFull && <span className="text-control text-secondary">Change</span>}
        <DropdownChevron isOpen={isOpen} />
      </button>

      <PresetPickerPopover
        isOpen={isOpen}
        onClose={() => setOpen(false)}
        triggerRef={triggerRef}
        presets={catalog}
        filterType={kind}
        showDefaultOption
        defaultPresetId={defaultId}
        currentPresetId={followsDefault ? null : presetId}
        previewText={previewText}
        onSelect={onChange}
      />
    </div>
  );
}
