import type { CanvasSize } from '@shared/presets/canvas';
import type { PresetNode } from '@shared/presets/node';
import { memo, type ReactNode } from 'react';
import { shallow } from 'zustand/shallow';
import { PresetView } from '@/components/drawing/PresetView';
import { editorTextOf } from '@/utils/drawing/text/sampleText';
import { nodePixelSize } from '@/utils/editor/document/nodeLabels';
import { VideoStillFrame } from './VideoStillFrame';

interface NodeThumbnailProps {
  node: PresetNode;
  canvasSize: CanvasSize;
  /** Shown for a picture without a source and a video without a poster. */
  fallbackIcon?: ReactNode;
  previewLongVerse?: boolean;
  /** A video then shows its frame at this many seconds, in place of its poster. */
  videoSeekTime?: number;
}

/** Where a node lies, and the stand-in icon, do not change its picture. */
function lookOf({ node: { x, y, zIndex, ...look }, fallbackIcon, ...options }: NodeThumbnailProps) {
  return { ...look, ...options };
}

function Thumbnail(props: NodeThumbnailProps) {
  const { node, canvasSize, fallbackIcon, previewLongVerse, videoSeekTime } = props;
  const size = nodePixelSize(node, canvasSize);

  if (node.type === 'video' && videoSeekTime !== undefined) {
    return <VideoStillFrame node={node} size={size} videoSeekTime={videoSeekTime} />;
  }

  if ((node.type === 'video' && !node.poster) || (node.type === 'image' && !node.src)) {
    return <div className="grid size-full place-items-center bg-preset/10 text-preset">{fallbackIcon}</div>;
  }

  const text = editorTextOf(node, previewLongVerse);
  const alone = { ...node, x: 0, y: 0, width: 1, height: 1, visible: true, text };

  return <PresetView nodes={[alone]} canvasSize={size} canvasBackground="transparent" className="h-full" />;
}

/** One node alone, filling its parent. It is drawn at its true size and scaled, so text breaks as on the canvas. */
export const NodeThumbnail = memo(Thumbnail, (before, after) => shallow(lookOf(before), lookOf(after)));
