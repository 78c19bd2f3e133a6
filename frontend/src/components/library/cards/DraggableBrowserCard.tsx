/*
 * Makes a library card draggable and reachable by keyboard. The item's preset is resolved first,
 * then the slide data is built from it, and that same slide goes into the drag data and to the
 * quick actions. Selection has two ways in: clicks and keys on the element pass through `select`,
 * while the drag data carries a `click` function that applies the same modifier test to a press.
 * Hover state drives the picture and is held back during a drag.
 */
import { useDraggable } from '@dnd-kit/core';
import { type KeyboardEvent, type MouseEvent, type ReactNode, useState } from 'react';
import { cn } from '@/components/ui';
import { useCardPreset } from '@/hooks/library/useCardPreset';
import type { Press } from '@/hooks/timeline/useCardGestures';
import type { BrowserCardItem } from '@/services/library/cardItems';
import { browserItemToSlideData } from '@/services/timeline/drops/browserItemToSlideData';
import { markKeyEventHandled } from '@/utils/keyboard';
import { BrowserCard } from './BrowserCard';
import { CardQuickActions } from './CardQuickActions';

const SOURCE_TYPE = 'sidebar';

const KIND_NAMES: Record<BrowserCardItem['kind'], string> = {
  verse: 'Verse',
  'verse-group': 'Passage',
  song: 'Song',
  slide: 'Slide',
  sermon: 'Slides',
  media: 'Media',
};

export interface DraggableBrowserCardProps {
  item: BrowserCardItem;
  checked?: boolean;
  /** A click with Command, Control or, for a range, Shift. */
  onSelectClick?(isRange: boolean): void;
  onContextMenu?(event: MouseEvent): void;
  onDoubleClick?(): void;
  /** Drawn over the picture. */
  children?: ReactNode;
}

/**
 * Shift counts by itself, so a range needs no second modifier.
 */
const isSelecting = ({ metaKey, ctrlKey, shiftKey }: Omit<Press, 'detail'>) => metaKey || ctrlKey || shiftKey;

function accessibleNameOf({ kind, title, excerpt, meta }: BrowserCardItem): string {
  // The media type wins over the excerpt: a video titled "Sunrise" becomes "Media Sunrise
  // (video)". With neither, `detail` is undefined and the name ends after the title.
  const detail = meta?.mediaType ? ` (${meta.mediaType})` : excerpt && `: ${excerpt.slice(0, 50)}...`;
  return `${KIND_NAMES[kind]} ${title}${detail ?? ''}`;
}

/** A card that can be dragged into the service, added to its end, or shown at once. */
export function DraggableBrowserCard(props: DraggableBrowserCardProps) {
  // Without a handler of its own, the card still suppresses the browser's context menu.
  const { item, checked, onSelectClick, onContextMenu = (event) => event.preventDefault() } = props;
  // Keyboard focus sets this as well as the pointer, but only when the focus is visible, so a
  // mouse press does not count as focus. On blur it stays true if the pointer is still over the
  // card.
  const [isHovered, setHovered] = useState(false);

  const { presetId: shownPresetId } = useCardPreset(item);
  // `||` lets an empty own id fall back to the preset from the hook, which `??` would not.
  const presetId = item.ownPresetId || shownPresetId;
  const slide = browserItemToSlideData({
    item,
    sourceType: SOURCE_TYPE,
    presetId,
    effectivePresetId: presetId,
  });
  // The listeners are spread ahead of the card's own handlers, so a handler the card sets itself
  // wins over a listener of the same name.
  const { setNodeRef, listeners, isDragging } = useDraggable({
    id: `${SOURCE_TYPE}-${item.id}`,
    data: {
      sourceType: SOURCE_TYPE,
      slide,
      card: item,
      click: (press: Press) => isSelecting(press) && onSelectClick?.(press.shiftKey),
    },
  });

  function select(event: MouseEvent | KeyboardEvent): void {
    // A plain click, or Enter or Space without a modifier, is left untouched: it is neither
    // cancelled nor marked as handled, so other handlers can still act on it.
    if (!onSelectClick || !isSelecting(event)) return;

    event.preventDefault();
    markKeyEventHandled(event.nativeEvent);
    onSelectClick(event.shiftKey);
  }

  return (
    <div
      ref={setNodeRef}
      {...listeners}
      role="group"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: a card holds buttons, so it cannot be one itself.
      tabIndex={0}
      aria-label={accessibleNameOf(item)}
      data-browser-card={item.kind}
      onClick={select}
      onKeyDown={(event) => ['Enter', ' '].includes(event.key) && select(event)}
      onContextMenu={onContextMenu}
      onDoubleClick={props.onDoubleClick}
      onPointerEnter={() => setHovered(true)}
      onPointerLeave={() => setHovered(false)}
      onFocus={({ target }) => target.matches(':focus-visible') && setHovered(true)}
      onBlur={({ currentTarget }) => setHovered(currentTarget.matches(':hover'))}
      className={cn(
        'group/card rounded-md transition',
        isDragging ? 'scale-95 cursor-grabbing opacity-50' : 'cursor-grab',
        item.media?.broken && 'cursor-pointer',
      )}
    >
      <BrowserCard item={item} checked={checked} isHovered={isHovered && !isDragging}>
        {!item.media?.broken && (
          <CardQuickActions
            itemLabel={item.title || 'this item'}
            data={slide}
            canShow={item.kind === 'media' || item.kind === 'verse'}
          />
        )}
        {props.children}
      </BrowserCard>
    </div>
  );
}
