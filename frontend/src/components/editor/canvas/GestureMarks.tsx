/*
 * Draws the gesture store's guides and marquee over the canvas, and lets the pointer through to
 * what lies below.
 */
import { useEditorStore } from '@/stores/editor/editorStore';
import { useGestureStore } from '@/stores/editor/gestureStore';
import { screenBoxStyle } from './screenBoxStyle';

/** The snap guides and the marquee of the drag in progress. */
export function GestureMarks() {
  const scale = useEditorStore((state) => state.scale);
  const guides = useGestureStore((state) => state.guides);
  const marquee = useGestureStore((state) => state.marquee);

  // Positions are multiplied by the scale here instead of scaling the wrapper, so lines stay one
  // pixel thin. The half pixel centres them: x 100 at scale 0.5 gives left 49.5.
  return (
    <div className="pointer-events-none absolute inset-0 *:absolute *:will-change-transform">
      {guides.x.map((x) => (
        <div
          key={`x${x}`}
          data-snap-guide
          className="-inset-y-3 w-px bg-aura-4"
          style={{ left: x * scale - 0.5 }}
        />
      ))}
      {guides.y.map((y) => (
        <div
          key={`y${y}`}
          data-snap-guide
          className="-inset-x-3 h-px bg-aura-4"
          style={{ top: y * scale - 0.5 }}
        />
      ))}
      {marquee && <div className="border border-focus bg-focus/15" style={screenBoxStyle(marquee, scale)} />}
    </div>
  );
}
