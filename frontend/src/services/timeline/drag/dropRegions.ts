import { clamp } from '@shared/utils/clamp';
import { COLLISION_EDGE_MARGIN_PX, type Probe } from '@/utils/timeline/drag/collisions';
import type { DropHit } from '@/utils/timeline/drag/dragModel';
import { type Axis, distanceToBox, type Point, stretchOf } from '@/utils/timeline/layout/timelineLayout';

const EDGE_ZONE_PX = 64;
const FULL_SPEED_PX_PER_MS = 1.6;

/** A part of the window that takes drops. */
export interface DropRegion {
  element: HTMLElement;
  /** The way it scrolls while a drag rests near one of its ends. */
  scrollAxis?: Axis;
  /** Takes a drop only from a pointer that has rested in it for a while, since drags pass through it. */
  needsRest?: boolean;
  hitAt(probe: Probe): DropHit;
}

const regions = new Set<DropRegion>();

export function registerDropRegion(region: DropRegion): () => void {
  regions.add(region);
  return () => void regions.delete(region);
}

const distanceTo = ({ element }: DropRegion, pointer: Point) =>
  distanceToBox(pointer, element.getBoundingClientRect());

export function restRegionAt(pointer: Point): DropRegion | undefined {
  return [...regions].find((region) => region.needsRest && distanceTo(region, pointer) === 0);
}

/** The nearest region that takes drops at once. */
export function regionAt(pointer: Point, margin = COLLISION_EDGE_MARGIN_PX): DropRegion | undefined {
  return [...regions]
    .filter((region) => !region.needsRest && distanceTo(region, pointer) <= margin)
    .sort((a, b) => distanceTo(a, pointer) - distanceTo(b, pointer))[0];
}

/** For a pointer beside the region, its nearest point that can be seen. */
export function pointInRegion({ element }: DropRegion, pointer: Point): Point {
  const { left, top, right, bottom } = element.getBoundingClientRect();
  return {
    x: clamp(pointer.x, left, right) - left + element.scrollLeft,
    y: clamp(pointer.y, top, bottom) - top + element.scrollTop,
  };
}

/** The nearer the pointer is to an end, the faster. */
export function scrollNearEdge({ element, scrollAxis }: DropRegion, pointer: Point, elapsedMs: number): void {
  if (!scrollAxis) return;

  const { start, end } = stretchOf(element.getBoundingClientRect(), scrollAxis);
  const pullOf = (distance: number) => clamp(1 - distance / EDGE_ZONE_PX, 0, 1) ** 2;
  const pull = pullOf(end - pointer[scrollAxis]) - pullOf(pointer[scrollAxis] - start);
  if (pull === 0) return;

  element.scrollBy({ [scrollAxis === 'x' ? 'left' : 'top']: pull * FULL_SPEED_PX_PER_MS * elapsedMs });
}
