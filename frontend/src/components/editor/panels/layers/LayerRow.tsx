/*
 * Renders one layer as a sortable list item: a drag handle or pin, a button that selects the
 * layer, and controls for visibility and lock. Facts that need the whole list (pinning, grouping,
 * links) arrive as props, while label, selection, layout fit and readability are read from the
 * stores. Clicks go out through the command services, and the row redraws when the changed node or
 * store value comes back.
 */
import { useSortable } from '@dnd-kit/sortable';
import type { PresetNode } from '@shared/presets/node';
import { roleFitsLayout } from '@shared/presets/roles/roleCompatibility';
import { roleInfoOf } from '@shared/presets/roles/roleRegistry';
import { effectiveRoleOf, nodeRoleOf } from '@shared/presets/roles/textRole';
import { Contrast, Eye, EyeOff, GripVertical, Group, Lock, LockOpen, Pin, TriangleAlert } from 'lucide-react';
import { memo } from 'react';
import { cn, Icon, IconButton } from '@/components/ui';
import { updateNode } from '@/services/editor/commands/nodeCommands';
import { selectNodes } from '@/services/editor/commands/selectionCommands';
import { useEditorStore } from '@/stores/editor/editorStore';
import { useReadabilityStore } from '@/stores/editor/readabilityStore';
import { nodeDisplayLabel } from '@/utils/editor/document/nodeLabels';
import { isThemeNode } from '@/utils/editor/document/themeNodes';
import { LinkedBadge } from '../../layer/LinkedBadge';
import { LayerBadge, LayerSummary } from './LayerSummary';

/**
 * Text has no entry because its row shows the label of its role instead.
 */
const KIND_LABELS = { image: 'Image', video: 'Video', shape: 'Shape' };

interface LayerRowProps {
  node: PresetNode;
  /** A background stays at the back. */
  isPinned: boolean;
  isGrouped: boolean;
  /** The names of the other layouts that share the node; empty when none does. */
  linkedWith: string;
}

/**
 * memo compares props shallowly, so a row is skipped while its node keeps its identity. That works
 * because the list passes booleans and a joined string, which compare by value, and not a fresh
 * array of names.
 */
export const LayerRow = memo(function LayerRow({ node, isPinned, isGrouped, linkedWith }: LayerRowProps) {
  const { id, type } = node;
  const label = useEditorStore((state) => nodeDisplayLabel(node, state.canvasSize));
  // The selector gives a boolean, so a change of selection redraws the rows whose answer flips and
  // not the whole list.
  const isSelected = useEditorStore((state) => state.selectedIds.includes(id));
  const showsHere = useEditorStore((state) => roleFitsLayout(effectiveRoleOf(node), state.activeLayout));
  const isHardToRead = useReadabilityStore((state) => state.hardToRead.has(id));

  // An unset visible counts as shown. The eye button writes isHidden as the new visible, so a
  // hidden layer gets true and a shown one gets false.
  const isHidden = node.visible === false;
  // The li is what moves, but the listeners sit on the handle, so a press elsewhere on the row
  // starts no drag. A pinned row is disabled both ways: it cannot be picked up, and no other layer
  // can be dropped on it, which keeps backgrounds last.
  const { setNodeRef, setActivatorNodeRef, attributes, listeners, transform, transition, isDragging } =
    useSortable({
      id,
      disabled: { draggable: isPinned, droppable: isPinned },
    });

  // The style takes just the y part of the transform, so a dragged row does not drift sideways; at
  // rest transform is null and the offset is 0px. A theme node gets a fixed lock icon in place of
  // the lock button, so its row offers no way to change the lock.
  return (
    <li
      ref={setNodeRef}
      style={{ transform: `translateY(${transform?.y ?? 0}px)`, transition }}
      className={cn(
        'relative flex items-center gap-1 rounded-md p-1',
        isSelected ? 'bg-accent-soft' : 'hover:bg-hover',
        isDragging && 'z-(--z-raised) bg-raised opacity-60 shadow-popover',
      )}
    >
      {isPinned ? (
        <span
          data-tooltip="Background always stays at the back"
          className="grid w-4 shrink-0 place-items-center"
        >
          <Icon icon={Pin} size={12} color="tertiary" label={`${label} is always at the back`} />
        </span>
      ) : (
        <IconButton
          ref={setActivatorNodeRef}
          {...attributes}
          {...listeners}
          icon={GripVertical}
          size="xs"
          label={`Reorder ${label}`}
          className="h-10 w-4 cursor-grab touch-none"
        />
      )}

      <button
        type="button"
        aria-pressed={isSelected}
        data-tooltip={label}
        onClick={() => selectNodes([id])}
        className="flex min-w-0 flex-1 items-center gap-2 rounded-xs text-left"
      >
        <LayerSummary
          node={node}
          label={label}
          detail={type === 'text' ? roleInfoOf(nodeRoleOf(node)).label : KIND_LABELS[type]}
        >
          {isGrouped && (
            <LayerBadge icon={Group} dataTour="preseteditor.layers-group-badge">
              In a group
            </LayerBadge>
          )}
          {!showsHere && (
            <LayerBadge
              icon={TriangleAlert}
              isWarning
              tooltip="Won't show here"
              dataTour="preseteditor.layers-role-wont-show"
            >
              Won't show
            </LayerBadge>
          )}
          {isHardToRead && (
            <LayerBadge icon={Contrast} isWarning>
              Hard to read
            </LayerBadge>
          )}
          {linkedWith && <LinkedBadge linkedWith={linkedWith} />}
        </LayerSummary>
      </button>

      <IconButton
        icon={isHidden ? EyeOff : Eye}
        size="xs"
        label={isHidden ? 'Show layer' : 'Hide layer'}
        title={isHidden ? 'Show' : 'Hide'}
        data-tour="preseteditor.layers-hide"
        onClick={() => updateNode(id, { visible: isHidden }, 'own')}
        className={cn(isHidden && 'text-accent-text')}
      />
      {isThemeNode(node) ? (
        <span data-tooltip="Part of the theme" className="grid size-6 shrink-0 place-items-center">
          <Icon icon={Lock} size={14} color="tertiary" label="Part of the theme" />
        </span>
      ) : (
        <IconButton
          icon={node.locked ? Lock : LockOpen}
          size="xs"
          label={node.locked ? 'Unlock layer' : 'Lock layer'}
          title={node.locked ? 'Unlock' : 'Lock'}
          data-tour="preseteditor.layers-lock"
          onClick={() => updateNode(id, { locked: !node.locked }, 'own')}
          className={cn(node.locked && 'text-accent-text')}
        />
      )}
    </li>
  );
});
