import type { SlideV3 } from '@shared/timeline/slide';
import type { HistoryHooks } from '@/stores/timelineHistory';
import type { GetState } from '@/stores/unifiedState';
import { restingState } from '@/utils/timeline/groups/groupRecords';
import { refillOmittedSlideText } from '@/utils/timeline/refillOmittedSlideText';
import { isSameService, withArrivals } from '@/utils/timeline/withArrivals';
import { mergeWithCachedPreset } from './presetMerge';
import { representLiveSlideIfAmong } from './representLiveSlide';
import type { TimelineSlice } from './timelineSlice';

const looksTheSame = (a: SlideV3, b: SlideV3) =>
  a.payload === b.payload && a.layout === b.layout && a.presetId === b.presetId;

/** What an undo or a redo does besides putting the remembered records back. */
export function timelineHistoryHooks(get: GetState): HistoryHooks<TimelineSlice> {
  return {
    withArrivals,
    isSame: isSameService,

    // Whether a video repeats is no undo step, so undoing something else must not change it.
    slidesToRestore(remembered, present) {
      const slides = new Map(remembered.slides);
      for (const [id, slide] of slides) {
        const now = present.slides.get(id);
        if (!now) continue;

        const { loopVideo } = now;
        // Nor does it take back the words that a slide had to wait for.
        const filled = refillOmittedSlideText(slide, now);
        const restored =
          filled === slide ? slide : mergeWithCachedPreset({ ...filled, mergedData: undefined });
        if (restored !== slide || loopVideo !== slide.loopVideo) slides.set(id, { ...restored, loopVideo });
      }
      return slides;
    },

    // Opening a group is no undo step, so an undo must not close the song that is being sung. Nor does it take back
    // the new name of a song's version.
    groupsToRestore(remembered, present) {
      const groups = new Map(remembered.groups);
      for (const [id, group] of groups) {
        const now = present.groups.get(id) ?? group;
        const state = restingState(now.isExpanded);
        if (group.animationPhase !== state.animationPhase) groups.set(id, { ...group, ...state });

        const [was, is] = [group.songMetadata, now.songMetadata];
        if (was?.versionId === is?.versionId && was?.versionName !== is?.versionName)
          groups.set(id, { ...group, ...state, songMetadata: { ...was, versionName: is?.versionName } });
      }
      return groups;
    },

    onRestored(replaced) {
      const { live, timeline } = get();
      const slide = timeline.slides.get(live.current?.id ?? '');
      if (!slide) return;

      const before = replaced.slides.get(slide.id);
      if (before && !looksTheSame(before, slide)) representLiveSlideIfAmong(get, [slide.id]);
    },
  };
}
