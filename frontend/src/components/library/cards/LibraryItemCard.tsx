/*
 * Surrounds a draggable card with a context menu and an inline rename field. The menu entries
 * either call the parent's callbacks, delete directly, or switch on renaming, which lays the name
 * field over the card until it reports its end. The wrapper's ref exists so that the preset picker
 * can be anchored to the card.
 */
import { Palette, Pencil, TextCursorInput, Trash2 } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { ContextMenu, type MenuEntry, useContextMenu } from '@/components/ui';
import type { BrowserSelection } from '@/hooks/library/useBrowserSelection';
import type { BrowserCardItem } from '@/services/library/cardItems';
import { deleteFromLibrary } from '@/services/library/libraryDeleteService';
import { InlineNameField } from '../frame/InlineNameField';
import type { PresetTarget } from '../frame/LibraryPresetPicker';
import { DraggableBrowserCard } from './DraggableBrowserCard';

interface LibraryItemCardProps {
  item: BrowserCardItem;
  selection: BrowserSelection;
  onEdit(): void;
  onRename(title: string): void;
  onChangePreset(target: PresetTarget): void;
  /** The menu entries that only this kind has. */
  ownEntries?: MenuEntry[];
  /** Drawn over the picture. */
  children?: ReactNode;
}

/** The card of a song or a deck, with its menu. */
export function LibraryItemCard(props: LibraryItemCardProps) {
  const { item, selection, ownEntries = [] } = props;
  const cardRef = useRef<HTMLDivElement>(null);
  const [isRenaming, setRenaming] = useState(false);
  const { menuProps, onContextMenu } = useContextMenu();

  // Everything but a song is treated as a slide, for the delete call and for the wording of the
  // preset entry. Only the header and the menu's accessible name look at `item.kind` again, which
  // is how a sermon gets "Sermon Actions".
  const kind = item.kind === 'song' ? 'song' : 'slide';
  // Used by the preset entry alone: three targets on a song card read "Change preset for 3 songs".
  // Rename and Delete act on this card's item only.
  const ids = selection.targetsOf(item.id);

  const entries: MenuEntry[] = [
    {
      type: 'header',
      label: { song: 'Song Actions', slide: item.kind === 'sermon' ? 'Sermon Actions' : 'Slide Actions' }[
        kind
      ],
    },
    { label: 'Edit', icon: Pencil, onSelect: props.onEdit },
    { label: 'Rename', icon: TextCursorInput, onSelect: () => setRenaming(true) },
    {
      label: ids.length > 1 ? `Change preset for ${ids.length} ${kind}s` : 'Change preset',
      icon: Palette,
      // The rectangle is measured when the entry is chosen, not while rendering, so it matches
      // where the card is after any scrolling.
      onSelect: () =>
        cardRef.current && props.onChangePreset({ ids, anchorRect: cardRef.current.getBoundingClientRect() }),
    },
    ...ownEntries,
    { type: 'separator' },
    { label: 'Delete', icon: Trash2, danger: true, onSelect: () => void deleteFromLibrary(kind, [item.id]) },
  ];

  // The field is closed in every case, and the parent hears of it only when there is a new title.
  function endRenaming(title: string | undefined): void {
    setRenaming(false);
    if (title) props.onRename(title);
  }

  return (
    <div ref={cardRef} className="relative">
      <DraggableBrowserCard item={item} onContextMenu={onContextMenu} {...selection.cardProps(item.id)}>
        {props.children}
      </DraggableBrowserCard>

      {isRenaming && (
        <div className="absolute inset-0 grid items-center rounded-md bg-black/70 px-3">
          <InlineNameField
            label="New name"
            name={item.title}
            onEnd={endRenaming}
            className="rounded-md bg-surface-1"
          />
        </div>
      )}
      <ContextMenu {...menuProps} items={entries} ariaLabel={`${item.kind} browser context menu`} />
    </div>
  );
}
