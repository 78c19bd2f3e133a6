/*
 * Offers the editor store's design to components: its current and selected nodes, and what is
 * derived from them or from all layouts. The derived values are memoized on the store values they
 * read, so unrelated changes in the editor do not compute them again.
 */
import type { PresetNode } from '@shared/presets/node';
import { useMemo } from 'react';
import { useShallow } from 'zustand/shallow';
import { selectCurrentNodes, selectSelectedNodes } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { designPalette } from '@/utils/editor/document/designPalette';
import { findLinkedPartners, layoutNodePool, type PoolNode } from '@/utils/editor/document/links';
import { type StreamBackground, streamBackgroundOf } from '@/utils/editor/document/streamBackground';

export function useCurrentNodes(): readonly PresetNode[] {
  return useEditorStore(selectCurrentNodes);
}

export function useSelectedNodes(): PresetNode[] {
  // Compared node by node, so a new array with the same nodes in the same order causes no render.
  return useEditorStore(useShallow(selectSelectedNodes));
}

export function useDesignPalette(): string[] {
  const layouts = useEditorStore((state) => state.layouts);
  const canvasBackground = useEditorStore((state) => state.canvasBackground);

  return useMemo(() => designPalette(layouts, canvasBackground), [layouts, canvasBackground]);
}

/** The nodes of every layout that may be brought over, and the linked copies of each current node. */
export function useLayoutNodePool(): { pool: PoolNode[]; partners: Map<string, PoolNode[]> } {
  const layouts = useEditorStore((state) => state.layouts);
  const layout = useEditorStore((state) => state.activeLayout);

  return useMemo(() => {
    // The partners are looked up in this same pool, so both results describe the same state of the
    // layouts.
    const pool = layoutNodePool(layouts);
    return { pool, partners: findLinkedPartners(pool, { layout, page: 0 }) };
  }, [layouts, layout]);
}

export function useStreamBackground(): StreamBackground {
  const nodes = useCurrentNodes();
  // Depends on the nodes of the current selection of layout alone, and is worked out again when
  // that array is replaced.
  return useMemo(() => streamBackgroundOf(nodes), [nodes]);
}
