import type { SlideV3 } from '@shared/timeline/slide';
import { memo } from 'react';
import { SlidePicture } from '@/components/timeline/cards/SlidePicture';
import { useSlidePreset } from '@/hooks/slides/useSlidePreset';
import { useSlideWords } from '@/hooks/slides/useSlideWords';
import { mergeSlideForTimeline } from '@/stores/presets/slideMerge';

/** A library deck's slides are not merged with their design, as those of the timeline are. */
export const DeckSlidePicture = memo(function DeckSlidePicture(card: { slide: SlideV3 }) {
  const slide = useSlideWords(card.slide);
  const preset = useSlidePreset(slide);
  const mergedData = slide.mergedData ?? (preset && mergeSlideForTimeline(preset, slide));
  return <SlidePicture slide={{ ...slide, mergedData }} />;
});
