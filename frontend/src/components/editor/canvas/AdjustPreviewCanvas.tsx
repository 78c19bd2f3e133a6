/*
 * Shows a live preview of picture adjustments on a WebGL canvas in the node's place.
 * useOriginalBitmap decodes the original at about the size shown on screen, and
 * AdjustPreviewCanvas draws that bitmap with the session's values whenever either changes. The
 * canvas stays invisible until a drawing succeeds. Bitmaps and the renderer hold resources outside
 * React, so each is released in an effect cleanup.
 */
import type { CanvasSize } from '@shared/presets/canvas';
import type { PresetNode } from '@shared/presets/node';
import { normalizedCrop } from '@shared/presets/style/crop';
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { type AdjustRenderer, createAdjustRenderer } from '@/services/adjust/adjustRenderer';
import { decodeOriginal } from '@/services/editor/adjust/originalMedia';
import type { AdjustSession } from '@/stores/editor/adjustStore';
import { useEditorStore } from '@/stores/editor/editorStore';
import { findNodeMedia } from '@/utils/editor/nodeElements';
import { createRendererLogger } from '@/utils/logger';
import { mediaFitStyle } from '@/utils/playback/mediaLayout';

const REDECODE_DELAY_MS = 250;

const log = createRendererLogger('AdjustableMedia');

/** Canvas pixels for each pixel of the media, as the node shows it. */
function magnificationOf(node: PresetNode, natural: CanvasSize): number {
  // A crop makes the whole media larger than the node. A node 400 wide that shows half the width
  // of a 1600 pixel original gives 400 / 0.5 / 1600 = 0.5.
  const crop = normalizedCrop(node);
  const across = node.width / (crop?.width ?? 1) / natural.width;
  const down = node.height / (crop?.height ?? 1) / natural.height;

  // 'contain' must fit both ways, so the smaller ratio holds; otherwise the media covers the box
  // by the larger. For 1600 by 800 media in a 400 by 400 node the ratios are 0.25 and 0.5.
  return !crop && node.fit === 'contain' ? Math.min(across, down) : Math.max(across, down);
}

/** The original at the size at which the screen shows it. Zooming in decodes it again; zooming out does not. */
function useOriginalBitmap(node: PresetNode, source: string): ImageBitmap | undefined {
  // The pixel ratio counts for 2 at most, which bounds the bitmap's size on very dense screens.
  const density = useEditorStore((state) => state.scale) * Math.min(window.devicePixelRatio || 1, 2);
  const [decoded, setDecoded] = useState<{ bitmap: ImageBitmap; density: number }>();

  // As an effect event it reads the node's current size when it runs, without a change to the node
  // starting a new decode.
  const decode = useEffectEvent(() => {
    const media = findNodeMedia(node.id);
    // A video is decoded at the moment it currently shows, so the preview matches the frame
    // beneath it.
    const videoSeconds = media instanceof HTMLVideoElement ? media.currentTime : undefined;
    return decodeOriginal(source, videoSeconds, (natural) => magnificationOf(node, natural) * density);
  });

  useEffect(() => {
    if (decoded && decoded.density >= density) return;

    // A decode cannot be called back once started. If it ends after the cleanup, its bitmap is
    // closed at once, as nothing else would hold it.
    let isCurrent = true;
    const failure = decoded
      ? 'Adjust preview could not decode a bigger picture'
      : 'Adjust preview could not load the original';
    const start = () =>
      decode().then(
        (bitmap) => (isCurrent ? setDecoded({ bitmap, density }) : bitmap.close()),
        (error) => isCurrent && log.warn(failure, { nodeId: node.id, error }),
      );
    // The first decode starts without delay. Later ones wait, and each change of density restarts
    // the timer, so a continuous zoom decodes once it settles.
    const timer = setTimeout(start, decoded ? REDECODE_DELAY_MS : 0);

    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [decoded, density, node.id]);

  // Closes a bitmap when its successor has been set, or on unmount.
  useEffect(() => () => decoded?.bitmap.close(), [decoded]);
  return decoded?.bitmap;
}

/** Draws the session's values over the original. Until it has drawn, the node's own media shows. */
export function AdjustPreviewCanvas({ node, session }: { node: PresetNode; session: AdjustSession }) {
  const canvasRef = useRef<HTMLCanvasElement>(null);
  const renderer = useRef<AdjustRenderer | null>(null);
  const bitmap = useOriginalBitmap(node, session.originalSrc);
  // Undefined until the first attempt.
  const [hasDrawn, setHasDrawn] = useState<boolean>();
  const { values, showOriginal } = session;

  useLayoutEffect(() => {
    renderer.current =
      canvasRef.current && createAdjustRenderer(canvasRef.current, { preserveDrawingBuffer: true });
    if (!renderer.current) log.warn('Adjust preview has no WebGL2 context', { nodeId: node.id });

    // React runs this cleanup before the effect runs again, so the ref still holds the old
    // renderer here.
    return () => renderer.current?.dispose();
  }, [node.id]);

  useLayoutEffect(() => {
    // Resizing a canvas clears it, and a new bitmap may bring a new size. Drawing in a layout
    // effect fills it again before the browser paints. Without a renderer the result is false and
    // the canvas stays hidden.
    if (bitmap) setHasDrawn(renderer.current?.render(bitmap, showOriginal ? {} : values) ?? false);
  }, [bitmap, values, showOriginal]);

  useEffect(() => {
    if (hasDrawn === false)
      log.warn('Adjust preview drew nothing; the picture shows instead', { nodeId: node.id });
  }, [hasDrawn, node.id]);

  return (
    <canvas
      ref={canvasRef}
      data-adjust-preview={hasDrawn ? 'ready' : 'loading'}
      width={bitmap?.width ?? 1}
      height={bitmap?.height ?? 1}
      className="pointer-events-none data-[adjust-preview=loading]:invisible"
      style={mediaFitStyle(node)}
    />
  );
}
