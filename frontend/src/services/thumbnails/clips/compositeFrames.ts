import type { CanvasSize } from '@shared/presets/canvas';
import { hasShapeOf } from '@shared/thumbnails/capture';
import { domToCanvas } from 'modern-screenshot';
import { contextOf, drawAtTarget, measureCaptureTarget } from '../capture/captureDrawing';
import { CaptureError } from '../capture/captureError';
import type { ClipSettings } from './clipOptions';

export interface Compositor {
  canvas: HTMLCanvasElement;
  /** Without a frame, the video's place shows what lies beneath it. */
  drawFrame(frame: HTMLCanvasElement | OffscreenCanvas | undefined): void;
  dispose(): void;
}

/** A run of nodes, and the video that is painted just before them. The first pass has none. */
interface PaintPass {
  video?: HTMLVideoElement;
  nodes: Set<Node>;
}

/** A video's own node opens the pass above it, so that a texture on the video stays on top. */
function buildPaintPlan(stage: HTMLElement): PaintPass[] {
  const plan: PaintPass[] = [{ nodes: new Set() }];

  for (const node of stage.querySelectorAll('[data-node-id]')) {
    const video = node.querySelector('video');
    if (video) plan.push({ video, nodes: new Set() });
    plan.at(-1)?.nodes.add(node);
  }
  return plan;
}

function captureNodeFilter({ nodes }: PaintPass) {
  return (node: Node): boolean => {
    if (node instanceof HTMLVideoElement) return false;
    return !(node instanceof HTMLElement && node.dataset.nodeId) || nodes.has(node);
  };
}

const describeSize = ({ width, height }: CanvasSize) => `${width}x${height}`;

function scaleBetween(designSize: CanvasSize, size: CanvasSize): number {
  const scale = size.width / designSize.width;
  if (hasShapeOf(designSize, size)) return scale;

  throw new CaptureError(
    'aspect-mismatch',
    `Capture failed: requested output ${describeSize(size)} does not match the document's ${describeSize(designSize)} aspect ratio (that width implies a height of ~${Math.round(designSize.height * scale)}).`,
  );
}

async function rasterize(stage: HTMLElement, pass: PaintPass, { designSize, size }: ClipSettings) {
  const layer = await domToCanvas(stage, {
    ...designSize,
    scale: scaleBetween(designSize, size),
    filter: captureNodeFilter(pass),
    style: pass.video ? { background: 'none' } : null,
  });
  if (Math.abs(layer.width - size.width) <= 1 && Math.abs(layer.height - size.height) <= 1) return layer;

  const message = `Capture failed: the rasterized layer is ${describeSize(layer)}, but must be ${describeSize(size)}.`;
  throw new CaptureError('encode-failed', message);
}

/** Draws once what lies below and above the first video. Any later video stands still, in the layer above. */
export async function compositeFrames(
  stage: HTMLElement,
  movingVideo: HTMLVideoElement,
  settings: ClipSettings,
): Promise<Compositor> {
  const { size, designSize, backgroundColor } = settings;
  const scale = scaleBetween(designSize, size);
  const newLayer = () => contextOf(Object.assign(document.createElement('canvas'), size));
  const [below, above, output] = [newLayer(), newLayer(), newLayer()];

  below.fillStyle = backgroundColor;
  below.fillRect(0, 0, size.width, size.height);

  for (const pass of buildPaintPlan(stage)) {
    const { video } = pass;
    if (video && video !== movingVideo) {
      const natural = { width: video.videoWidth, height: video.videoHeight };
      drawAtTarget(above, video, natural, measureCaptureTarget(video, stage), scale);
    }

    (video ? above : below).drawImage(await rasterize(stage, pass, settings), 0, 0, size.width, size.height);
  }

  const target = measureCaptureTarget(movingVideo, stage);

  return {
    canvas: output.canvas,

    drawFrame(frame) {
      output.drawImage(below.canvas, 0, 0);
      if (frame) drawAtTarget(output, frame, frame, target, scale);
      output.drawImage(above.canvas, 0, 0);
    },

    dispose() {
      // A canvas keeps its memory until it is collected, unless it has no area.
      for (const { canvas } of [below, above, output]) canvas.width = 0;
    },
  };
}
