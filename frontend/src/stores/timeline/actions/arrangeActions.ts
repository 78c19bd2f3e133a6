/*
 * Moves and removes entries of the timeline. The moves and removals ask `isBlocked` first, work
 * out a new order or new records from `current()`, and hand the result to `commit` in one go. When
 * there is nothing to move or remove, they commit nothing.
 */
import { countTimelineSlides, getGroupChildCount } from '@shared/timeline/queries';
import { emptyTimeline } from '@shared/timeline/timeline';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import { buildRemoveIdsResult, insertedAt, movedWithin } from '@/utils/timeline/edits';
import { log, type TimelineContext } from '../timelineContext';

export interface ArrangeActions {
  /** `toIndex` counts places in the order without the moved entry. */
  reorderSlides(fromIndex: number, toIndex: number): void;
  /** Moves top-level items together, to before whatever stands at `targetIndex` now. */
  moveSlidesBlock(ids: readonly string[], targetIndex: number): void;
  /** Removes a slide, or a group with its children. */
  removeSlide(id: string): void;
  removeMultiple(ids: readonly string[]): void;
  clearAllSlides(): void;
}

export function createArrangeActions({ current, commit, isBlocked }: TimelineContext): ArrangeActions {
  // Answers whether anything was removed, which lets `removeSlide` stay silent in telemetry for an
  // id that matched nothing.
  function remove(ids: readonly string[]): boolean {
    const { removedIds, ...timeline } = buildRemoveIdsResult(ids, current());
    if (removedIds.length === 0) return false;

    commit(timeline);
    return true;
  }

  return {
    reorderSlides(fromIndex, toIndex) {
      if (isBlocked('reorderSlides')) return;

      const { length } = current().timelineOrder;
      const timelineOrder = movedWithin(current().timelineOrder, fromIndex, toIndex);
      if (!timelineOrder) {
        // The order has refused the move by now, so this only picks which index to name; `toIndex`
        // gets the blame when `fromIndex` is in range.
        const culprit =
          fromIndex < 0 || fromIndex >= length ? `fromIndex ${fromIndex}` : `toIndex ${toIndex}`;
        log.error(`reorderSlides: Invalid ${culprit} (timelineOrder.length: ${length})`);
      } else if (fromIndex !== toIndex) {
        commit({ timelineOrder });
      }
    },

    moveSlidesBlock(ids, targetIndex) {
      if (isBlocked('moveSlidesBlock')) return;

      const { timelineOrder } = current();
      const moving = new Set(ids);
      // Filtering the order, not `ids`, keeps the block in timeline order and drops ids that are
      // not top-level.
      const block = timelineOrder.filter((id) => moving.has(id));
      if (block.length === 0) return;

      const stays = (id: string) => !moving.has(id);
      // The target is counted again without the moved items before it. In a, b, c, d, moving a and
      // c to 3 leaves one staying item before d, so index 1 in b, d gives b, a, c, d.
      const index = timelineOrder.slice(0, Math.max(0, targetIndex)).filter(stays).length;
      commit({ timelineOrder: insertedAt(timelineOrder.filter(stays), index, ...block) });
    },

    removeSlide(id) {
      if (isBlocked('removeSlide')) return;

      // Taken before the removal, because the group and its child count can no longer be looked up
      // afterwards. `slideCount` below is read after it.
      const { groups } = current();
      if (!remove([id])) return;

      const props = {
        wasGroup: groups.has(id),
        childCount: getGroupChildCount(id, groups),
        slideCount: countTimelineSlides(current()),
      };
      emitTelemetry({ kind: 'slide.deleted', v: 1, props });
    },

    removeMultiple(ids) {
      if (!isBlocked('removeMultiple')) remove(ids);
    },

    clearAllSlides() {
      log.info('Clearing all slides from timeline');
      commit({ ...emptyTimeline(), initialized: false });
    },
  };
}
