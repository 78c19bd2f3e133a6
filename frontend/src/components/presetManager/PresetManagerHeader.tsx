import { ChevronDown, Plus, X } from 'lucide-react';
import { Button, DropdownSelect, Heading, IconButton, SearchField, type SelectOption } from '@/components/ui';
import { usePresetOrganization } from '@/stores/presetManager/presetOrganization';
import { usePresetStore } from '@/stores/presets/presetStore';
import {
  defaultDirectionOf,
  type LibraryFilter,
  type PresetSortKey,
} from '@/utils/presetManager/libraryList';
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
  const { sortBy, sortDirection, setSortBy, toggleSortDirection } = usePresetOrganization();

  function pick(key: PresetSortKey) {
    setSortBy(key);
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

interface PresetManagerHeaderProps {
  filter: LibraryFilter;
  onFilterChange(filter: LibraryFilter): void;
  onClose(): void;
}

export function PresetManagerHeader({ filter, onFilterChange, onClose }: PresetManagerHeaderProps) {
  const { searchQuery, setSearchQuery } = usePresetOrganization();
  const hasStorePresets = usePresetStore((state) => state.catalog.some((entry) => entry.storeId));

  return (
    <div className="flex h-13 shrink-0 items-center gap-2 border-b pr-3 pl-5">
      <Heading level={4} as="h2" className="mr-3">
        Presets
      </Heading>
      <SearchField
        size="sm"
        aria-label="Search presets"
        placeholder="Search..."
        data-tour="presetmgr.search"
        className="w-60"
        value={searchQuery}
        onChange={setSearchQuery}
      />
      {(hasStorePresets || filter !== 'all') && (
        <DropdownSelect
          size="sm"
          ariaLabel="Filter your presets"
          className="w-36"
          options={FILTER_OPTIONS}
          value={filter}
          onChange={onFilterChange}
        />
      )}
      <PresetSortControl />

      <CreatePresetMenu
        ariaLabel="Create preset"
        align="end"
        trigger={(props) => (
          <Button
            {...props}
            size="sm"
            icon={Plus}
            rightIcon={ChevronDown}
            data-tour="presetmgr.create"
            className="ml-auto"
          >
            Create
          </Button>
        )}
      />
      <IconButton size="sm" icon={X} label="Close" data-tour="presetmgr.close" onClick={onClose} />
    </div>
  );
}
