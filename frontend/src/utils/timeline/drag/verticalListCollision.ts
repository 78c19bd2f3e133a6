/*
 * Finds the list row that a dragged row is over, from its direction of travel and how far its
 * leading edge has entered each row.
 */
import { type CollisionDetection, closestCenter } from '@dnd-kit/core';

const OVERLAP_TO_SWAP = 0.55;

/** Judges by the dragged row's leading edge, so that a tall row can pass a short one. */
export const verticalListCollisionDetection: CollisionDetection = (args) => {
  const { active, collisionRect: dragged, droppableContainers, droppableRects } = args;
  const isMovingDown = dragged.top > (active.rect.current.initial?.top ?? dragged.top);

  const rows = droppableContainers
    .flatMap((droppableContainer) => {
      // Unmeasured rows are left out, and so are those without height, which would make the
      // division below meaningless.
      const rect = droppableRects.get(droppableContainer.id);
      return rect && rect.height > 0 ? [{ droppableContainer, rect }] : [];
    })
    .sort((a, b) => (isMovingDown ? b.rect.top - a.rect.top : a.rect.top - b.rect.top));

  // Rows farthest along the direction come first, so the farthest one entered deeply enough wins.
  for (const { droppableContainer, rect } of rows) {
    const overlap = isMovingDown ? dragged.bottom - rect.top : rect.bottom - dragged.top;
    const value = overlap / rect.height;
    if (value > OVERLAP_TO_SWAP) return [{ id: droppableContainer.id, data: { droppableContainer, value } }];
  }
  return closestCenter(args);
};
