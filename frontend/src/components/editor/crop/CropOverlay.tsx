/*
 * Draws the crop controls over the node being cropped and turns presses on them into crop drags.
 * The view derived from the session gives the node's frame, the crop and an optional fixed ratio,
 * and from these the full picture is placed around the frame. A press on the picture starts a drag
 * without a handle, and a press on a bracket or bar starts one with it. The overlay itself lets
 * the pointer through, so the parts that can be dragged switch pointer events back on.
 */
import { cropBoxRect } from '@shared/presets/style/crop';
import type { PointerEvent } from 'react';
import { cn, useEscapeLayer } from '@/components/ui';
import { useCropView } from '@/hooks/editor/useCropView';
import { exitCrop } from '@/services/editor/cropMode';
import { startCropDrag } from '@/services/editor/gestures/cropGesture';
import type { CropSession } from '@/stores/editor/cropStore';
import { useEditorStore } from '@/stores/editor/editorStore';
import { cursorOf, HANDLES, type Handle, isCorner } from '@/utils/editor/geometry/handles';
import { screenBoxStyle } from '../canvas/screenBoxStyle';

/**
 * Called without a handle it makes the listener that pans the picture.
 */
const dragging = (handle?: Handle) => (event: PointerEvent) => {
  // Keeps the press from also reaching React handlers on the elements around the overlay.
  event.stopPropagation();
  startCropDrag(event, handle);
};

/** A bracket whose arms run into the box at a corner, and a bar on an edge. */
function CropHandle({ handle, rotation }: { handle: Handle; rotation: number }) {
  const { x, y } = handle;
  // The signs point the arms inwards. The top-left corner, x -1 and y -1, gives "M18 0H0V18",
  // which runs right and down from the corner. The right edge, x 1 and y 0, gives an upright bar
  // from y -10 to 10.
  const path = isCorner(handle) ? `M${-x * 18} 0H0V${-y * 18}` : `M${-y * 10} ${-x * 10}L${y * 10} ${x * 10}`;

  return (
    <svg
      aria-hidden
      data-crop-handle={handle.id}
      viewBox="-22 -22 44 44"
      fill="none"
      strokeLinecap="round"
      strokeLinejoin="round"
      className="pointer-events-auto absolute size-11 -translate-1/2 touch-none"
      style={{ left: `${50 + x * 50}%`, top: `${50 + y * 50}%`, cursor: cursorOf(handle, rotation) }}
      onPointerDown={dragging(handle)}
    >
      <path d={path} strokeWidth={6} className="stroke-screen/45" />
      <path d={path} strokeWidth={4} className="stroke-on-color" />
    </svg>
  );
}

/** Dims the picture outside the node's box, and lets the picture and the box's edges be dragged. */
export function CropOverlay({ session }: { session: CropSession }) {
  const scale = useEditorStore((state) => state.scale);
  const view = useCropView(session);

  // Stands before the early return because hooks must run in the same order on each render.
  useEscapeLayer(true, exitCrop);
  if (!view) return null;

  const { frame, crop, ratio } = view;
  // Measured from the frame's top-left corner, not the canvas's, so negating its x and y below
  // leads back to the frame from inside the picture.
  const picture = cropBoxRect(crop, frame);

  // The dimming is a huge outline around the frame, cut off at the picture's edges by
  // `overflow-hidden`. Flips apply to the picture layer alone, so the handles keep their sides.
  // With a fixed ratio the edge bars are left out and the corners remain.
  return (
    <div
      data-crop-overlay
      className="pointer-events-none absolute"
      style={{ ...screenBoxStyle(frame, scale), rotate: `${frame.rotation}deg` }}
    >
      <div
        className={cn('absolute inset-0', {
          '-scale-x-100': frame.isFlippedX,
          '-scale-y-100': frame.isFlippedY,
        })}
      >
        <div
          data-crop-pan
          className="pointer-events-auto absolute cursor-move touch-none overflow-hidden"
          style={screenBoxStyle(picture, scale)}
          onPointerDown={dragging()}
        >
          <div
            data-crop-dim
            className="absolute outline-[100000px] outline-screen/55"
            style={screenBoxStyle({ ...frame, x: -picture.x, y: -picture.y }, scale)}
          />
        </div>
      </div>

      <div className="absolute inset-0 outline-2 outline-focus" />
      {HANDLES.filter((handle) => !ratio || isCorner(handle)).map((handle) => (
        <CropHandle key={handle.id} handle={handle} rotation={frame.rotation} />
      ))}
    </div>
  );
}
