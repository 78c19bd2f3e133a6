/*
 * Draws a slide's content, taking one of two paths by its kind. Media slides look up their library
 * item and show the file, a sync badge or a notice; other slides draw the nodes merged into them,
 * or a text when there is nothing to draw. Both paths hand their nodes to PresetView, and Lack is
 * the notice they share.
 */
import { canvasSizeOf } from '@shared/presets/canvas';
import type { SlideV3 } from '@shared/timeline/slide';
import { lacksWords } from '@shared/timeline/slideKinds';
import { CloudDownload, TriangleAlert } from 'lucide-react';
import { memo } from 'react';
import { PresetView } from '@/components/drawing/PresetView';
import { CornerBadge, Icon } from '@/components/ui';
import { useBrokenMediaCheck } from '@/hooks/media/useBrokenMediaCheck';
import { useMediaSyncStatus } from '@/hooks/media/useMediaSyncStatus';
import { mediaNodeOf } from '@/services/live/pipeline/mediaSlide';
import { findMediaItem } from '@/stores/media/mediaItems';
import { useMissingMediaStore } from '@/stores/presets/missingMediaStore';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { timelineItemDisplayTitle } from '@/utils/timeline/itemTexts';

const COMING = {
  title: 'This file is on its way from the cloud',
  ariaLabel: 'This file is on its way from the cloud',
};

const MEDIA_MISSING = {
  title: 'A photo or video of this design is missing',
  ariaLabel: 'A photo or video of this design is missing',
};

/** The slide as the main screen would show it. It fills its parent. */
export const SlidePicture = memo(function SlidePicture({ slide }: { slide: SlideV3 }) {
  return slide.kind === 'media' ? <MediaPicture slide={slide} /> : <DesignPicture slide={slide} />;
});

function MediaPicture({ slide }: { slide: SlideV3 }) {
  const item = useUnifiedStore((state) => findMediaItem(state.media.items, slide.relPath));
  // A known item answers by its own broken flag. An unknown one counts as missing only once the
  // library has loaded, so slides do not flash a false notice during startup.
  const isMissing = useUnifiedStore((state) => (item ? item.broken : state.media.itemsLoaded));
  // For a missing file, canDeliver decides first: true gives the cloud badge, false the notice.
  // hasNoRoom only chooses the words of that notice.
  const { canDeliver, hasNoRoom } = useMediaSyncStatus(slide.relPath ?? '');
  // Null while the file is missing, so the view gets no media node to load.
  const node = isMissing ? null : mediaNodeOf(slide);
  useBrokenMediaCheck(item);

  return (
    <>
      <PresetView nodes={node && [node]} className="h-full" />
      {isMissing && canDeliver && (
        <CornerBadge position="top-left" shape="circle" interactive {...COMING}>
          <Icon icon={CloudDownload} size={12} />
        </CornerBadge>
      )}
      {isMissing && !canDeliver && <Lack>{hasNoRoom ? 'No room on this computer' : 'File not found'}</Lack>}
    </>
  );
}

function Lack({ children }: { children: string }) {
  return (
    <p
      data-theme="dark"
      className="absolute inset-0 flex flex-col items-center justify-center gap-1 pb-4 text-caption text-secondary"
    >
      <TriangleAlert size={16} className="text-error" />
      {children}
    </p>
  );
}

/**
 * The order of the checks matters: missing words are reported even if the slide has nodes, and the
 * title text appears only when words are not the problem.
 */
function DesignPicture({ slide }: { slide: SlideV3 }) {
  const { nodes, canvas, presetId = '' } = slide.mergedData ?? {};
  // Undefined until the preset is in the cache; the view then gets no canvas size. The
  // subscription redraws the picture once the preset arrives.
  const preset = usePresetStore((state) => state.presetCache.get(presetId));
  const isMediaMissing = useMissingMediaStore(({ presetIds }) => presetIds.has(presetId));

  if (lacksWords(slide)) return <Lack>Words missing</Lack>;
  // Covers a slide without merged data as well as an empty node list. The text is hidden from
  // screen readers, since a slide card's button already has a label.
  if (!nodes?.length) {
    return (
      <p
        aria-hidden
        dir="auto"
        className="grid h-full place-items-center p-3 text-center text-caption text-white/70"
      >
        {timelineItemDisplayTitle(slide)}
      </p>
    );
  }
  return (
    <>
      <PresetView
        nodes={nodes}
        canvasBackground={canvas}
        canvasSize={preset && canvasSizeOf(preset)}
        className="h-full"
      />
      {isMediaMissing && (
        <span data-theme="dark">
          <CornerBadge position="top-left" shape="circle" tone="warning" interactive {...MEDIA_MISSING}>
            <Icon icon={TriangleAlert} size={12} />
          </CornerBadge>
        </span>
      )}
    </>
  );
}
