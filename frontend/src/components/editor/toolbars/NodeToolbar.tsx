/*
 * Picks the toolbar that fits the selection and animates it in and out. A single node gets the
 * controls for its type, or the locked ones if it is locked, and several nodes share the
 * multi-select toolbar. The controls never touch the store through this component directly: they
 * send patches to an onChange that is bound to their node and calls updateNode. When the selection
 * ends, the last nodes are kept so the toolbar can fade out with its content intact.
 */
import type { ToolbarPosition } from '@shared/presets/editorPreferences';
import type { PresetNode } from '@shared/presets/node';
import { cn, useLastDefined, usePresence } from '@/components/ui';
import { useSelectedNodes } from '@/hooks/editor/useEditorDesign';
import { updateNode } from '@/services/editor/commands/nodeCommands';
import { takeUndoStep } from '../controls/sliderDrag';
import { ToolbarFrame } from '../controls/ToolbarFrame';
import { MediaToolbar } from './MediaToolbar';
import { LockedToolbar, MultiSelectToolbar } from './SelectionToolbars';
import { ShapeToolbar } from './ShapeToolbar';
import { TextToolbar } from './TextToolbar';

/**
 * How long the toolbar stays mounted after the selection ends. If this were shorter than the CSS
 * transition, the exit would be cut off.
 */
const EXIT_MS = 200;

/** Each toolbar comes out of its own edge, and goes back into it. */
const SLIDE = {
  bottom: 'starting:translate-y-2.5 inert:translate-y-2.5',
  top: 'starting:-translate-y-2.5 inert:-translate-y-2.5',
  right: 'starting:translate-x-2.5 inert:translate-x-2.5',
};

/**
 * Keyed by node type, except for 'locked', which takes the place of the type for a locked node of
 * any kind.
 */
const TOOLBARS = {
  text: { label: 'Text', Controls: TextToolbar },
  shape: { label: 'Shape', Controls: ShapeToolbar },
  image: { label: 'Image', Controls: MediaToolbar },
  video: { label: 'Video', Controls: MediaToolbar },
  locked: { label: 'Locked element', Controls: LockedToolbar },
};

function toolbarFor(nodes: readonly PresetNode[]) {
  const [node] = nodes;
  if (!node || nodes.length > 1)
    return { label: 'Selection', controls: <MultiSelectToolbar nodes={nodes} /> };

  const { label, Controls } = TOOLBARS[node.locked ? 'locked' : node.type];
  // All texts share one key, so going from one text to another keeps the toolbar mounted along
  // with its local state, while other nodes get a fresh one for each id. takeUndoStep is called
  // anew for each change, which lets a whole slider drag be undone at once.
  const controls = (
    <Controls
      key={node.type === 'text' ? 'text' : node.id}
      node={node}
      onChange={(changes) => updateNode(node.id, changes, takeUndoStep())}
    />
  );
  return { label, controls };
}

/** The controls for whatever is selected. It goes on showing the last selection while it fades away. */
export function NodeToolbar({ position }: { position: ToolbarPosition }) {
  const selected = useSelectedNodes();
  const hasSelection = selected.length > 0;
  // An empty selection is passed as null, since an empty array would count as defined and replace
  // the nodes still being shown.
  const nodes = useLastDefined(hasSelection ? selected : null);
  // usePresence stands first in the condition because a hook must run on every render; behind the
  // check of nodes it could be skipped.
  if (!usePresence(hasSelection, EXIT_MS) || !nodes) return null;

  const { label, controls } = toolbarFor(nodes);

  // inert blocks input during the fade and also triggers the inert: classes that make up the exit
  // animation.
  return (
    <ToolbarFrame
      position={position}
      label={`${label} toolbar`}
      inert={!hasSelection}
      data-tour={label === TOOLBARS.text.label ? 'preseteditor.text-toolbar' : undefined}
      className={cn(
        'border-focus/40 transition-[opacity,scale,translate] duration-(--anim-fast) ease-out inert:border-default inert:ease-in',
        'starting:scale-95 starting:opacity-0 inert:scale-95 inert:opacity-0',
        SLIDE[position],
      )}
    >
      {controls}
    </ToolbarFrame>
  );
}
