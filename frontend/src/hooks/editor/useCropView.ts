import { cropViewOf } from '@/services/editor/cropMode';
import type { CropSession } from '@/stores/editor/cropStore';
import { useEditorStore } from '@/stores/editor/editorStore';
import { useShownNodes } from './useShownNodes';

/** The crop being edited, as the drag in progress has it. */
export function useCropView(session: CropSession | null) {
  const canvas = useEditorStore((state) => state.canvasSize);
  const node = useShownNodes().find(({ id }) => id === session?.nodeId);

  return session && node && cropViewOf(node, session, canvas);
}
