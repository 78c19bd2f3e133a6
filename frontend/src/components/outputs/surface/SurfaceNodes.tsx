import { emptyBoxesOf } from '@shared/frames/emptyBoxes';
import { isHidden } from '@shared/frames/layerType';
import type { CanvasSize } from '@shared/presets/canvas';
import type { PresetNode } from '@shared/presets/node';
import { useMemo } from 'react';
import type { DrawingOptions } from '@/components/drawing/NodeDrawing';
import { PresetNodeRenderer } from '@/components/drawing/PresetNodeRenderer';
import { useSurface } from '@/hooks/outputs/surfaceContext';
import { useHiddenTypesOfFrame } from '@/stores/live/hiddenLayersStore';
import { CanvasBox } from './CanvasBox';

interface SurfaceNodesProps extends DrawingOptions {
  nodes: readonly PresetNode[];
  canvasSize: CanvasSize;
  /** Everything on the frame that the nodes are from. It tells whether a lower third has its words. */
  frameNodes?: readonly PresetNode[];
  /** Whether they belong to the visible frame. */
  isVisible?: boolean;
}

const NO_NODES: readonly PresetNode[] = [];

/**
 * Nodes placed on the surface around them, without the kinds that the operator has cleared from its screen. On
 * the stream, the boxes behind the words go with them.
 */
export function SurfaceNodes({
  nodes,
  canvasSize,
  frameNodes = NO_NODES,
  isVisible = true,
  ...options
}: SurfaceNodesProps) {
  const surface = useSurface();
  const { kind, role, groupId, videoMode, scaleMode } = surface;
  const hiddenTypes = useHiddenTypesOfFrame(role, isVisible);
  const videoSurface = useMemo(() => ({ kind, outputType: role }), [kind, role]);

  const hiddenNodeIds = useMemo(() => {
    const emptyBoxes = emptyBoxesOf(role === 'STREAM' ? frameNodes : NO_NODES, hiddenTypes);
    // A background colour is never cleared.
    const isCleared = (node: PresetNode) =>
      isHidden(node, hiddenTypes) && !(options.videoIsBackground && node.type === 'shape');

    return nodes.filter((node) => isCleared(node) || emptyBoxes.has(node.id)).map(({ id }) => id);
  }, [nodes, frameNodes, role, hiddenTypes, options.videoIsBackground]);

  if (nodes.length === 0) return null;

  return (
    <CanvasBox canvas={canvasSize} surface={surface} scaleMode={scaleMode}>
      <PresetNodeRenderer
        nodes={nodes}
        canvasSize={canvasSize}
        hiddenNodeIds={hiddenNodeIds}
        videoMode={videoMode}
        videoGroupId={groupId}
        videoSurface={videoSurface}
        isPreview={kind === 'preview'}
        posterUnderlay={kind === 'preview'}
        audioMuted
        {...options}
      />
    </CanvasBox>
  );
}
