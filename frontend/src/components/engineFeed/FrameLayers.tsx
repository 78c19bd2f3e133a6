/*
 * Turns the typed layers of a frame into what one output surface shows: a colour at the back, the
 * nodes made from the layers, and the text on top. The role of the surface decides which layer
 * types are hidden and whether the frame brings a colour of its own.
 */
import { isHidden } from '@shared/frames/layerType';
import type { OutputFrame } from '@shared/frames/outputFrame';
import { PROJECTOR_CANVAS_SIZE } from '@shared/presets/canvas';
import { useMemo } from 'react';
import { useSurface } from '@/hooks/outputs/surfaceContext';
import { nodesOfLayers } from '@/services/engineFeed/layerNodes';
import { useHiddenTypesOfFrame } from '@/stores/live/hiddenLayersStore';
import { CanvasBox } from '../outputs/surface/CanvasBox';
import { SurfaceNodes } from '../outputs/surface/SurfaceNodes';
import { TextOverlay } from './TextOverlay';

/** Draws a frame that is made of typed layers instead of design nodes. */
export function FrameLayers({ frame, isVisible }: { frame: OutputFrame; isVisible: boolean }) {
  const { layers } = frame;
  const surface = useSurface();
  const hiddenTypes = useHiddenTypesOfFrame(surface.role, isVisible);
  // Keyed on the layers array, so a new frame object that carries the same array keeps its nodes.
  const nodes = useMemo(() => nodesOfLayers(layers), [layers]);

  // The stream keeps its key colour, and a video needs no colour behind it.
  const hasOwnColor = surface.role !== 'STREAM' && !layers.some(({ type }) => type === 'VIDEO');
  // Undefined leaves the div without a background, so what lies behind it shows through.
  // BACKGROUND and TEXT on a surface other than STREAM give the colour of the first BACKGROUND;
  // add a VIDEO and there is none.
  const color = hasOwnColor ? layers.find((layer) => layer.type === 'BACKGROUND')?.color : undefined;
  const text = layers.find((layer) => layer.type === 'TEXT');

  return (
    <div className="absolute inset-0" style={{ background: color }}>
      <SurfaceNodes nodes={nodes} canvasSize={PROJECTOR_CANVAS_SIZE} isVisible={isVisible} />
      {text && !isHidden(text, hiddenTypes) && (
        <CanvasBox canvas={PROJECTOR_CANVAS_SIZE} surface={surface} scaleMode={surface.scaleMode}>
          <TextOverlay runs={text.runs} />
        </CanvasBox>
      )}
    </div>
  );
}
