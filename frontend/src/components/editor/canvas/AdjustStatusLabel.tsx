import { useAdjustStore } from '@/stores/editor/adjustStore';
import { selectCurrentNodes } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { NodeNote } from './NodeNote';

/** Says, over the node being adjusted, why it does not look as it will on the screen. */
export function AdjustStatusLabel() {
  const session = useAdjustStore((state) => state.session);
  const node = useEditorStore((state) => selectCurrentNodes(state).find(({ id }) => id === session?.nodeId));
  if (!session || !node || (!session.showOriginal && session.kind !== 'video')) return null;

  return (
    <NodeNote node={node}>{session.showOriginal ? 'Original' : 'Video paused while you adjust'}</NodeNote>
  );
}
