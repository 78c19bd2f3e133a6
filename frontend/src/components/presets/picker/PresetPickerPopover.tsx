/*
 * Lets the operator search the presets and pick one, or Default. `PresetPickerPopover` only places
 * the popover, and `Choices` inside it holds the search text, filters the presets and draws a tile
 * for each. A tile reports its id, or null for Default, to `onSelect` and then closes the picker.
 * The mark doesn't move by itself: it follows `currentPresetId`, which the owner passes in.
 */
import type { SlotKind } from '@shared/presets/builtIn/builtInIds';
import { findPresetById, sharedPresetId } from '@shared/presets/library/effectivePreset';
import type { CatalogEntry, PresetType } from '@shared/presets/library/presetMetadata';
import { Palette, SearchX } from 'lucide-react';
import { type ComponentProps, useEffect, useRef, useState } from 'react';
import { EmptyState, Popover, SearchField } from '@/components/ui';
import { PresetPickerTile } from './PresetPickerTile';
import { listPickerPresets } from './pickerListing';

const FOCUS_DELAY_MS = 50;

type Placement = Pick<
  ComponentProps<typeof Popover>,
  'isOpen' | 'onClose' | 'triggerRef' | 'anchorRect' | 'placement'
>;

interface PresetPickerProps extends Placement {
  /**
   * Serves for more than the list: the default preset and the shared ids are looked up in it too.
   */
  presets: readonly CatalogEntry[];
  /** Left out, every type is listed. */
  filterType?: PresetType | SlotKind;
  /** Null marks Default. An empty id, for items that differ, marks nothing. */
  currentPresetId?: string | null;
  /** Null for Default. */
  onSelect(presetId: string | null): void;
  /**
   * Not enough alone: the tile also needs a `defaultPresetId` that is found in `presets`.
   */
  showDefaultOption?: boolean;
  /** The preset that Default stands for. */
  defaultPresetId?: string | null;
  previewText?: string;
  previewAddress?: string;
}

/** The presets that fit a kind of content, each drawn with the operator's own words. */
export function PresetPickerPopover(props: PresetPickerProps) {
  const { isOpen, onClose, triggerRef, anchorRect, placement } = props;

  return (
    <Popover
      {...{ isOpen, onClose, triggerRef, anchorRect, placement }}
      ariaLabel="Preset picker"
      minWidth={360}
      maxHeight={placement === 'right' ? Math.round(innerHeight * 0.6) : 420}
    >
      <Choices {...props} />
    </Popover>
  );
}

function Choices(props: PresetPickerProps) {
  const { presets, currentPresetId, previewText, previewAddress } = props;
  const searchRef = useRef<HTMLInputElement>(null);
  const [search, setSearch] = useState('');

  // The popover first notes what has the focus, which gets it back.
  useEffect(() => {
    const timer = setTimeout(() => searchRef.current?.focus(), FOCUS_DELAY_MS);
    return () => clearTimeout(timer);
  }, []);

  // `listPickerPresets` expects the query trimmed and in lower case, and the test for the Default
  // tile below relies on the same.
  const query = search.trim().toLowerCase();
  // Slots and preset types differ in one word: the slot 'scripture' holds presets of type 'verse'.
  // Without this step a scripture picker would find no preset of its type. Undefined passes
  // through and lists every type.
  const previewType = props.filterType === 'scripture' ? 'verse' : props.filterType;
  const listed = listPickerPresets(presets, previewType, query);

  // Stays undefined when the option is off or its preset isn't found, and then there is no Default
  // tile.
  const defaultPreset = props.showDefaultOption ? findPresetById(presets, props.defaultPresetId) : undefined;
  // Default is found by its own word or by the name of its preset: if that is Amber, both "def"
  // and "amb" keep the tile. An empty query is part of every string, so it keeps the tile as well.
  const showsDefault =
    defaultPreset && ('default'.includes(query) || defaultPreset.name.toLowerCase().includes(query));

  // Compared in the form that `sharedPresetId` gives, the same as for the tiles below, so that
  // both sides agree on one id for a preset. An undefined result becomes null and marks Default.
  const currentName = sharedPresetId(presets, currentPresetId) ?? null;
  // Builds what the tiles have in common. `name` is the id to hand over, with null for the Default
  // tile, and it also decides the mark, so a tile is marked exactly when picking it would change
  // nothing.
  const tileProps = (name: string | null) => ({
    ...{ previewType, previewText, previewAddress },
    isSelected: currentName === name,
    // The choice goes out before the picker closes.
    onClick() {
      props.onSelect(name);
      props.onClose();
    },
  });

  return (
    <>
      <div className="sticky top-0 z-30 border-b bg-raised p-2.5">
        <SearchField
          ref={searchRef}
          size="sm"
          placeholder="Search presets..."
          data-tour="picker.search"
          value={search}
          onChange={setSearch}
        />
      </div>

      {showsDefault || listed.length > 0 ? (
        <div data-tour="picker.all" className="grid grid-cols-2 gap-3 p-3">
          {showsDefault && <PresetPickerTile label="Default" preset={defaultPreset} {...tileProps(null)} />}
          {listed.map((preset) => (
            <PresetPickerTile
              key={preset.id}
              preset={preset}
              {...tileProps(sharedPresetId(presets, preset.id))}
            />
          ))}
        </div>
      ) : query ? (
        <EmptyState icon={SearchX} title="No matches" description="Try a different search term" />
      ) : (
        <EmptyState
          icon={Palette}
          title={`No ${previewType} presets`}
          description="Create one to get started"
        />
      )}
    </>
  );
}
