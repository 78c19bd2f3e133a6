import type { CanvasSize } from '@shared/presets/canvas';
import type { PresetNode } from '@shared/presets/node';
import { LayerVideo } from './LayerVideo';

interface VideoStillFrameProps {
  node: PresetNode;
  /** The node's own, in canvas pixels. */
  size: CanvasSize;
  /** In seconds. */
  videoSeekTime: number;
}

/** One frame of a video node, in the node's shape and as large as its parent allows. */
export function VideoStillFrame({ node, size, videoSeekTime }: VideoStillFrameProps) {
  const aspectRatio = size.width / size.height;

  return (
    <div className="grid size-full place-items-center @container-[size]">
      <div
        data-testid="preset-video-bg"
        className="relative overflow-hidden bg-screen"
        style={{ aspectRatio, width: `min(100cqw, ${aspectRatio} * 100cqh)` }}
      >
        <LayerVideo node={node} seekTime={videoSeekTime} preload="metadata" />
      </div>
    </div>
  );
}
