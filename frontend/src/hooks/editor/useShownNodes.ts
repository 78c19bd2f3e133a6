/*
 * Lays the gesture in progress over the stored nodes, and converts the result to canvas pixels for
 * drawing. The store's nodes are not touched: pending changes go into copies. Nodes without
 * changes keep their identity through both steps, which the cache of converted nodes relies on.
 */
import { type CanvasSize, denormalizeNode } from '@shared/presets/canvas';
import type { PresetNode } from '@shared/presets/node';
import { useMemo } from 'react';
import { useEditorStore } from '@/stores/editor/editorStore';
import { useGestureStore } from '@/stores/editor/gestureStore';
import { editorTextOf } from '@/utils/drawing/text/sampleText';
import { useCurrentNodes } from './useEditorDesign';

/** The current nodes as the gesture in progress has them. */
export function useShownNodes(): readonly PresetNode[] {
  const nodes = useCurrentNodes();
  const pending = useGestureStore((state) => state.pending);
  const copies = useGestureStore((state) => state.copies);

  // Copies made by the gesture come first, then the current nodes in their own order.
  return useMemo(
    () => [
      ...copies,
      ...nodes.map((node) => (pending.has(node.id) ? { ...node, ...pending.get(node.id) } : node)),
    ],
    [nodes, pending, copies],
  );
}

/**
 * Text nodes get the text the editor is to show before they are converted; other types are only
 * converted.
 */
function pixelNodeOf(node: PresetNode, canvas: CanvasSize, previewLongVerse: boolean): PresetNode {
  if (node.type !== 'text') return denormalizeNode(node, canvas);

  const text = editorTextOf(node, previewLongVerse);
  return denormalizeNode({ ...node, text }, canvas);
}

/** The nodes to draw, in canvas pixels. One that has not changed keeps its identity, and is not drawn again. */
export function usePixelNodes(): PresetNode[] {
  const nodes = useShownNodes();
  const canvas = useEditorStore((state) => state.canvasSize);
  const previewLongVerse = useEditorStore((state) => state.previewLongVerse);
  const editingNodeId = useEditorStore((state) => state.editingNodeId);

  // The result depends on the canvas and the verse preview, so a change of either starts an empty
  // cache. Entries are weakly held and go with their nodes.
  const convert = useMemo(() => {
    const converted = new WeakMap<PresetNode, PresetNode>();

    return (node: PresetNode) => {
      const pixelNode = converted.get(node) ?? pixelNodeOf(node, canvas, previewLongVerse);
      converted.set(node, pixelNode);
      return pixelNode;
    };
  }, [canvas, previewLongVerse]);

  // The text being edited skips the cache and the sample text, so the typist sees the node's own
  // text.
  return useMemo(
    () => nodes.map((node) => (node.id === editingNodeId ? denormalizeNode(node, canvas) : convert(node))),
    [nodes, editingNodeId, canvas, convert],
  );
}
