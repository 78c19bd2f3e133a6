import { useAdjustStore } from '@/stores/editor/adjustStore';
import { selectCurrentNodes } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';

/** Says, over the node being adjusted, why it does not look as it will on the screen. */
export function AdjustStatusLabel() {
  const session = useAdjustStore((state) => state.session);
  const node = useEditorStore((state) => selectCurrentNodes(state).find(({ id }) => id === session?.nodeId));
  if (!session || !node || (!session.showOriginal && session.kind !== 'video')) return null;

  return (
    <span
      role="status"
      data-adjust-label
      style={{ left: `${node.x * 100}%`, top: `${node.y * 100}%` }}
      className="pointer-events-none absolute z-(--z-raised) m-2 rounded-xs bg-screen/75 px-2 py-1 text-caption font-medium whitespace-nowrap text-on-color"
    >
      {session.showOriginal ? 'Original' : 'Video paused while you adjust'}
    </span>
  );
}
