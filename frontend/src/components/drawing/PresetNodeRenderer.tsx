import { type CanvasSize, denormalizeNode, PROJECTOR_CANVAS_SIZE } from '@shared/presets/canvas';
import { memo, useMemo } from 'react';
import { withSampleText } from '@/utils/drawing/text/sampleText';
import { UniversalNodeRenderer, type UniversalNodeRendererProps } from './UniversalNodeRenderer';

export interface PresetNodeRendererProps extends UniversalNodeRendererProps {
  canvasSize?: CanvasSize;
  /** Fills the boxes that have a role with sample text. */
  previewSample?: boolean;
}

/** Draws stored nodes, whose boxes are fractions, at the full size of their canvas. */
export const PresetNodeRenderer = memo(function PresetNodeRenderer(props: PresetNodeRendererProps) {
  const { nodes, canvasSize = PROJECTOR_CANVAS_SIZE, previewSample = false, ...options } = props;
  const { width, height } = canvasSize;

  const pixelNodes = useMemo(
    () =>
      nodes?.map((node) => denormalizeNode(previewSample ? withSampleText(node) : node, { width, height })),
    [nodes, width, height, previewSample],
  );

  return <UniversalNodeRenderer nodes={pixelNodes} {...options} />;
});
