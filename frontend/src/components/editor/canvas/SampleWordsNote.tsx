/*
 * Finds the node being edited in the current layout and chooses the wording by whether its role
 * fits that layout.
 */
import { roleFitsLayout } from '@shared/presets/roles/roleCompatibility';
import { isSemanticRole, nodeRoleOf } from '@shared/presets/roles/textRole';
import { selectCurrentNodes } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { NodeNote } from './NodeNote';

/** Says, beside a text that is being typed, that the screens will not show what is typed. */
export function SampleWordsNote() {
  const layout = useEditorStore((state) => state.activeLayout);
  // Finds nothing while no text is being edited, because no node has a null id.
  const node = useEditorStore((state) =>
    selectCurrentNodes(state).find(({ id }) => id === state.editingNodeId),
  );
  const role = node && nodeRoleOf(node);
  // A text without a semantic role gets no note.
  if (!node || !isSemanticRole(role)) return null;

  return (
    <NodeNote node={node} isOutside>
      {roleFitsLayout(role, layout)
        ? 'Only a sample: each slide brings its own words'
        : "Won't show here. Plain text would"}
    </NodeNote>
  );
}
