/*
 * Draws the layers as sortable rows and turns a finished drag into a new stacking order. The nodes
 * are sorted front to back, split into movable layers and backgrounds, and joined again with the
 * backgrounds last. On a drop, onDragEnd moves one entry in that order and hands it to
 * reorderNodes; no order is kept in local state, so the rows follow the nodes prop.
 */
import {
  closestCenter,
  DndContext,
  type DragEndEvent,
  KeyboardSensor,
  PointerSensor,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import {
  arrayMove,
  SortableContext,
  sortableKeyboardCoordinates,
  verticalListSortingStrategy,
} from '@dnd-kit/sortable';
import type { PresetNode } from '@shared/presets/node';
import { sortNodesByZIndex } from '@shared/presets/stacking';
import { reorderNodes } from '@/services/editor/commands/arrangeCommands';
import { useEditorStore } from '@/stores/editor/editorStore';
import { backgroundsOf } from '@/utils/editor/document/layerOrder';
import { layoutNamesOf, type PoolNode } from '@/utils/editor/document/links';
import { LayerRow } from './LayerRow';

/**
 * A press must travel 4 px before it counts as a drag, so a plain click on the handle moves
 * nothing.
 */
const POINTER_OPTIONS = { activationConstraint: { distance: 4 } };
const KEYBOARD_OPTIONS = { coordinateGetter: sortableKeyboardCoordinates };

interface LayerListProps {
  nodes: readonly PresetNode[];
  partners: ReadonlyMap<string, PoolNode[]>;
}

/** The layout's nodes from front to back. Backgrounds come last and cannot be dragged. */
export function LayerList({ nodes, partners }: LayerListProps) {
  const category = useEditorStore((state) => state.category);
  const sensors = useSensors(
    useSensor(PointerSensor, POINTER_OPTIONS),
    useSensor(KeyboardSensor, KEYBOARD_OPTIONS),
  );

  const frontFirst = sortNodesByZIndex(nodes).reverse();
  const backgrounds = backgroundsOf(nodes);
  const movable = frontFirst.filter((node) => !backgrounds.has(node));
  const rows = [...movable, ...frontFirst.filter((node) => backgrounds.has(node))];
  // Nodes without a groupId share the undefined key, which is why the row also tests groupId
  // itself. A group with one member left gets no badge.
  const groups = Map.groupBy(nodes, (node) => node.groupId);

  function onDragEnd({ active, over }: DragEndEvent) {
    const from = movable.findIndex((node) => node.id === active.id);
    const to = movable.findIndex((node) => node.id === over?.id);

    // Movable rows come first, so an index into movable is also valid in rows. With [A, B, C, bg],
    // dropping C on A gives from 2 and to 0, then [C, A, B, bg], reversed to [bg, B, A, C]. With
    // no drop target, to is -1 and nothing happens.
    if (from >= 0 && to >= 0 && from !== to) reorderNodes(arrayMove(rows, from, to).reverse());
  }

  return (
    <DndContext sensors={sensors} collisionDetection={closestCenter} onDragEnd={onDragEnd}>
      <SortableContext items={movable} strategy={verticalListSortingStrategy}>
        <ul aria-label="Layers" className="-mx-1.5 flex flex-col gap-0.5">
          {rows.map((node) => (
            <LayerRow
              key={node.id}
              node={node}
              isPinned={backgrounds.has(node)}
              isGrouped={Boolean(node.groupId) && groups.get(node.groupId)?.length !== 1}
              linkedWith={partners.has(node.id) ? layoutNamesOf(partners.get(node.id) ?? [], category) : ''}
            />
          ))}
        </ul>
      </SortableContext>
    </DndContext>
  );
}
