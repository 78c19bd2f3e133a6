/*
 * Draws the frame around the selection and starts a resize or rotate gesture when one of its
 * handles is pressed. The frame is computed from the selected nodes that can be transformed,
 * unless the gesture store supplies one. It is laid out in screen pixels, so handles keep their
 * size at any zoom.
 */
import { RotateCw } from 'lucide-react';
import type { PointerEvent } from 'react';
import { cn, Icon } from '@/components/ui';
import { useShownNodes } from '@/hooks/editor/useShownNodes';
import { canTransform, selectionFrameOf } from '@/services/editor/gestures/gestureTargets';
import { startResize } from '@/services/editor/gestures/resizeGesture';
import { startRotate } from '@/services/editor/gestures/rotateGesture';
import { useEditorStore } from '@/stores/editor/editorStore';
import { useGestureStore } from '@/stores/editor/gestureStore';
import { boxAround, centreOf } from '@/utils/editor/geometry/frame';
import { cursorOf, HANDLES, type Handle, isCorner } from '@/utils/editor/geometry/handles';
import { screenBoxStyle } from './screenBoxStyle';

/** In screen pixels: a smaller node gets a frame of this size, so that its handles stay apart. */
const SMALLEST_FRAME = 36;
const GRIP = 'rounded-full border border-accent bg-on-color shadow-control';

/**
 * Stops the press from bubbling, so that an ancestor's pointer handler does not act on it as well.
 */
const claim = (start: (event: PointerEvent) => void) => (event: PointerEvent) => {
  event.stopPropagation();
  start(event);
};

/** An edge can be taken anywhere along its length. */
function ResizeHandle({ handle, rotation }: { handle: Handle; rotation: number }) {
  // A handle with x 0 sits on the top or bottom edge, so its grip lies flat.
  const edgeGrip = handle.x === 0 ? 'h-1.5 w-4' : 'h-4 w-1.5';

  // Maps -1, 0 and 1 to 0%, 50% and 100% of the frame. The right edge (x 1, y 0) sits at left 100%
  // and top 50%, 12 pixels wide and as tall as the frame. The cursor needs the rotation because
  // CSS does not turn cursors along with an element.
  return (
    <div
      data-resize-handle={handle.id}
      className="pointer-events-auto absolute grid -translate-1/2 touch-none place-items-center"
      style={{
        left: `${50 + handle.x * 50}%`,
        top: `${50 + handle.y * 50}%`,
        width: handle.x === 0 ? '100%' : isCorner(handle) ? 22 : 12,
        height: handle.y === 0 ? '100%' : isCorner(handle) ? 22 : 12,
        cursor: cursorOf(handle, rotation),
      }}
      onPointerDown={claim((event) => startResize(event, handle))}
    >
      <span className={cn(GRIP, isCorner(handle) ? 'size-3' : edgeGrip)} />
    </div>
  );
}

/** The frame around the selection, with its handles for resizing and turning. */
export function TransformHandles() {
  const nodes = useShownNodes();
  const canvas = useEditorStore((state) => state.canvasSize);
  const scale = useEditorStore((state) => state.scale);
  const selectedIds = useEditorStore((state) => state.selectedIds);
  const turningFrame = useGestureStore((state) => state.turningFrame);

  // Selected nodes that are not shown or cannot be transformed drop out, and without any left
  // there is no frame.
  const targets = nodes.filter((node) => selectedIds.includes(node.id) && canTransform(node));
  if (targets.length === 0) return null;

  const frame = turningFrame ?? selectionFrameOf(targets, canvas);
  // Grows the frame evenly around its centre. Dividing by the scale turns screen pixels into
  // canvas units: at scale 0.25 the minimum is 144 units, so a node 40 wide gets a frame that
  // shows as 36 pixels.
  const padded = boxAround(centreOf(frame), {
    width: Math.max(frame.width, SMALLEST_FRAME / scale),
    height: Math.max(frame.height, SMALLEST_FRAME / scale),
  });

  // The frame itself ignores the pointer and only its handles accept it, so presses inside the
  // frame reach what lies below. CSS turns it around its centre, the same point it was padded
  // around.
  return (
    <div
      aria-hidden
      data-selection-frame
      className="pointer-events-none absolute outline-1 outline-focus"
      style={{ ...screenBoxStyle(padded, scale), rotate: `${frame.rotation}deg` }}
    >
      <span className="absolute top-full left-1/2 h-5 w-px bg-focus" />
      <div
        data-rotate-handle
        className={cn(
          GRIP,
          'pointer-events-auto absolute top-full left-1/2 mt-5 grid size-6 -translate-x-1/2 cursor-grab touch-none place-items-center text-accent active:cursor-grabbing',
        )}
        onPointerDown={claim(startRotate)}
      >
        <Icon icon={RotateCw} size={13} />
      </div>
      {HANDLES.map((handle) => (
        <ResizeHandle key={handle.id} handle={handle} rotation={frame.rotation} />
      ))}
    </div>
  );
}
