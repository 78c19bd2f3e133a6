/*
 * Draws one preset as a card that can be opened, selected, dragged, renamed and right-clicked.
 * Selection and dragging live in the organization store, shared by all cards, while hover,
 * renaming and the menu's position are the card's own state, passed down to the thumbnail, footer
 * and menu. Until the preset's document is in the cache, the card keeps itself registered with the
 * batch loader. Built-in presets can't be dragged and get neither the edit button nor the
 * selection dot.
 */
import { isBuiltInPresetId } from '@shared/presets/builtIn/builtInIds';
import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import { Check } from 'lucide-react';
import { type DragEvent, type MouseEvent, memo, useEffect, useState } from 'react';
import { ContextMenu, cn, Icon } from '@/components/ui';
import { editPreset } from '@/services/presetManager/presetActions';
import type { PresetBatchLoader } from '@/services/presetManager/presetBatchLoader';
import {
  presetIdsActedOn,
  selectIsMultiSelectMode,
  usePresetOrganization,
} from '@/stores/presetManager/presetOrganization';
import { usePresetStore } from '@/stores/presets/presetStore';
import { DefaultBadge } from './DefaultBadge';
import { PresetCardFooter } from './PresetCardFooter';
import { PresetCardThumbnail } from './PresetCardThumbnail';
import { presetActionsMenu } from './presetActionsMenu';

interface PresetCardProps {
  preset: CatalogEntry;
  loader: PresetBatchLoader;
  isDimmed?: boolean;
  /** Shows the selection dot before anything is selected. */
  isSelectable?: boolean;
  /**
   * Receives the card's id when the pointer enters and null when it leaves.
   */
  onHoverChange?(id: string | null): void;
  onDelete(ids: string[]): void;
}

/** The document tells whether the preset has a clip, and which media it needs. */
function useLoadedDocument(id: string, loader: PresetBatchLoader): void {
  const isLoaded = usePresetStore((state) => state.presetCache.has(id));

  useEffect(() => {
    if (isLoaded) return;

    loader.registerPreset(id);
    // Runs when the card goes away and also once the document arrives, since `isLoaded` is a
    // dependency. The effect then returns early, so a cached preset isn't registered again.
    return () => loader.unregisterPreset(id);
  }, [id, isLoaded, loader]);
}

function startCardDrag({ dataTransfer }: DragEvent, id: string): void {
  const presetIds = presetIdsActedOn(id);

  // A data transfer carries strings, so the ids travel as JSON. They form a list even when one
  // card is dragged.
  dataTransfer.setData('application/json', JSON.stringify({ presetIds }));
  // A drop target has to accept a copy; one that asks for a move gets no drop.
  dataTransfer.effectAllowed = 'copy';
  // The store tells the cards which of them are in flight, so that they fade. The end of the drag
  // clears this, whether or not anything was dropped.
  usePresetOrganization.getState().startDrag(presetIds);
}

/**
 * `memo` skips a card whose props are unchanged, so callers should pass a stable `loader` and
 * `onDelete`; an inline function would redraw every card each time.
 */
export const PresetCard = memo(function PresetCard(props: PresetCardProps) {
  const { preset, loader, isDimmed = false, isSelectable = false, onHoverChange, onDelete } = props;
  // Narrowed to a boolean for this id, so selecting one card doesn't redraw the rest unless
  // multi-select mode changes with it.
  const isSelected = usePresetOrganization((state) => state.selectedPresets.has(preset.id));
  const isDragged = usePresetOrganization((state) => state.draggedPresetIds.includes(preset.id));
  const isMultiSelectMode = usePresetOrganization(selectIsMultiSelectMode);
  const [isHovered, setHovered] = useState(false);
  const [isRenaming, setRenaming] = useState(false);
  // In viewport coordinates; null means that the menu is closed.
  const [menuPosition, setMenuPosition] = useState<{ x: number; y: number } | null>(null);
  const isBuiltIn = isBuiltInPresetId(preset.id);
  // Whether the dot shows without the pointer. When this is false, a card that isn't built in
  // still reveals its dot on hover or keyboard focus.
  const showsDot = !isBuiltIn && (isSelectable || isMultiSelectMode);
  const toggle = () => usePresetOrganization.getState().togglePresetSelection(preset.id);

  useLoadedDocument(preset.id, loader);

  function changeHover(isOver: boolean) {
    setHovered(isOver);
    onHoverChange?.(isOver ? preset.id : null);
  }

  function openMenu(event: MouseEvent) {
    const { left, bottom } = event.currentTarget.getBoundingClientRect();

    // Keeps the browser's own context menu from opening as well.
    event.preventDefault();
    // The footer's button sends a click, and the menu hangs from its lower left corner: a button
    // with left 300 and bottom 240 gives x 300, y 240. This also suits a click made from the
    // keyboard, which has no useful pointer position. A right click opens the menu at the pointer.
    setMenuPosition(event.type === 'click' ? { x: left, y: bottom } : { x: event.clientX, y: event.clientY });
  }

  // While the name is being edited, the card leaves right clicks to the browser. Drag events
  // bubble, so the target check ignores a drag that began on something inside the card. A click on
  // the picture edits the preset, but toggles its selection in multi-select mode or with Ctrl or
  // Cmd held.
  return (
    <div
      role="group"
      aria-label={preset.name}
      data-preset-card={preset.id}
      // In the name field, a drag selects text.
      draggable={!isBuiltIn && !isRenaming}
      className={cn(
        'group relative rounded-md border bg-surface-2 transition',
        isSelected ? 'border-focus bg-accent-soft ring-1 ring-focus' : 'border-default hover:border-strong',
        isDragged && 'opacity-50',
        isDimmed && 'opacity-40',
      )}
      onPointerEnter={() => changeHover(true)}
      onPointerLeave={() => changeHover(false)}
      onContextMenu={isRenaming ? undefined : openMenu}
      onDragStart={(event) => event.target === event.currentTarget && startCardDrag(event, preset.id)}
      onDragEnd={() => usePresetOrganization.getState().endDrag()}
    >
      <PresetCardThumbnail
        preset={preset}
        isHovered={isHovered}
        isMultiSelectMode={isMultiSelectMode}
        showsDot={showsDot}
      />
      <DefaultBadge presetId={preset.id} />
      {!isBuiltIn && (
        <>
          <button
            type="button"
            aria-label={`${isMultiSelectMode ? 'Select' : 'Edit'} ${preset.name}`}
            className="absolute inset-x-0 top-0 aspect-video w-full cursor-pointer rounded-t-md"
            onClick={(event) =>
              isMultiSelectMode || event.metaKey || event.ctrlKey ? toggle() : editPreset(preset.id)
            }
          />
          <button
            type="button"
            aria-label="Selected"
            aria-pressed={isSelected}
            className={cn(
              'absolute top-2 left-2.5 grid size-5 place-items-center rounded-full border border-on-color/70 bg-screen/50 text-on-color transition aria-pressed:border-on-color aria-pressed:bg-accent',
              !showsDot && 'opacity-0 group-hover:opacity-100 group-has-focus-visible:opacity-100',
            )}
            onClick={toggle}
          >
            {isSelected && <Icon icon={Check} size={13} />}
          </button>
        </>
      )}

      <PresetCardFooter
        preset={preset}
        isRenaming={isRenaming}
        onRenamingChange={setRenaming}
        onOpenMenu={openMenu}
      />

      {menuPosition && (
        <ContextMenu
          position={menuPosition}
          {...presetActionsMenu(preset, { onDelete, onRename: () => setRenaming(true) })}
          onClose={() => setMenuPosition(null)}
        />
      )}
    </div>
  );
});
