/*
 * Draws the whole timeline along one axis as a small bar and lets the mouse scroll it. Positions
 * are shares of the layout's length, so item bars, live mark and thumb line up at any size of the
 * bar. The thumb is moved by writing its styles from the view watcher, not by rendering. A press
 * goes the other way, from pixels on the bar to a scroll of the surface, which the watcher then
 * picks up.
 */
import { clamp } from '@shared/utils/clamp';
import { type MouseEvent, memo, type RefObject, useEffect, useRef } from 'react';
import { cn } from '@/components/ui';
import { viewOf, watchView } from '@/hooks/timeline/useVisibleStretch';
import { selectLiveCard } from '@/stores/timeline/view/liveCard';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { findBox, stretchOf, type TimelineLayout } from '@/utils/timeline/layout/timelineLayout';
import { startPointerDrag } from '@/utils/workspace/pointerDrag';
import { KIND_LOOKS } from '../cards/kindLooks';

/** The style properties that place something along the bar, and that give it its least length. */
const ALONG = {
  x: { offset: 'left', size: 'width', across: 'inset-y-0', least: 'min-w-1' },
  y: { offset: 'top', size: 'height', across: 'inset-x-0', least: 'min-h-1' },
} as const;

const percent = (share: number) => `${share * 100}%`;

/** The whole service in small: a bar of its kind's colour for each item, red for the live slide. */
export function ServiceScrollbar({
  layout,
  scrollerRef,
}: {
  layout: TimelineLayout;
  scrollerRef: RefObject<HTMLElement | null>;
}) {
  const { axis, length } = layout;
  const { offset, size, across } = ALONG[axis];
  const thumbRef = useRef<HTMLDivElement>(null);

  useEffect(() => {
    const [scroller, thumb] = [scrollerRef.current, thumbRef.current];
    if (!scroller || !thumb) return;

    return watchView(scroller, axis, ({ start, end }) => {
      // When the whole length fits the view, hiding the thumb also makes the bar invisible,
      // through the has-[[hidden]] class.
      thumb.hidden = end - start >= length;
      // A translation, because a new offset would lay out and paint the window on every frame of a scroll.
      const along = (100 * start) / length;
      // The cq units measure the bar, which is a size container; a percentage would refer to the
      // thumb itself. Start 1000 of 4000 gives 25cqw.
      thumb.style.translate = axis === 'x' ? `${along}cqw 0` : `0 ${along}cqh`;
      thumb.style[size] = percent((end - start) / length);
    });
  }, [scrollerRef, axis, length, size]);

  function onMouseDown(event: MouseEvent<HTMLElement>): void {
    const scroller = scrollerRef.current;
    if (!scroller || event.button !== 0) return;

    const track = stretchOf(event.currentTarget.getBoundingClientRect(), axis);
    // Layout pixels for one pixel of the bar: 4000 over a 400 px bar gives 10.
    const scale = length / (track.end - track.start);
    const pressed = ((axis === 'x' ? event.clientX : event.clientY) - track.start) * scale;
    const view = viewOf(scroller, axis);
    // A grabbed thumb starts from the present view and so doesn't jump. A press beside it centres
    // the view there: at 150 px with scale 10 and a view 800 long, 1500 - 400 = 1100.
    const from = event.target === thumbRef.current ? view.start : pressed - (view.end - view.start) / 2;
    const scrollTo = (value: number) => scroller.scrollTo({ [offset]: clamp(value, 0, length) });

    scrollTo(from);
    startPointerDrag({
      event,
      axis,
      // Counted from the fixed start, so the clamping of one frame doesn't carry into the next.
      valueFor: (delta) => from + delta * scale,
      onFrame: scrollTo,
      onEnd: scrollTo,
    });
  }

  return (
    <div
      aria-hidden
      data-service-scrollbar
      onMouseDown={onMouseDown}
      className={cn(
        'relative shrink-0 cursor-pointer overflow-clip [container-type:size] [overflow-clip-margin:8px] has-[[hidden]]:invisible',
        axis === 'x' ? 'mx-3 mb-1 h-3' : 'my-3 mr-1 w-3',
      )}
    >
      <ItemBars layout={layout} />
      <LiveMark layout={layout} />
      <div
        ref={thumbRef}
        className={cn(
          'absolute min-h-3 min-w-3 rounded-full border border-strong bg-hover hover:bg-pressed moved-by-script',
          across,
        )}
      />
    </div>
  );
}

/** One path for each kind, so that a thousand items cost five elements. */
const ItemBars = memo(function ItemBars({ layout: { axis, length, items } }: { layout: TimelineLayout }) {
  // Keyed by colour, so kinds that share one also share a path.
  const outlines = new Map<string, string>();
  for (const { kind, box } of items) {
    const { start, end } = stretchOf(box, axis);
    // The view box is 3 units thick and the bar fills the middle one. An item from 100 to 300
    // gives “M100 1H300V2H100Z” along x.
    const outline = axis === 'x' ? `M${start} 1H${end}V2H${start}Z` : `M1 ${start}V${end}H2V${start}Z`;
    const { color } = KIND_LOOKS[kind];
    outlines.set(color, (outlines.get(color) ?? '') + outline);
  }

  return (
    <svg
      aria-hidden
      viewBox={axis === 'x' ? `0 0 ${length} 3` : `0 0 3 ${length}`}
      preserveAspectRatio="none"
      className="absolute size-full opacity-65"
    >
      {[...outlines].map(([color, outline]) => (
        <path key={color} d={outline} fill={color} />
      ))}
    </svg>
  );
});

function LiveMark({ layout }: { layout: TimelineLayout }) {
  const slide = useUnifiedStore(selectLiveCard);
  // A slide in a group is looked up under its parent, a loose one under its own id. Without a box
  // there is no mark.
  const box = slide && findBox(layout, slide.parentId ?? slide.id, slide.id);
  if (!box) return null;

  const { axis, length } = layout;
  // A short slide in a long service could shrink to a fraction of a pixel; the least length keeps
  // its mark visible.
  const { offset, size, least } = ALONG[axis];
  const { start, end } = stretchOf(box, axis);

  return (
    <div
      style={{ [offset]: percent(start / length), [size]: percent((end - start) / length) }}
      className={cn('absolute rounded-full bg-live', least, axis === 'x' ? 'inset-y-0.75' : 'inset-x-0.75')}
    />
  );
}
