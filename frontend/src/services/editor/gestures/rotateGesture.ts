/*
 * Rotates the selected nodes about the centre of their common frame while the pointer circles it.
 * Each preview finds the angle from the bearings of press and pointer, then moves every node's
 * centre around the pivot and turns the node by the same amount. Angles are taken from the state
 * at the press, so nothing builds up between moves.
 */
import type { Point, PresetNode } from '@shared/presets/node';
import { boxAround, centreOf, frameChanges, frameOf, turn } from '@/utils/editor/geometry/frame';
import { normalizeAngle, snapAngle } from '@/utils/editor/geometry/snapping';
import { editorPreferences } from '../editorPreferences';
import { gestureTargets } from './gestureTargets';
import { clickThrough } from './pressCanvas';
import { type Press, trackGesture } from './trackGesture';

/** Turns the selection about its centre. Shift does the opposite of the snapping preference. */
export function startRotate(press: Press): void {
  const { canvas, nodes, frame } = gestureTargets();
  const { snapWhenRotating } = editorPreferences();
  const pivot = centreOf(frame);
  // In degrees. Canvas y grows downwards, so a point straight below the pivot is at 90 and growing
  // angles run clockwise.
  const bearingOf = ({ x, y }: Point) => (Math.atan2(y - pivot.y, x - pivot.x) * 180) / Math.PI;

  function turned(node: PresetNode, degrees: number) {
    const own = frameOf(node, canvas);
    const centre = centreOf(own);
    const orbit = turn({ x: centre.x - pivot.x, y: centre.y - pivot.y }, degrees);
    const box = boxAround({ x: pivot.x + orbit.x, y: pivot.y + orbit.y }, own);

    return frameChanges(node, { ...own, ...box, rotation: normalizeAngle(own.rotation + degrees) }, canvas);
  }

  trackGesture(press, {
    onClick: () => clickThrough(press),
    preview({ start, point, keys }) {
      // Only the difference in bearing counts, so the frame does not jump to the pointer. A frame
      // at 10°, pressed at bearing 30 and dragged to 75, comes to 55°.
      const free = frame.rotation + bearingOf(point) - bearingOf(start);
      // Equal values mean free turning: the preference off without Shift, or on with Shift.
      const rotation = normalizeAngle(snapWhenRotating === keys.shiftKey ? free : snapAngle(free));

      // Nodes turn by the change in angle and so keep their own rotations relative to each other.
      // In the readout, 359.6 rounds to 360 and the remainder shows it as 0°.
      return {
        pending: new Map(nodes.map((node) => [node.id, turned(node, rotation - frame.rotation)])),
        turningFrame: { ...frame, rotation },
        readout: `${Math.round(rotation) % 360}°`,
      };
    },
  });
}
