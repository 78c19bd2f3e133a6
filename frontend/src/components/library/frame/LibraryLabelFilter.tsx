/*
 * Builds the filter menu of a library tab, and the message for when the chosen labels match
 * nothing. The label state lives in the `filter` object from the caller: the menu toggles and
 * clears it, and the button's caption and highlight are read back from it. Hidden songs and
 * duplicates are optional extras that add their own entries.
 */
import { ArrowUpRight, ChevronDown, Eye, ListFilter, Tags } from 'lucide-react';
import { Button, cn, EmptyState, Menu, type MenuEntry } from '@/components/ui';
import type { LabelFilter } from '@/hooks/library/useLabelFilter';
import { openSignedInWebPage } from '@/services/account/openSignedInWebPage';

interface LibraryLabelFilterProps {
  filter: LabelFilter;
  dataTour: string;
  /** Only songs can be hidden. */
  hidden?: { isShown: boolean; exists: boolean; toggle(): void };
  duplicatesCount?: number;
}

/**
 * No selection reads "Filter", one reads as the label's name, and three read "3 labels". "1 label"
 * is the fallback for a selected id that is not in the list of labels.
 */
function captionOf({ labels, selectedIds }: LabelFilter): string {
  if (selectedIds.length === 0) return 'Filter';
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
  // The entry stays while hidden songs are shown, even when none exist any more, so that the
  // setting can be switched off again.
  const offersHidden = hidden && (hidden.exists || hidden.isShown);
  if (filter.labels.length === 0 && !offersHidden && duplicatesCount === 0) return null;

  // Whether `hidden` was passed decides the wording, even when its entry is not offered.
  const name = hidden ? 'Filter songs' : 'Filter by label';
  // An entry whose condition fails leaves a falsy value in the list instead of being filtered out,
  // and the separators are added regardless of what stands between them.
  const items: MenuEntry[] = [
    ...filter.labels.map(({ labelId, name: label, color, icon = '' }) => ({
      label: [icon, label].join(' ').trim(),
      icon: <span className="size-2.5 shrink-0 rounded-full" style={{ background: color }} />,
      checked: filter.selectedIds.includes(labelId),
      keepsOpen: true,
      // The menu stays open here so that several labels can be ticked in a row.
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
      onSelect: () => void openSignedInWebPage('/library/duplicates'),
    },
  ];

  return (
    <Menu
      items={items}
      ariaLabel={name}
      trigger={(trigger) => (
        <Button
          {...trigger}
          icon={ListFilter}
          rightIcon={ChevronDown}
          size="sm"
          variant="ghost"
          title={name}
          aria-label={name}
          data-tour={dataTour}
          className={cn(
            'min-w-10 max-w-36 shrink pr-2 aria-expanded:*:last:rotate-180',
            (filter.isActive || hidden?.isShown) && 'bg-accent-soft text-accent-text',
          )}
        >
          <span className="truncate">{captionOf(filter)}</span>
        </Button>
      )}
    />
  );
}

/**
 * `none` and `all` are the nouns for the title and the button: with "songs" for both it reads "No
 * songs with these labels" and "Show all songs". The button calls the same `clear` as the menu's
 * "Show all".
 */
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
