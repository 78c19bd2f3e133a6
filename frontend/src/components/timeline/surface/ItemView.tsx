/*
 * Draws one timeline item: its band, its header and its cards, at the places the layout computed.
 * Boxes arrive in the coordinates of the whole surface and are tested against the drawn stretch as
 * such, then shifted to the item's own corner. While cards are leaving they take the place of the
 * present ones, inert and with an animation of their own. Whether the item is opening, new,
 * selected or being renamed comes from the store.
 */
import type { Box } from '@shared/presets/node';
import { useEffect } from 'react';
import { cn } from '@/components/ui';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { selectIsMarked } from '@/stores/workspace/selectionSlice';
import {
  type Axis,
  type ItemCell,
  overlaps,
  type Stretch,
  stretchOf,
} from '@/utils/timeline/layout/timelineLayout';
import { GroupHeader } from '../cards/GroupHeader';
import { tintOf } from '../cards/kindLooks';
import { RowHeader } from '../cards/RowHeader';
import { SlideCard } from '../cards/SlideCard';
import { boxStyle } from './boxStyle';

/** How far the band behind a group reaches past its cards in the strip. */
const BAND_OUTSET_PX = 5;
const NEW_GROUP_MS = 1_200;

/** One item with those of its cards that lie in `drawn`. */
export function ItemView({ item, axis, drawn }: { item: ItemCell; axis: Axis; drawn: Stretch }) {
  const { itemId, kind, groupKind, box, header, leavingCards } = item;
  const isGrid = axis === 'y';
  const isOpening = useUnifiedStore(
    ({ timeline }) => timeline.groups.get(itemId)?.animationPhase === 'expanding',
  );
  // In the strip this is false whatever is selected, so a new selection doesn't render the item
  // again.
  const isSelected = useUnifiedStore((state) => isGrid && selectIsMarked(state, itemId));
  // Its name goes on being typed wherever the view is.
  const isRenaming = useUnifiedStore(({ gridView }) => gridView.renamingItemId === itemId);
  const isNew = useUnifiedStore(({ timeline }) => timeline.newlyCreatedGroupIds.has(itemId));

  useEffect(() => {
    if (!isNew) return;

    // The id is handed on as the timer's argument. An item unmounted before the 1.2 s are over
    // cancels its timer, and the wait starts afresh if it mounts while still new.
    const timer = setTimeout(useUnifiedStore.getState().timeline.clearGroupNewFlag, NEW_GROUP_MS, itemId);
    return () => clearTimeout(timer);
  }, [isNew, itemId]);

  // The list item is itself placed, so its children need offsets from it: a card at x 520 in an
  // item at x 400 gets 120.
  const within = (part: Box) => ({ ...part, x: part.x - box.x, y: part.y - box.y });
  const isDrawn = (part: Box) => overlaps(stretchOf(part, axis), drawn);
  // A new group starts at tint 30 and drops to 9 once its flag is cleared, which the colour
  // transition turns into a fade.
  const band = groupKind && { background: tintOf(kind, isNew ? 30 : 9), borderColor: tintOf(kind, 24) };

  return (
    <li data-item-id={itemId} style={boxStyle(box)} className="timeline-glide">
      {header && (
        <div
          style={{ inset: isGrid ? 0 : -BAND_OUTSET_PX, ...band }}
          className={cn(
            'absolute rounded-lg border bg-surface-2 transition-colors duration-(--anim-slow)',
            isSelected && 'ring-2 ring-focus/70',
          )}
        />
      )}
      {header && (isRenaming || isDrawn(header)) && (
        <div style={boxStyle(within(header))}>
          {isGrid ? <RowHeader itemId={itemId} /> : <GroupHeader groupId={itemId} />}
        </div>
      )}

      {(leavingCards ?? item.cards).map(
        ({ slideId, box: card }, index) =>
          isDrawn(card) && (
            <div
              key={slideId}
              inert={leavingCards !== undefined}
              style={boxStyle(within(card))}
              className={cn(
                'timeline-glide',
                isOpening && 'animate-forward-in',
                leavingCards && 'animate-forward-out',
              )}
            >
              <SlideCard itemId={itemId} slideId={slideId} number={groupKind && index + 1} isGrid={isGrid} />
            </div>
          ),
      )}
    </li>
  );
}
