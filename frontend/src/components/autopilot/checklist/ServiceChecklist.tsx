/*
 * Draws the rows in the order given and lets the items among them be dragged. Three kinds of row
 * share one list, but only items enter the sortable context; heard verses and restored additions
 * stay between them without being sortable. A drag sets draggedId, which fills the overlay, and
 * the drop calls moveChecklistItem with the ids of the dragged row and the row under it. The list
 * itself is not reordered here: the new order arrives through rows. The hooks for drops, scrolling
 * and movement all work on the same list element.
 */
import { DndContext, DragOverlay } from '@dnd-kit/core';
import { SortableContext, verticalListSortingStrategy } from '@dnd-kit/sortable';
import { type MouseEvent, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { useShallow } from 'zustand/react/shallow';
import { useEscapeLayer } from '@/components/ui';
import { useChecklistDrops } from '@/hooks/autopilot/useChecklistDrops';
import { useFlipAnimation } from '@/hooks/autopilot/useFlipAnimation';
import { useLiveRowInSight } from '@/hooks/autopilot/useLiveRowInSight';
import { useSortSensors } from '@/hooks/workspace/useSortSensors';
import { moveChecklistItem } from '@/services/autopilot/checklistActions';
import { serviceLedger } from '@/services/autopilot/ServiceLedgerClient';
import { leaveKeysToService } from '@/services/commands/leaveKeysToService';
import type { ChecklistRow } from '@/utils/autopilot/checklistRows';
import { heardCaption } from '@/utils/autopilot/heardCaption';
import { verticalListCollisionDetection } from '@/utils/timeline/drag/verticalListCollision';
import { dragSpeechFor } from '@/utils/workspace/dragSpeech';
import { AdditionRow } from './AdditionRow';
import { ChecklistEnd } from './ChecklistEnd';
import { ChecklistItemRow } from './ChecklistItemRow';
import { HeardRow } from './HeardRow';
import { SortableItemRow } from './SortableItemRow';

interface ServiceChecklistProps {
  rows: readonly ChecklistRow[];
  /** Beside the grid a click finds an item in the service; beside the strip it shows it. */
  isGrid: boolean;
}

/**
 * For item rows the key is the item's id. Rows item a, heard h, item b give [a, b], because
 * flatMap drops the empty array returned for the others.
 */
const itemIdsOf = (rows: readonly ChecklistRow[]) =>
  rows.flatMap(({ kind, key }) => (kind === 'item' ? key : []));

/**
 * React passes events up the component tree, so a press in a popup rendered elsewhere in the page
 * still arrives here. The DOM check lets through only presses that are really inside the list, and
 * leaves the popup its own keys.
 */
function leaveKeysUnlessInPopup(event: MouseEvent<HTMLElement>): void {
  if (event.target instanceof Node && event.currentTarget.contains(event.target)) leaveKeysToService(event);
}

/** The service from top to bottom, with what has been sung and shown. Dragging a row moves its item in the service. */
export function ServiceChecklist({ rows, isGrid }: ServiceChecklistProps) {
  const listRef = useRef<HTMLOListElement>(null);
  const sensors = useSortSensors();
  // The id of the row being dragged, or null. The overlay draws it with ChecklistItemRow and not
  // SortableItemRow, which would register the same id with the sortable context a second time.
  const [draggedId, setDraggedId] = useState<string | null>(null);
  // The same array while the items keep their order, since a new one would have every row drawn again.
  const itemIds = useShallow(itemIdsOf)(rows);

  // Active only during a drag. Clearing the id empties the overlay.
  useEscapeLayer(draggedId !== null, () => setDraggedId(null));
  useChecklistDrops(listRef, isGrid);
  useLiveRowInSight(listRef);
  useFlipAnimation(listRef, rows.map(({ key }) => key).join(), draggedId !== null);

  return (
    <DndContext
      sensors={sensors}
      collisionDetection={verticalListCollisionDetection}
      accessibility={dragSpeechFor(itemIds, { noun: 'item' })}
      onDragStart={({ active }) => setDraggedId(String(active.id))}
      onDragCancel={() => setDraggedId(null)}
      onDragEnd={({ active, over }) => {
        // Cleared before the move and also when there is none, so the lifted copy goes away in
        // either case.
        setDraggedId(null);
        // Released over no row, over is null and the order stays as it is.
        if (over) moveChecklistItem(String(active.id), String(over.id));
      }}
    >
      <SortableContext items={itemIds} strategy={verticalListSortingStrategy}>
        <ol
          ref={listRef}
          aria-label="Checklist"
          onMouseDown={leaveKeysUnlessInPopup}
          className="relative min-h-0 flex-1 overflow-x-hidden overflow-y-auto p-1.5"
        >
          {rows.map((row) => (
            <li
              key={row.key}
              data-flip-id={row.key}
              data-checklist-item={row.kind === 'item' ? row.key : undefined}
              className="animate-fade-in"
            >
              {row.kind === 'item' && <SortableItemRow itemId={row.key} isGrid={isGrid} />}
              {row.kind === 'heard' && <HeardRow entry={row.entry} />}
              {row.kind === 'restoredAddition' && (
                <AdditionRow
                  title={row.reference}
                  caption={heardCaption(row)}
                  onRemove={() => serviceLedger.removeAddition(row.key)}
                />
              )}
            </li>
          ))}
          {isGrid && <ChecklistEnd />}
        </ol>
      </SortableContext>
      {createPortal(
        <DragOverlay zIndex={350}>
          {draggedId && <ChecklistItemRow itemId={draggedId} isGrid={isGrid} isLifted />}
        </DragOverlay>,
        document.body,
      )}
    </DndContext>
  );
}
