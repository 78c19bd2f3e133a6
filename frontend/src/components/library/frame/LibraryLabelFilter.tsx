import { ArrowUpRight, Eye, ListFilter, Tags } from 'lucide-react';
import { Button, cn, EmptyState, IconButton, Menu, type MenuEntry } from '@/components/ui';
import type { LabelFilter } from '@/hooks/library/useLabelFilter';
import { librarySyncApi } from '@/services/sync/librarySyncApi';

interface LibraryLabelFilterProps {
  filter: LabelFilter;
  dataTour: string;
  /** Only songs can be hidden. */
  hidden?: { isShown: boolean; exists: boolean; toggle(): void };
  duplicatesCount?: number;
}

function captionOf({ labels, selectedIds }: LabelFilter): string | undefined {
  if (selectedIds.length === 0) return undefined;
  if (selectedIds.length > 1) return `${selectedIds.length} labels`;
  return labels.find(({ labelId }) => labelId === selectedIds[0])?.name ?? '1 label';
}

/** Shows nothing until there is something to filter by. */
export function LibraryLabelFilter({
  filter,
  dataTour,
  hidden,
  duplicatesCount = 0,
}: LibraryLabelFilterProps) {
  const offersHidden = hidden && (hidden.exists || hidden.isShown);
  if (filter.labels.length === 0 && !offersHidden && duplicatesCount === 0) return null;

  const name = hidden ? 'Filter songs' : 'Filter by label';
  const items: MenuEntry[] = [
    ...filter.labels.map(({ labelId, name: label, color }) => ({
      label,
      icon: <span className="size-2.5 shrink-0 rounded-full" style={{ background: color }} />,
      checked: filter.selectedIds.includes(labelId),
      keepsOpen: true,
      onSelect: () => filter.toggle(labelId),
    })),
    { type: 'separator' },
    filter.isActive && { label: 'Show all', onSelect: filter.clear },
    { type: 'separator' },
    offersHidden && {
      label: 'Show hidden songs',
      icon: Eye,
      checked: hidden.isShown,
      onSelect: hidden.toggle,
    },
    { type: 'separator' },
    duplicatesCount > 0 && {
      label: `Review duplicates (${duplicatesCount})`,
      icon: ArrowUpRight,
      onSelect: () => librarySyncApi()?.openDuplicatesReview(),
    },
  ];

  return (
    <Menu
      items={items}
      ariaLabel={name}
      trigger={(trigger) => (
        <IconButton
          {...trigger}
          icon={ListFilter}
          size="sm"
          label={name}
          title={captionOf(filter)}
          data-tour={dataTour}
          className={cn((filter.isActive || hidden?.isShown) && 'bg-accent-soft text-accent-text')}
        />
      )}
    />
  );
}

export function NoLabelMatches({ filter, none, all }: { filter: LabelFilter; none: string; all: string }) {
  return (
    <EmptyState
      icon={Tags}
      title={`No ${none} with these labels`}
      action={
        <Button size="sm" variant="secondary" onClick={filter.clear}>
          Show all {all}
        </Button>
      }
    />
  );
}
