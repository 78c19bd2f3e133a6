/*
 * Draws the nodes of a stage preset on a canvas of fixed size, which CanvasBox fits into the width
 * and height asked for. The preset's background fills the whole surface, including the area around
 * the canvas. Each node sits in a LayerFade that is told whether the node's layer is hidden.
 * Elements also learn whether they show live content or a sample.
 */
import type { LayerType } from '@shared/frames/layerType';
import { fillCss } from '@shared/presets/style/fill';
import { CanvasBox } from '@/components/outputs/surface/CanvasBox';
import { LayerFade } from '@/components/outputs/surface/LayerFade';
import { type ConfidenceContent, SAMPLE_CONTENT } from '@/utils/stage/confidenceContent';
import { CONFIDENCE_CANVAS, confidenceLayerType } from '@/utils/stage/confidenceNode';
import type { ConfidencePreset } from '@/utils/stage/confidencePreset';
import { ConfidenceElement } from './ConfidenceElement';

const CANVAS = { width: CONFIDENCE_CANVAS.WIDTH, height: CONFIDENCE_CANVAS.HEIGHT };

interface ConfidencePresetRendererProps {
  preset: ConfidencePreset;
  /** Without content the preset is previewed with a sample. */
  content?: ConfidenceContent;
  width: number;
  height: number;
  /**
   * When left out, no layer is hidden.
   */
  hiddenLayers?: ReadonlySet<LayerType>;
}

/** A stage display at any size, letterboxed. */
export function ConfidencePresetRenderer({
  preset,
  content,
  width,
  height,
  hiddenLayers,
}: ConfidencePresetRendererProps) {
  return (
    <div
      className="relative overflow-hidden antialiased"
      style={{ width, height, background: fillCss(preset.canvasBackground) }}
    >
      <CanvasBox canvas={CANVAS} surface={{ width, height }}>
        {preset.nodes.map((node) => {
          // Hiding works by layer type, not by node, so nodes that share a type are hidden and
          // shown together.
          const layerType = confidenceLayerType(node);

          return (
            <LayerFade
              key={node.id}
              isHidden={hiddenLayers?.has(layerType) ?? false}
              data-confidence-layer={layerType}
            >
              <ConfidenceElement
                node={node}
                content={content ?? SAMPLE_CONTENT[preset.targetType]}
                isPreview={!content}
              />
            </LayerFade>
          );
        })}
      </CanvasBox>
    </div>
  );
}
