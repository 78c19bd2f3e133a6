/*
 * Builds the keyframes for an orb that flies along a curve to a target and then turns into the
 * target's outline. One function animates the orb itself, the other a clip path that opens from
 * the orb's circle to the target's shape. Both take their offsets from `orbTiming`, so they fit
 * together only when played over the same `totalMs`.
 */
import { clamp } from '@shared/utils/clamp';

interface Point {
  x: number;
  y: number;
}

export interface OrbFlight {
  from: Point;
  to: Point;
  /** Of the window. */
  center: Point;
  /** Whether it starts at another control, and not out of nothing. */
  startsFromElement: boolean;
}

/** Half the width of the orb's box. */
const ORB_RADIUS = 48;
const PATH_FRAMES = 8;
const SMOOTH = 'cubic-bezier(0.4, 0, 0.2, 1)';

/**
 * Comes to 1000 ms from an element and 1200 ms out of nothing, where the orb first has to appear.
 */
export function orbTiming(startsFromElement: boolean) {
  const spawnMs = startsFromElement ? 0 : 200;
  const travelMs = 600;
  const morphMs = 400;
  return { spawnMs, travelMs, morphMs, totalMs: spawnMs + travelMs + morphMs };
}

/** Where the path is drawn towards, so that it bows to the middle of the window. */
function controlPoint({ from, to, center }: OrbFlight): Point {
  const distance = Math.hypot(to.x - from.x, to.y - from.y);
  const middle = { x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 };
  // Without a distance there is no direction, and the division below would give NaN.
  if (distance === 0) return middle;

  const normal = { x: -(to.y - from.y) / distance, y: (to.x - from.x) / distance };
  // The sign of this dot product tells on which side of the straight line the centre lies.
  const towardsCenter = normal.x * (center.x - middle.x) + normal.y * (center.y - middle.y);
  // With the centre exactly on the line, the direction decides: a level flight bows upwards
  // whether it goes left or right.
  const side = Math.sign(towardsCenter) || (to.x <= from.x ? 1 : -1);
  const bow = 0.28 * distance;
  // A flight of 300 px reaches 84 px, one of 1000 px is held at 200, and one of 20 px gets 2.8.
  // The curve itself strays half as far, as a quadratic curve passes midway to its control point.
  const reach = side * (distance < 40 ? (bow * distance) / 40 : clamp(bow, 36, 200));
  return { x: middle.x + normal.x * reach, y: middle.y + normal.y * reach };
}

/** A little before the start, so that the orb seems to push itself off. */
function pushOff({ from, to }: OrbFlight): Point {
  // The 1 stands in for a zero distance, which leaves the start where it is.
  const distance = Math.hypot(to.x - from.x, to.y - from.y) || 1;
  return { x: from.x - (6 * (to.x - from.x)) / distance, y: from.y - (6 * (to.y - from.y)) / distance };
}

const easeInOut = (t: number) => (t < 0.5 ? 2 * t * t : 1 - (2 - 2 * t) ** 2 / 2);

/**
 * Points are centres, while the translation places the box's top left corner, hence the radius
 * taken off.
 */
const at = ({ x, y }: Point, scale: number) =>
  `translate(${x - ORB_RADIUS}px, ${y - ORB_RADIUS}px) scale(${scale})`;

/** The orb's way to its target. */
export function orbFlightKeyframes(flight: OrbFlight): Keyframe[] {
  const { from, to, startsFromElement } = flight;
  const { spawnMs, travelMs, morphMs, totalMs } = orbTiming(startsFromElement);
  const control = controlPoint(flight);

  const pointAt = (t: number): Point => {
    // The weights of a quadratic Bézier curve. They add up to 1, so t = 0 gives `from` and t = 1
    // gives `to`.
    const [start, bend, end] = [(1 - t) ** 2, 2 * t * (1 - t), t ** 2];
    return {
      x: start * from.x + bend * control.x + end * to.x,
      y: start * from.y + bend * control.y + end * to.y,
    };
  };

  const path = Array.from({ length: PATH_FRAMES }, (_, frame): Keyframe => {
    // Divided by one less than the count, so the last frame has part 1 and lands exactly on the
    // target.
    const part = frame / (PATH_FRAMES - 1);
    // The easing is already in the spacing of the points, a quarter of the time covering an eighth
    // of the curve, which is why the frames are joined linearly.
    const point = frame === 0 && startsFromElement ? pushOff(flight) : pointAt(easeInOut(part));
    return {
      transform: at(point, 1 - 0.08 * Math.sin(Math.PI * part)),
      opacity: 1,
      offset: (spawnMs + part * travelMs) / totalMs,
      easing: frame === PATH_FRAMES - 1 ? 'ease-in' : 'linear',
    };
  });

  return [
    ...(startsFromElement
      ? []
      : [{ transform: at(from, 0.4), opacity: 0, offset: 0, easing: 'cubic-bezier(0.34, 1.3, 0.64, 1)' }]),
    ...path,
    {
      transform: at(to, 1),
      opacity: 1,
      offset: (spawnMs + travelMs + 0.65 * morphMs) / totalMs,
      easing: 'ease-out',
    },
    { transform: at(to, 1), opacity: 0, offset: 1 },
  ];
}

/** How the orb becomes the outline of its target. */
export function orbShapeKeyframes(
  { to, startsFromElement }: OrbFlight,
  target: Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>,
  targetRadius: number,
  window: { width: number; height: number },
): Keyframe[] {
  const { spawnMs, travelMs, morphMs, totalMs } = orbTiming(startsFromElement);
  // `inset` measures from each edge inwards, so right and bottom are turned round: a right side at
  // 900 in a window of 1000 gives 100px.
  const clip = (left: number, top: number, right: number, bottom: number, radius: number) =>
    `inset(${top}px ${window.width - right}px ${window.height - bottom}px ${left}px round ${radius}px)`;

  // A square with sides of twice the radius and corners of that radius is a circle. Being an
  // `inset` like the target's shape, it can be interpolated into it.
  const round = clip(to.x - ORB_RADIUS, to.y - ORB_RADIUS, to.x + ORB_RADIUS, to.y + ORB_RADIUS, ORB_RADIUS);
  const shape = clip(target.left, target.top, target.right, target.bottom, targetRadius);
  // From an element, part 0 falls at 0.6 and part 0.65 at 0.86, the very offset at which the orb
  // starts to fade in `orbFlightKeyframes`.
  const inMorph = (part: number) => (spawnMs + travelMs + part * morphMs) / totalMs;

  return [
    { clipPath: round, opacity: 0, offset: 0 },
    { clipPath: round, opacity: 0, offset: inMorph(0), easing: 'linear' },
    { clipPath: round, opacity: 1, offset: inMorph(0.1), easing: SMOOTH },
    { clipPath: shape, opacity: 1, offset: inMorph(0.65) },
    { clipPath: shape, opacity: 1, offset: 1 },
  ];
}
