/*
 * Decides what a layer shows for its frame: the stage monitor gets its own view, and other outputs
 * get the frame's nodes, its typed layers and a marker that reports the painting. The marker is
 * mounted in the same pass as the content, so onReady cannot run for a frame that is still being
 * waited for. Both parts read role and size from the surface's context.
 */
import { splitAtBackground } from '@shared/frames/backgroundNode';
import type { OutputFrame } from '@shared/frames/outputFrame';
import { canvasSizeOf } from '@shared/presets/canvas';
import { use, useMemo } from 'react';
import { FrameLayers } from '@/components/engineFeed/FrameLayers';
import { ConfidenceOutputBridge } from '@/components/stage/ConfidenceOutputBridge';
import { OwnerDocumentContext } from '@/hooks/outputs/ownerDocumentContext';
import { useSurface } from '@/hooks/outputs/surfaceContext';
import { useFrameReadiness } from '@/hooks/outputs/useFrameReadiness';
import { SurfaceNodes } from '../surface/SurfaceNodes';
import { OutputPaintMarker } from './OutputPaintMarker';
import { RenderErrorBoundary } from './RenderErrorBoundary';

interface OutputStageProps {
  frame: OutputFrame | null;
  isFront: boolean;
  /** False for the layer that is about to be replaced. */
  isNewest: boolean;
  /** Called once the frame is painted. Answers the way to take that back. */
  onReady?(): () => void;
}

/** What one layer of a frame gate draws. */
export function OutputStage({ frame, isFront, isNewest, onReady }: OutputStageProps) {
  const { kind, role, width, height } = useSurface();
  const isStage = role === 'CONFIDENCE';

  // The stage monitor shows its clock before anything has gone live.
  if (!frame && !(isStage && isFront)) return null;

  // The boundary is keyed by frame, so a failure caught for one slide is gone when the next one
  // comes.
  return (
    <RenderErrorBoundary key={frame?.frameId} portalName={`${kind}:${role}`}>
      {isStage && <ConfidenceOutputBridge width={width} height={height} followsLive={isNewest} />}
      {!isStage && frame && <FrameContent frame={frame} isFront={isFront} onReady={onReady} />}
    </RenderErrorBoundary>
  );
}

function FrameContent({
  frame,
  isFront,
  onReady,
}: Omit<OutputStageProps, 'isNewest'> & { frame: OutputFrame }) {
  // Sound needs both an output that has it and the front layer, so a staged frame stays silent.
  const { role, hasSound } = useSurface();
  // The background and what lies beneath it are left out here. The memo keeps the same array while
  // the frame's nodes are the same.
  const nodes = useMemo(() => splitAtBackground(frame.nodes).above, [frame.nodes]);
  const isReady = useFrameReadiness(frame, nodes, use(OwnerDocumentContext));

  // Nothing is drawn until the frame is ready, the marker included, so the layer sends no signal
  // too early.
  if (!isReady) return null;

  return (
    <>
      <SurfaceNodes
        nodes={nodes}
        frameNodes={frame.nodes}
        canvasSize={canvasSizeOf(frame)}
        isVisible={isFront}
        audioMuted={!(isFront && hasSound)}
      />
      {frame.layers.length > 0 && <FrameLayers frame={frame} isVisible={isFront} />}
      {onReady && <OutputPaintMarker frameId={frame.frameId} outputType={role} onReady={onReady} />}
    </>
  );
}
