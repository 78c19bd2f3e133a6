import { isHidden } from '@shared/frames/layerType';
import type { CanvasSize } from '@shared/presets/canvas';
import type { PresetNode } from '@shared/presets/node';
import { useMemo } from 'react';
import type { DrawingOptions } from '@/components/drawing/NodeDrawing';
import { PresetNodeRenderer } from '@/components/drawing/PresetNodeRenderer';
import { useSurface } from '@/hooks/outputs/surfaceContext';
import { useHiddenTypes } from '@/stores/live/hiddenLayersStore';
import { CanvasBox } from './CanvasBox';

interface SurfaceNodesProps extends DrawingOptions {
  nodes: readonly PresetNode[];
  canvasSize: CanvasSize;
}

/** Nodes placed on the surface around them, without the kinds that the operator has cleared from its screen. */
export function SurfaceNodes({ nodes, canvasSize, ...options }: SurfaceNodesProps) {
  const surface = useSurface();
  const { kind, role, groupId, videoMode, scaleMode } = surface;
  const hiddenTypes = useHiddenTypes(role);
  const videoSurface = useMemo(() => ({ kind, outputType: role }), [kind, role]);

  // A background colour is never cleared.
  const hiddenNodeIds = useMemo(
    () =>
      nodes
        .filter(
          (node) => isHidden(node, hiddenTypes) && !(options.videoIsBackground && node.type === 'shape'),
        )
        .map(({ id }) => id),
    [nodes, hiddenTypes, options.videoIsBackground],
  );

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
