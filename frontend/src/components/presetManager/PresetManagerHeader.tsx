/*
 * Lays out the preset manager's top bar: search and filters on the left, tabs in the middle,
 * creating and closing on the right. The active tab decides which controls appear, while the
 * search field stays for both. Search and sort go straight to the organization store, but the two
 * filters belong to the parent and come and go through props.
 */
import { ChevronDown, LibraryBig, Plus, Store, X } from 'lucide-react';
import {
  Button,
  DropdownSelect,
  Heading,
  IconButton,
  SearchField,
  SegmentedControl,
  type SegmentedOption,
  type SelectOption,
} from '@/components/ui';
import { areAccountsOn } from '@/stores/account/accountStore';
import { type PresetManagerTab, usePresetManagerModal } from '@/stores/presetManager/presetManagerModal';
import { usePresetOrganization } from '@/stores/presetManager/presetOrganization';
import { usePresetStore } from '@/stores/presets/presetStore';
import {
  defaultDirectionOf,
  type LibraryFilter,
  type PresetSortKey,
} from '@/utils/presetManager/libraryList';
import type { StoreFilters } from '@/utils/store/filterStorePresets';
import { StoreFilter } from '../store/StoreFilter';
import { CreatePresetMenu } from './CreatePresetMenu';

const SORT_OPTIONS: SelectOption<PresetSortKey>[] = [
  { value: 'modified', label: 'Last edited' },
  { value: 'created', label: 'Newest' },
  { value: 'name', label: 'Name' },
];

const FILTER_OPTIONS: SelectOption<LibraryFilter>[] = [
  { value: 'all', label: 'All presets' },
  { value: 'from-store', label: 'From the store' },
];

function PresetSortControl() {
  // Every key but `name` and `created` shows as "Last edited", so the dropdown has a matching
  // option whatever the store holds.
  const { sortBy, sortDirection, setSortBy, toggleSortDirection } = usePresetOrganization();

  function pick(key: PresetSortKey) {
    setSortBy(key);
    // The direction is changed by a toggle, so it must be compared first: toggling one that
    // already suits the new key would turn the list the wrong way round. `sortDirection` is the
    // value from this render, read before `setSortBy` took effect.
    if (sortDirection !== defaultDirectionOf(key)) toggleSortDirection();
  }

  return (
    <DropdownSelect
      size="sm"
      ariaLabel="Sort your presets"
      dataTour="presetmgr.yours-sort"
      className="w-33"
      options={SORT_OPTIONS}
      value={sortBy === 'name' || sortBy === 'created' ? sortBy : 'modified'}
      onChange={pick}
    />
  );
}

/**
 * The store's tab goes by the key `premium`, which is also what `isStore` below and PresetManager
 * compare with. Changing it here alone would leave the tab without its content.
 */
const TABS: SegmentedOption<PresetManagerTab>[] = [
  { value: 'yours', label: 'Your presets', icon: LibraryBig },
  { value: 'premium', label: 'Store', icon: Store },
];

/** Without accounts nothing could be added from the store. */
function Tabs() {
  const { activeTab, setActiveTab } = usePresetManagerModal();

  return areAccountsOn() ? (
    <SegmentedControl
      semantics="tabs"
      ariaLabel="Presets"
      options={TABS}
      value={activeTab}
      onChange={setActiveTab}
    />
  ) : (
    <Heading level={4} as="h2">
      Presets
    </Heading>
  );
}

interface PresetManagerHeaderProps {
  filter: LibraryFilter;
  onFilterChange(filter: LibraryFilter): void;
  /**
   * Separate from `filter`, so each tab keeps its own choice while the other is shown.
   */
  storeFilters: StoreFilters;
  onStoreFiltersChange(filters: StoreFilters): void;
  onClose(): void;
}

export function PresetManagerHeader(props: PresetManagerHeaderProps) {
  const { filter, onFilterChange, storeFilters, onStoreFiltersChange, onClose } = props;
  const { searchQuery, setSearchQuery } = usePresetOrganization();
  // One entry with a `storeId` is enough to offer the library filter even when accounts are off.
  // The filter also stays while it is set to something other than `all`: if the last store preset
  // were deleted under "From the store", the user would otherwise have no way back to the full
  // list.
  const hasStorePresets = usePresetStore((state) => state.catalog.some((entry) => entry.storeId));
  // The selector gives a boolean, so the header redraws for this when the store tab is entered or
  // left, not for other changes in the modal store. Sorting and creating are left out on that tab.
  const isStore = usePresetManagerModal((state) => state.activeTab === 'premium');

  return (
    <div className="grid h-13 shrink-0 grid-cols-[minmax(0,1fr)_auto_minmax(0,1fr)] items-center gap-3 border-b pr-3 pl-5">
      <div className="flex min-w-0 items-center gap-2">
        <SearchField
          size="sm"
          aria-label="Search presets"
          placeholder="Search..."
          data-tour="presetmgr.search"
          className="w-52 min-w-24 shrink"
          value={searchQuery}
          onChange={setSearchQuery}
        />
        {isStore && <StoreFilter filters={storeFilters} onChange={onStoreFiltersChange} />}
        {!isStore && (areAccountsOn() || hasStorePresets || filter !== 'all') && (
          <DropdownSelect
            size="sm"
            ariaLabel="Filter your presets"
            className="w-36"
            options={FILTER_OPTIONS}
            value={filter}
            onChange={onFilterChange}
          />
        )}
        {!isStore && <PresetSortControl />}
      </div>
      <Tabs />
      <div className="flex items-center justify-end gap-2">
        {!isStore && (
          <CreatePresetMenu
            ariaLabel="Create preset"
            align="end"
            trigger={(menuProps) => (
              <Button
                {...menuProps}
                size="sm"
                icon={Plus}
                rightIcon={ChevronDown}
                data-tour="presetmgr.create"
              >
                Create
              </Button>
            )}
          />
        )}
        <IconButton size="sm" icon={X} label="Close" data-tour="presetmgr.close" onClick={onClose} />
      </div>
    </div>
  );
}
