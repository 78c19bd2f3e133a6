import type { CanvasSize } from '@shared/presets/canvas';
import type { PresetNode } from '@shared/presets/node';
import { memo, type ReactNode } from 'react';
import { PresetView } from '@/renderer/PresetView';
import { editorTextOf } from '@/renderer/text/sampleText';
import { nodePixelSize } from '@/utils/editor/document/nodeLabels';

interface NodeThumbnailProps {
  node: PresetNode;
  canvasSize: CanvasSize;
  /** Shown for a picture without a source and a video without a poster. */
  fallbackIcon?: ReactNode;
  previewLongVerse?: boolean;
}

/** One node alone, filling its parent. It is drawn at its true size and scaled, so text breaks as on the canvas. */
export const NodeThumbnail = memo(function NodeThumbnail(props: NodeThumbnailProps) {
  const { node, canvasSize, fallbackIcon, previewLongVerse } = props;

  if ((node.type === 'video' && !node.poster) || (node.type === 'image' && !node.src)) {
    return <div className="grid size-full place-items-center bg-preset/10 text-preset">{fallbackIcon}</div>;
  }

  const text = editorTextOf(node, previewLongVerse);
  const alone = { ...node, x: 0, y: 0, width: 1, height: 1, visible: true, text };

  return (
    <PresetView
      nodes={[alone]}
      canvasSize={nodePixelSize(node, canvasSize)}
      canvasBackground="transparent"
      className="h-full"
    />
  );
});
