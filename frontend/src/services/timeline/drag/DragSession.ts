/*
 * Runs one drag across the timeline, from pick-up to drop. Pointer events only record where the
 * pointer is and when it was released; a loop on animation frames does the rest: it scrolls the
 * region, judges the target, publishes it to the drag store and opens groups that are hovered
 * over. The owner must finish with drop() or end(), as the loop and the window listeners run until
 * then.
 */
import { interactionActivity } from '@/services/performance/lagMonitor';
import { notify } from '@/stores/notifications/notify';
import { useGroupExpansionQueue } from '@/stores/timeline/groupExpansionQueue';
import { type Drag, type DropTarget, useDragStore } from '@/stores/timeline/view/dragStore';
import { createRendererLogger } from '@/utils/logger';
import { distanceToBox, type Point } from '@/utils/timeline/layout/timelineLayout';
import { notifyQuickAddFailed } from '../drops/addToTimeline';
import { applyDrop } from './applyDrop';
import { type DropRegion, pointInRegion, regionAt, restRegionAt, scrollNearEdge } from './dropRegions';
import { canJoinGroup, judgeDrop } from './judgeDrop';
import { scrollBeneath } from './scrollBeneath';

const log = createRendererLogger('DropStrategies');

const SPRING_LOAD_MS = 500;
const LONGEST_CLICK_MS = 500;
const REST_MS = 500;
/** A stalled frame must not throw the timeline along. */
const LONGEST_FRAME_MS = 50;

/** One drag, from the pick-up to the drop. It looks once a frame, as the timeline can move under a resting pointer. */
export class DragSession {
  /**
   * One signal serves all the window listeners, so a single abort removes them together.
   */
  private readonly listening = new AbortController();
  private frame = 0;
  private lastFrameAt = performance.now();
  private resting: { groupId: string; timer: ReturnType<typeof setTimeout> } | undefined;
  private hasLeftCard = false;
  /**
   * Infinity until the pointer is released, so a press still held never passes for a click.
   */
  private releasedAt = Number.POSITIVE_INFINITY;
  private rest: { region: DropRegion; since: number } | undefined;

  constructor(
    private readonly drag: Drag,
    /** Where the press that began it lay, and when it was. */
    private readonly press: { card: DOMRect; at: number },
    private pointer: Point,
    private readonly onFrame: (pointer: Point) => void,
  ) {
    const { signal } = this.listening;
    // Captured at the window, the moves arrive before a handler deeper in the page could stop
    // them.
    window.addEventListener('pointermove', this.follow, { capture: true, signal });
    const release = ({ timeStamp }: PointerEvent) => {
      this.releasedAt = timeStamp;
    };
    window.addEventListener('pointerup', release, { capture: true, signal });
    window.addEventListener('wheel', scrollBeneath, { passive: true, signal });
    document.body.classList.add('dragging');
    interactionActivity.set('DRAG_START');
    useDragStore.setState({ drag, target: null });
    this.frame = requestAnimationFrame(this.step);
  }

  /** An unsteady hand moves the pointer while it clicks. */
  isClick(): boolean {
    // With a press at 1000, a release at 1400 is a click and one at 1500 is not. Leaving the card
    // even once rules a click out.
    return !this.hasLeftCard && this.releasedAt - this.press.at < LONGEST_CLICK_MS;
  }

  drop(): void {
    // Judged afresh, because the target in the store is only as recent as the last frame.
    const target = this.findTarget();
    // Must come before the DROP activity is set, since end() sets it to IDLE. It also clears the
    // drag from the screen before a drop that may have to wait for its data.
    this.end();

    // A refusal is explained to the user; an unchanged place or no target at all ends quietly.
    if (target?.verdict === 'refused') notify.flash(target.hint);
    if (target?.verdict !== 'allowed') return;

    interactionActivity.set('DROP');
    applyDrop(this.drag, target.place)
      .catch((error: unknown) => {
        log.error('The drop failed', error);
        notifyQuickAddFailed('dropStrategies');
      })
      .finally(() => interactionActivity.set('IDLE'));
  }

  /**
   * Also the way to abandon a drag, as it applies nothing. The spring-load timer has to be cleared
   * too, or a group could open after the drag is over.
   */
  end(): void {
    this.listening.abort();
    cancelAnimationFrame(this.frame);
    clearTimeout(this.resting?.timer);
    document.body.classList.remove('dragging');
    interactionActivity.set('IDLE');
    useDragStore.setState({ drag: null, target: null });
  }

  private readonly follow = ({ clientX, clientY }: PointerEvent): void => {
    this.pointer = { x: clientX, y: clientY };
    this.hasLeftCard ||= distanceToBox(this.pointer, this.press.card) > 0;
  };

  private readonly step = (now: number): void => {
    const region = this.findRegion();
    // A frame that took 400 ms counts as 50, so at the full speed of 1.6 px per ms it scrolls 80
    // px rather than 640.
    if (region) scrollNearEdge(region, this.pointer, Math.min(now - this.lastFrameAt, LONGEST_FRAME_MS));

    // Looked up after the scroll, so that it fits the content now under the pointer.
    const target = this.findTarget();
    // Each judgement is a new object, so the contents are compared; by identity the store would be
    // written on every frame.
    if (JSON.stringify(target) !== JSON.stringify(useDragStore.getState().target)) {
      useDragStore.setState({ target });
      this.springLoad(target);
    }

    interactionActivity.set(target ? 'DRAG_OVER' : 'DRAG_MOVE');
    this.onFrame(this.pointer);
    this.lastFrameAt = now;
    this.frame = requestAnimationFrame(this.step);
  };

  /**
   * Keeps the clock for regions that need a rest: it starts on entering one, and starts over after
   * leaving or moving to another. A region entered at 2000 is returned from 2500 on.
   */
  private findRegion(): DropRegion | undefined {
    const restRegion = restRegionAt(this.pointer);
    if (!restRegion) this.rest = undefined;
    else if (this.rest?.region !== restRegion) this.rest = { region: restRegion, since: performance.now() };

    if (this.rest && performance.now() - this.rest.since >= REST_MS) return restRegion;
    // Until then the service beneath goes on scrolling, however far the pointer is from its edge.
    return regionAt(this.pointer, restRegion && Number.POSITIVE_INFINITY);
  }

  private findTarget(): DropTarget | null {
    const { drag, pointer } = this;
    const region = this.findRegion();
    if (!region) return null;

    const point = pointInRegion(region, pointer);
    return judgeDrop(drag, region.hitAt({ active: drag.active, point, canJoinGroup: canJoinGroup(drag) }));
  }

  /** Opens the group that the drag rests on, if it would take the drop. */
  private springLoad(target: DropTarget | null): void {
    const groupId = target?.verdict === 'allowed' && target.place.type === 'group' && target.place.groupId;
    // Moving about within one group leaves its timer running. Once the timer has fired, the group
    // isn't queued again until the drag has left it.
    if (groupId === this.resting?.groupId) return;

    clearTimeout(this.resting?.timer);
    const { queueExpansion } = useGroupExpansionQueue.getState();
    this.resting = groupId
      ? { groupId, timer: setTimeout(queueExpansion, SPRING_LOAD_MS, groupId) }
      : undefined;
  }
}
