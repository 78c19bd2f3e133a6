import { mediaIdFromLibraryRelPath } from '@shared/media/mediaIdFromLibraryRelPath';
import type { SongData } from '@shared/song/song';
import { presetLibraryMediaIds } from '@shared/store/presetMediaRefs';
import type { SlideV3 } from '@shared/timeline/slide';
import type { TimelineV3 } from '@shared/timeline/timeline';

/** The slides' ids as they are shown: each group's where the group stands. */
function flattenSlideOrder({
  timelineOrder,
  groups,
}: Pick<TimelineV3, 'timelineOrder' | 'groups'>): string[] {
  return timelineOrder.flatMap((id) => groups.get(id)?.childIds ?? id);
}

/** What the slides show, and the designs behind them. The first slide's files come first: they are needed first. */
export function serviceMediaIds(timeline: TimelineV3, behind: (slide: SlideV3) => string[]): string[] {
  const ids = flattenSlideOrder(timeline).flatMap((id) => {
    const slide = timeline.slides.get(id);
    if (!slide) return [];
    return [mediaIdOf(slide) ?? [], presetLibraryMediaIds(slide), behind(slide)].flat();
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
