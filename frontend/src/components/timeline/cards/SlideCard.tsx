/*
 * Draws one slide as a card: its picture, a button over it, and a strip of tags along the bottom.
 * The button presents the slide through useCardGestures, and its rings show the live and selected
 * states. Caption and LoopMark fill the strip from the slide's kind, section label and media type.
 */
import { parseSectionLabel } from '@shared/song/sectionLabels';
import type { SlideV3 } from '@shared/timeline/slide';
import { Repeat } from 'lucide-react';
import { memo } from 'react';
import { LiveBadge } from '@/components/live/LiveBadge';
import { SectionChip } from '@/components/songs/sections/SectionChip';
import { cn } from '@/components/ui';
import { useCardGestures } from '@/hooks/timeline/useCardGestures';
import { presentCard } from '@/services/timeline/view/cardActions';
import { videoSlideLoops } from '@/stores/playback/liveVideoLoops';
import { selectLiveCard } from '@/stores/timeline/view/liveCard';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { draggableOf } from '@/utils/timeline/drag/dragModel';
import { itemKindLabel, timelineItemDisplayTitle } from '@/utils/timeline/itemTexts';
import { glyphOf, KIND_LOOKS } from './kindLooks';
import { SlidePicture } from './SlidePicture';

/** Low enough to leave a design's last line, and the reference under a verse, to be read. */
const TAG =
  'inline-flex h-4 min-w-4 items-center justify-center gap-1 rounded-xs bg-black/70 px-1.5 text-caption font-medium text-white';

interface SlideCardProps {
  /**
   * Used only to describe the drag; the lookup, the selection and the live check go by slideId.
   */
  itemId: string;
  slideId: string;
  /** Its place in its group, from 1; a loose slide has none. */
  number?: number;
  isGrid: boolean;
}

export const SlideCard = memo(function SlideCard({ itemId, slideId, number, isGrid }: SlideCardProps) {
  const slide = useUnifiedStore((state) => state.timeline.slides.get(slideId));
  // Yields a boolean, so when the live card moves, this selector redraws just the card that lost
  // the mark and the one that gained it.
  const isLive = useUnifiedStore((state) => selectLiveCard(state)?.id === slideId);
  const { isSelected, isDragged, buttonProps } = useCardGestures(
    slideId,
    draggableOf(isGrid, itemId, slideId),
    () => slide && presentCard(slide),
  );
  if (!slide) return null;

  // Only slides of kind 'slide' use their own title first. An empty string falls through like a
  // missing one, down to the kind's label.
  const title =
    (slide.kind === 'slide' && slide.title) || timelineItemDisplayTitle(slide) || itemKindLabel(slide).label;

  // Live and selected can hold at once: the live ring then keeps the outside and the selection
  // moves to an inset ring. Numbers must start at 1, because `number &&` would print a bare 0 for
  // a zero.
  return (
    <div data-slide-card className={cn('relative size-full transition-opacity', isDragged && 'opacity-35')}>
      <div className="absolute inset-0 overflow-hidden rounded-md bg-screen contain-strict">
        <SlidePicture slide={slide} />
      </div>

      <button
        type="button"
        aria-label={title}
        aria-current={isLive || undefined}
        {...buttonProps}
        className={cn(
          'absolute inset-0 rounded-md inset-ring inset-ring-white/10 focus-visible:outline-offset-3',
          isLive && 'ring-3 ring-live',
          isSelected && 'bg-accent/8',
          isSelected && (isLive ? 'inset-ring-4 inset-ring-focus' : 'ring-3 ring-focus'),
          !isSelected && !isLive && 'hover:ring-2 hover:ring-strong',
        )}
      />

      <div
        className={cn(
          'pointer-events-none absolute inset-x-1 bottom-1 flex items-end gap-1',
          isGrid && '[zoom:0.85]',
        )}
      >
        {number && <span className={cn(TAG, 'shrink-0 tabular-nums')}>{number}</span>}
        {/* In the grid, the row's header names a loose slide. */}
        {(number || !isGrid) && <Caption slide={slide} title={title} />}
        {slide.mediaType === 'video' && <LoopMark slide={slide} />}
      </div>
      {isLive && <LiveBadge className="absolute top-1.5 right-1.5" />}
    </div>
  );
});

/**
 * A component of its own, so that only cards with a video run this store selector.
 */
function LoopMark({ slide }: { slide: SlideV3 }) {
  // The selector ignores the state it is given but is rerun when the store changes, so the mark
  // can change while the slide prop stays the same.
  const loops = useUnifiedStore(() => videoSlideLoops(slide));

  return (
    loops && (
      <span role="img" aria-label="Loops" className={cn(TAG, 'ml-auto shrink-0 px-0')}>
        <Repeat size={12} />
      </span>
    )
  );
}

/**
 * A section label wins over everything else, for lyrics too; lyrics without one get no caption.
 * Other slides get a text tag, with a glyph only when they are loose. A songTitle slide inside a
 * group reads "Title", while a loose one shows the title passed in.
 */
function Caption({ slide, title }: { slide: SlideV3; title: string }) {
  const label = slide.metadata?.sectionLabel;
  if (label) return <SectionChip readOnly compact label={label} section={parseSectionLabel(label).section} />;
  if (slide.kind === 'songLyrics') return null;

  const { kind } = itemKindLabel(slide);
  const { color } = KIND_LOOKS[kind];
  const Glyph = glyphOf(slide, kind);

  return (
    <span data-theme="dark" className={TAG}>
      {!slide.parentId && <Glyph size={12} style={{ color }} className="shrink-0" />}
      <span dir="auto" className="truncate">
        {slide.kind === 'songTitle' && slide.parentId ? 'Title' : title}
      </span>
    </span>
  );
}
