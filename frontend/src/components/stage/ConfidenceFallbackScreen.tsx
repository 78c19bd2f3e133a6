/*
 * Builds a simple stage preset in code and hands it to ConfidencePresetRenderer, with the size and
 * hidden layers passed through. Its three nodes are a badge for the kind of content, a short
 * summary of the slide and a clock with seconds.
 */
import type { LayerType } from '@shared/frames/layerType';
import type { LiveSlide } from '@shared/frames/liveSlide';
import type { ConfidenceTarget } from '@shared/presets/document';
import { DEFAULT_CLOCK_CONFIG, STAGE_PALETTE } from '@/utils/stage/confidenceNode';
import { nodeFromZone } from '@/utils/stage/confidenceZones';
import { confidenceTargetType } from '@/utils/stage/contentFromSlide';
import { ConfidencePresetRenderer } from './ConfidencePresetRenderer';

/**
 * Typed as a full Record, so a new target does not compile until it has a badge.
 */
const BADGES: Record<ConfidenceTarget, string> = {
  verse: 'SCRIPTURE',
  song: 'SONG',
  slide: 'SLIDE',
  media: 'MEDIA',
  blank: 'IDLE',
};

const SUMMARY_LENGTH = 100;

function summaryOf(slide: LiveSlide | null): string {
  if (!slide) return 'No slide active';

  // Cut at 100 characters, even in the middle of a word. Missing or empty content is falsy, so the
  // next choice takes over.
  const words = slide.content?.slice(0, SUMMARY_LENGTH);
  // Lyrics prefer their words to the title, and other kinds the reverse: with the title "Welcome"
  // and the words "Good morning", lyrics show "Good morning" and the others "Welcome".
  if (slide.kind === 'songLyrics') return words || slide.title || 'Song lyrics';
  return slide.title || words || `${slide.kind} content`;
}

interface ConfidenceFallbackScreenProps {
  slide: LiveSlide | null;
  width: number;
  height: number;
  hiddenLayers: ReadonlySet<LayerType>;
}

/** What the stage shows when its preset cannot be had. It needs nothing from the library. */
export function ConfidenceFallbackScreen({ slide, ...rest }: ConfidenceFallbackScreenProps) {
  // Also called with a null slide, for which the summary reads "No slide active".
  const targetType = confidenceTargetType(slide);
  const nodes = [
    nodeFromZone({
      zoneId: 'header',
      role: 'label',
      staticText: BADGES[targetType],
      fill: STAGE_PALETTE.sectionText,
    }),
    nodeFromZone({
      zoneId: 'main',
      role: 'label',
      staticText: summaryOf(slide),
      fill: STAGE_PALETTE.primaryText,
      fontSize: 76,
    }),
    nodeFromZone({
      zoneId: 'footer',
      role: 'clock',
      clockConfig: { ...DEFAULT_CLOCK_CONFIG, showSeconds: true },
    }),
  ];
  const preset = {
    id: 'fallback',
    name: 'Fallback',
    targetType,
    nodes,
    canvasBackground: STAGE_PALETTE.stageBackground,
  };

  return <ConfidencePresetRenderer preset={preset} {...rest} />;
}
