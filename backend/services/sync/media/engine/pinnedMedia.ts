import { mediaIdFromLibraryRelPath } from '@shared/media/mediaIdFromLibraryRelPath';
import { slideUsesPreset } from '@shared/presets/library/effectivePreset';
import type { SongData } from '@shared/song/song';
import { presetLibraryMediaIds } from '@shared/store/presetMediaRefs';
import type { TimelineV3 } from '@shared/timeline/timeline';

/** The slides' ids as they are shown: each group's where the group stands. */
function flattenSlideOrder({
  timelineOrder,
  groups,
}: Pick<TimelineV3, 'timelineOrder' | 'groups'>): string[] {
  return timelineOrder.flatMap((id) => groups.get(id)?.childIds ?? id);
}

/** What the slides show, and the designs behind them. The first slide's files come first: they are needed first. */
export function serviceMediaIds(timeline: TimelineV3, ofDesign: (presetId: string) => string[]): string[] {
  const designs = new Set<string>();

  const ids = flattenSlideOrder(timeline).flatMap((id) => {
    const slide = timeline.slides.get(id);
    if (!slide) return [];
    const own = [mediaIdOf(slide) ?? [], presetLibraryMediaIds(slide)].flat();
    if (!slideUsesPreset(slide) || designs.has(slide.presetId)) return own;

    designs.add(slide.presetId);
    return [...own, ...ofDesign(slide.presetId)];
  });
  return [...new Set(ids)];
}

export function libraryMediaIds(
  songs: readonly Pick<SongData, 'defaultBackground'>[],
  presets: readonly unknown[],
): string[] {
  const backgrounds = songs.flatMap(({ defaultBackground }) => mediaIdOf(defaultBackground) ?? []);
  return [...new Set([...backgrounds, ...presets.flatMap(presetLibraryMediaIds)])];
}

function mediaIdOf(user: { relPath?: string; mediaId?: string } | undefined): string | undefined {
  return mediaIdFromLibraryRelPath(user?.relPath) ?? user?.mediaId;
}
