/*
 * Shows the gesture store's readout 20 pixels to the right of the pointer and 40 above it, or
 * nothing while there is no readout.
 */
import { clamp } from '@shared/utils/clamp';
import { createPortal } from 'react-dom';
import { useGestureStore } from '@/stores/editor/gestureStore';

/** Room for the widest readout. */
const ROOM = { width: 140, height: 32, margin: 8 };

/** The position, size or angle, beside the pointer while it drags. */
export function DimensionTooltip() {
  const readout = useGestureStore((state) => state.readout);
  if (!readout) return null;

  // The portal keeps ancestors from clipping or shifting the fixed box. In a window 1000 wide, a
  // pointer at x 950 asks for 970 and gets 860.
  return createPortal(
    <div
      data-dimension-tooltip
      className="pointer-events-none fixed z-(--z-tooltip) rounded-sm bg-screen/85 px-2 py-1 text-caption font-medium whitespace-nowrap text-on-color tabular-nums will-change-transform"
      style={{
        left: clamp(readout.pointer.x + 20, ROOM.margin, window.innerWidth - ROOM.width),
        top: clamp(readout.pointer.y - 40, ROOM.margin, window.innerHeight - ROOM.height),
      }}
    >
      {readout.text}
    </div>,
    document.body,
  );
}
