import type { CanvasSize } from '@shared/presets/canvas';
import { domToCanvas } from 'modern-screenshot';
import { contextOf, drawAtTarget, measureCaptureTarget } from '@/renderer/capture/captureDrawing';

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

function isPaintedIn({ nodes }: PaintPass, node: Node): boolean {
  if (node instanceof HTMLVideoElement) return false;
  return !(node instanceof HTMLElement && node.dataset.nodeId) || nodes.has(node);
}

/** Draws once what lies below and above the first video. Any later video stands still, in the layer above. */
export async function compositeFrames(
  stage: HTMLElement,
  movingVideo: HTMLVideoElement,
  size: CanvasSize,
): Promise<Compositor> {
  const scale = size.width / stage.offsetWidth;
  const newLayer = () => contextOf(Object.assign(document.createElement('canvas'), size));
  const [below, above, output] = [newLayer(), newLayer(), newLayer()];

  // H.264 has no transparency.
  below.fillRect(0, 0, size.width, size.height);

  for (const pass of buildPaintPlan(stage)) {
    const { video } = pass;
    if (video && video !== movingVideo) {
      const natural = { width: video.videoWidth, height: video.videoHeight };
      drawAtTarget(above, video, natural, measureCaptureTarget(video, stage), scale);
    }

    const picture = await domToCanvas(stage, {
      scale,
      filter: (node) => isPaintedIn(pass, node),
      style: video ? { background: 'none' } : null,
    });
    (video ? above : below).drawImage(picture, 0, 0);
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
