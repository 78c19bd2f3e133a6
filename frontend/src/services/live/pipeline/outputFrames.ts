/*
 * Turns a slide's resolved designs into one frame each for MAIN, STREAM and CONFIDENCE, then sends
 * the set to the outputs. The dispatch commits the set at once or stages it at the barrier,
 * depending on the fade length, on what is already staged and on what is shown. Both ways lead to
 * the slide boundary, which is where a change that belongs to staged frames is made.
 */
import { type EngineFields, engineFieldsOf } from '@shared/engineFeed/engineFrame';
import { frameIdOf, frameLayerDigest } from '@shared/frames/frameDigest';
import type { LiveSlide } from '@shared/frames/liveSlide';
import { type FrameSet, MEDIA_FRAME_PREFIX, type OutputFrame } from '@shared/frames/outputFrame';
import { outputCanvasBackground } from '@shared/presets/style/canvasBackground';
import { barrierCoordinator } from '@/services/outputs/barrier/BarrierCoordinator';
import { announceSlideBoundary, onSlideBoundary } from '@/stores/live/slideBoundary';
import { useTransitionsStore } from '@/stores/live/transitionsStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { mediaNodeOf } from './mediaSlide';
import type { Design, SlideDesigns } from './slideDesigns';

type Picture = Omit<OutputFrame, 'frameId' | 'ts' | keyof EngineFields>;

export function buildOutputFrames(
  { main, stream }: SlideDesigns,
  slideId: string,
  slide: LiveSlide,
): FrameSet {
  const base = `${slide.kind === 'media' ? MEDIA_FRAME_PREFIX : 'browser'}-${slideId}`;
  const { durationMs } = useTransitionsStore.getState();
  const mediaNode = mediaNodeOf(slide);

  const drawing = ({ nodes, canvasSize }: Design) => ({
    nodes: mediaNode ? [...nodes, mediaNode] : nodes,
    canvasSize,
    presetId: slide.presetId,
  });

  // The id comes from the base and the picture alone, so neither the timestamp nor the fade length
  // has a part in it.
  const frameOf = (picture: Picture, fadeMs: number): OutputFrame => ({
    ...picture,
    frameId: frameIdOf(base, picture),
    ts: Date.now(),
    ...engineFieldsOf(fadeMs),
  });

  const canvasBackground = outputCanvasBackground(main.canvasBackground);
  const fumsToken = slide.payload?.fumsToken;

  // Only MAIN carries the usage token. CONFIDENCE gets a plain background without nodes, and a
  // fade of 0 whatever the operator has set.
  return {
    MAIN: frameOf({ output: 'MAIN', ...drawing(main), canvasBackground, fumsToken }, durationMs),
    STREAM: frameOf({ output: 'STREAM', ...drawing(stream), canvasBackground: 'transparent' }, durationMs),
    CONFIDENCE: frameOf({ output: 'CONFIDENCE', canvasBackground: '#000000' }, 0),
  };
}

function isFrameStaged(): boolean {
  return Object.values(useUnifiedStore.getState().outputs.staged).some(Boolean);
}

/** A cut that changes nothing but words has nothing to wait for. Everything else goes through the barrier. */
export function dispatchOutputFrames(frames: FrameSet): void {
  const { outputs } = useUnifiedStore.getState();

  // An output that shows nothing yet, or a frame without a digest, counts as changed and so sends
  // the whole set to the barrier.
  const changesOnlyText = (frame: OutputFrame) => {
    const shown = outputs.frames[frame.output];
    const digest = frameLayerDigest(frame);
    return shown !== null && digest !== null && digest === frameLayerDigest(shown);
  };

  const isCut = useTransitionsStore.getState().durationMs === 0;
  if (isCut && !isFrameStaged() && Object.values(frames).every(changesOnlyText)) {
    // The boundary is announced after the commit, so listeners already find the new frames in the
    // store.
    outputs.directCommitAllFrames(frames);
    announceSlideBoundary();
  } else {
    barrierCoordinator.stageFrames(frames);
  }
}

/** Makes a change in the turn in which the staged frames become visible, or at once when there are none. */
export function withStagedFrames(change: () => void): void {
  if (!isFrameStaged()) {
    change();
    return;
  }

  // Unsubscribing comes first, so the change is made once even if it leads to another boundary.
  const stop = onSlideBoundary(() => {
    stop();
    change();
  });
}
