/*
 * Draws the card of a text item: the preset's background at the bottom, a dark shade with the
 * title and subtitle over it, and badges in the corners. The preset and slot kind come from one
 * hook, and the layout derived from the slot kind is used both for the backdrop and for judging
 * how dark the shade must be. When the preset contains a video, hovering plays it over the baked
 * background but under the words.
 */
import { parseColorRgba } from '@shared/color/color';
import { contrastRatio } from '@shared/color/contrast';
import type { PresetDocument } from '@shared/presets/document';
import { layoutHintForKind, previewNodesOf } from '@shared/presets/layouts/previewNodes';
import { countOf } from '@shared/utils/countOf';
import { Layers } from 'lucide-react';
import { memo } from 'react';
import { BakedPresetBackground } from '@/components/thumbnails/BakedPresetBackground';
import { CornerBadge, cn, Icon } from '@/components/ui';
import { useCardPreset } from '@/hooks/library/useCardPreset';
import { isVerseTranslationUnavailable } from '@/services/bible/verseAvailability';
import type { BrowserCardItem } from '@/services/library/cardItems';
import { useBibleStore } from '@/stores/bible/bibleStore';
import { HoverVideo } from './HoverVideo';

interface BackdropProps {
  preset: PresetDocument;
  layout: string;
  isHovered: boolean;
}

/**
 * Memoised so that a change to the item's words or badges does not search the preset's nodes
 * again. It relies on `preset` keeping its identity while unchanged.
 */
const PresetBackdrop = memo(function PresetBackdrop({ preset, layout, isHovered }: BackdropProps) {
  // The first node with a video source wins; with none, hovering leaves the still background as it
  // is.
  const videoSource = previewNodesOf(preset, layout).find((node) => node.videoSrc)?.videoSrc;

  return (
    <>
      <BakedPresetBackground preset={preset} layout={layout} />
      {isHovered && videoSource && (
        <HoverVideo
          source={videoSource}
          style={{ inset: 0, width: '100%', height: '100%', objectFit: 'cover' }}
        />
      )}
    </>
  );
});

const WHITE = { r: 255, g: 255, b: 255 };

/** A design with dark words is light behind them. */
function isLightDesign(preset: PresetDocument, layout: string): boolean {
  // Only the first text node is judged, so a design with words in several colours is classed by
  // that one.
  const words = previewNodesOf(preset, layout).find(({ type }) => type === 'text');
  const color = parseColorRgba(words?.fill);
  // Contrast with white measures how dark the words are. Black gives 21 and counts as a light
  // design, white gives 1 and does not, and the grey #777777, at about 4.48, just misses. A colour
  // that comes back as null also counts as not light and gets the weaker shade.
  return color !== null && contrastRatio(color, WHITE) > 4.5;
}

function TranslationBadge({ item: { kind, meta } }: { item: BrowserCardItem }) {
  // The selector ignores the state it is handed. Subscribing is still needed, because it makes the
  // check run again whenever the Bible store changes.
  const isUnavailable = useBibleStore(() => isVerseTranslationUnavailable({ ...meta, kind }));

  return (
    <CornerBadge position="bottom-left" tone={isUnavailable ? 'warning' : 'overlay'}>
      {meta?.version}
      {isUnavailable && ' unavailable'}
    </CornerBadge>
  );
}

/** The item's title over the background of its preset. */
export function TextCardPicture({ item, isHovered }: { item: BrowserCardItem; isHovered: boolean }) {
  // Without a preset there is no backdrop, and the weaker shade is used.
  const { preset, slotKind } = useCardPreset(item);
  const layout = layoutHintForKind(slotKind);
  // Scripture gives the room to its subtitle: one line of title and up to three of subtitle, where
  // other kinds have three and one. It also makes the count badge say verses instead of slides.
  // That badge appears for a count of zero too, as only undefined hides it.
  const isScripture = slotKind === 'scripture';

  return (
    <>
      {preset && <PresetBackdrop preset={preset} layout={layout} isHovered={isHovered} />}

      <div
        className={cn(
          'absolute inset-0 flex flex-col items-center justify-center gap-1 px-[7%] text-center text-white text-shadow-md text-shadow-black/40',
          preset && isLightDesign(preset, layout) ? 'bg-black/60' : 'bg-black/30',
        )}
      >
        <span
          dir="auto"
          className={cn(
            'max-w-full text-[clamp(14px,7cqw,22px)] leading-tight font-bold tracking-tight text-balance wrap-break-word',
            isScripture ? 'line-clamp-1' : 'line-clamp-3',
          )}
        >
          {item.title || 'Untitled'}
        </span>
        {item.subtitle && (
          <span
            dir="auto"
            className={cn(
              'max-w-full text-[clamp(12px,4.4cqw,15px)] leading-snug',
              isScripture ? 'mb-3 line-clamp-3' : 'line-clamp-1',
            )}
          >
            {item.subtitle}
          </span>
        )}
      </div>

      {item.meta?.version && <TranslationBadge item={item} />}
      {item.slideCount !== undefined && (
        <CornerBadge position="top-right">
          <Icon icon={Layers} size={10} />
          {countOf(item.slideCount, isScripture ? 'verse' : 'slide')}
        </CornerBadge>
      )}
    </>
  );
}
