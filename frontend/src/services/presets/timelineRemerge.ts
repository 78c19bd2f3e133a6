import { findPresetById, slideUsesPreset } from '@shared/presets/library/effectivePreset';
import { titleOnScreens } from '@shared/timeline/copyMark';
import type { SlideV3 } from '@shared/timeline/slide';
import { isShowUnderWay } from '@/services/live/show';
import { getEffectivePresetIdForSlide } from '@/stores/presets/effectivePreset';
import { type LoadedSlidePreset, loadSlidePreset } from '@/stores/presets/loadSlidePreset';
import { usePresetStore } from '@/stores/presets/presetStore';
import { isMergedFrom, mergeSlideForTimeline } from '@/stores/presets/slideMerge';
import { completeSlideForMerge } from '@/stores/presets/slidePayload';
import { slicePatcher } from '@/stores/slicePatcher';
import { representLiveSlideIfAmong } from '@/stores/timeline/representLiveSlide';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { putSlides } from '@/utils/timeline/edits';
import { nameDesignsForAll } from './nameDesignsForAll';

const log = createRendererLogger('TimelineRemerge');

const timeline = () => useUnifiedStore.getState().timeline;

/** With what a lyric slide's design may show of its song. Only the group knows that. */
function withSongFacts(slide: SlideV3): SlideV3 {
  const group = slide.kind === 'songLyrics' && timeline().groups.get(slide.parentId ?? '');
  if (!group) return slide;
  return { ...slide, title: titleOnScreens(group.title), songNumber: group.songMetadata?.songNumber };
}

function outdatedSlides(): SlideV3[] {
  const { presetCache, isInitialized } = usePresetStore.getState();
  if (!isInitialized || timeline().isHydrating) return [];

  return [...timeline().slides.values()].filter(
    (slide) =>
      slideUsesPreset(slide) &&
      !isMergedFrom(withSongFacts(slide), presetCache.get(getEffectivePresetIdForSlide(slide))),
  );
}

/** By effective preset id. */
async function loadEffectivePresetsForSlides(slides: SlideV3[]): Promise<Map<string, LoadedSlidePreset>> {
  const oneSlideEach = new Map(slides.map((slide) => [getEffectivePresetIdForSlide(slide), slide]));
  const loads = [...oneSlideEach].map(
    async ([id, slide]) => [id, await loadSlidePreset(slide, slide.id)] as const,
  );
  return new Map(await Promise.all(loads));
}

function remerge(slide: SlideV3, { preset, presetId, usedLoadFallback }: LoadedSlidePreset): SlideV3[] {
  if (usedLoadFallback && slide.mergedData?.presetId === presetId) return [];

  const song = slide.parentId ? timeline().groups.get(slide.parentId)?.songMetadata : undefined;
  const complete = completeSlideForMerge(slide, song);
  const mergedData = complete && mergeSlideForTimeline(preset, withSongFacts(complete), presetId);

  // A preset without the slide's layout leaves no merge, rather than that of another preset.
  return complete && (mergedData || slide.mergedData) ? [{ ...complete, mergedData }] : [];
}

/**
 * During a show, a design may come for which another has stood in. The slide on the screens keeps its look, and has the
 * new one when it is shown again.
 */
function hasLeftStandIn({ id, presetId, mergedData }: SlideV3): boolean {
  if (!isShowUnderWay() || !mergedData) return false;

  const own = findPresetById(usePresetStore.getState().catalog, presetId)?.id;
  const before = timeline().slides.get(id)?.mergedData?.presetId;
  return mergedData.presetId === own && before !== undefined && before !== own;
}

/** Merges again every slide whose merge is missing, or was made from another design than it has now. */
export async function remergeTimelineSlides(): Promise<void> {
  const presets = await loadEffectivePresetsForSlides(outdatedSlides());
  if (presets.size === 0) return;

  // Asked again, since the timeline may have changed while the presets loaded.
  const remerged = outdatedSlides().flatMap((slide) => {
    const loaded = presets.get(getEffectivePresetIdForSlide(slide));
    return loaded ? remerge(slide, loaded) : [];
  });
  if (remerged.length === 0) return;

  const slides = new Map(timeline().slides);
  const slideIds = remerged.filter((slide) => !hasLeftStandIn(slide)).map(({ id }) => id);
  putSlides({ slides }, remerged);

  slicePatcher(useUnifiedStore.setState, 'timeline')({ slides });
  representLiveSlideIfAmong(useUnifiedStore.getState, slideIds);
}

/**
 * Keeps the timeline's merges, and the slide on air, in step with the presets. It watches instead of
 * being told, so an edit, a deletion, a new default, a loaded service and an undo are all one case.
 */
export function keepTimelineMerged(): () => void {
  let isScheduled = false;

  function schedule(): void {
    if (isScheduled) return;
    isScheduled = true;

    queueMicrotask(() => {
      isScheduled = false;
      nameDesignsForAll();
      remergeTimelineSlides().catch((error) => log.error('Failed to propagate preset update', error));
    });
  }

  const subscriptions = [
    usePresetStore.subscribe(schedule),
    useUnifiedStore.subscribe((state) => state.presetPacks.packs, schedule),
    useUnifiedStore.subscribe((state) => state.timeline.slides, schedule),
    useUnifiedStore.subscribe((state) => state.timeline.groups, schedule),
    useUnifiedStore.subscribe((state) => state.timeline.isHydrating, schedule),
  ];
  schedule();

  return () => {
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}
