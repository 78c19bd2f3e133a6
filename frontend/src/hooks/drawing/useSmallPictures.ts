import { nodeTypeOf, type PresetNode } from '@shared/presets/node';
import { useMemo } from 'react';
import { findMediaItem } from '@/stores/media/mediaItems';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** A small drawing of a design takes the thumbnails of its photos: a decoded master holds some 30 times as much. */
export function useSmallPictures(
  nodes: readonly PresetNode[] | null | undefined,
): readonly PresetNode[] | null | undefined {
  const items = useUnifiedStore((state) => state.media.items);

  return useMemo(() => {
    const smallCopyOf = (node: PresetNode) =>
      nodeTypeOf(node) === 'image' ? findMediaItem(items, node.src)?.thumbRelPath : undefined;

    return nodes?.map((node) => {
      const src = smallCopyOf(node);
      return src ? { ...node, src } : node;
    });
  }, [nodes, items]);
}
