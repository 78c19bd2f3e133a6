import { slidesOf } from '@shared/timeline/queries';
import type { SlideV3 } from '@shared/timeline/slide';
import { shallow } from 'zustand/shallow';
import type { HistoryHooks } from '@/stores/timelineHistory';
import type { GetState } from '@/stores/unifiedState';
import { restingState } from '@/utils/timeline/groups/groupRecords';
import { parseGapKey, presentKeyOfSlide } from '@/utils/timeline/navigation/keys';
import { refillOmittedSlideText } from '@/utils/timeline/refillOmittedSlideText';
import { mergeWithCachedPreset } from './presetMerge';
import { representLiveSlideIfAmong } from './representLiveSlide';
import type { TimelineSlice } from './timelineSlice';

const looksTheSame = (a: SlideV3, b: SlideV3) =>
  a.payload === b.payload && a.layout === b.layout && a.presetId === b.presetId;

function haveSameRecords<Item extends object>(a: ReadonlyMap<string, Item>, b: ReadonlyMap<string, Item>) {
  return a.size === b.size && [...a].every(([id, record]) => shallow(record, b.get(id)));
}

/** Each newcomer stays behind the item that it follows now. */
function withArrivals(
  remembered: TimelineSlice,
  present: TimelineSlice,
  ids: readonly string[],
): TimelineSlice {
  const newcomers = present.timelineOrder.filter(
    (id) => ids.includes(id) && !remembered.timelineOrder.includes(id),
  );
  if (newcomers.length === 0) return remembered;

  const timelineOrder = [...remembered.timelineOrder];
  const [slides, groups] = [new Map(remembered.slides), new Map(remembered.groups)];
  for (const id of newcomers) {
    const before = present.timelineOrder.slice(0, present.timelineOrder.indexOf(id));
    const neighbour = before.findLast((other) => timelineOrder.includes(other));
    timelineOrder.splice(neighbour ? timelineOrder.indexOf(neighbour) + 1 : 0, 0, id);

    const group = present.groups.get(id);
    if (group) groups.set(id, group);
    for (const slide of slidesOf(group?.childIds ?? [id], present.slides)) slides.set(slide.id, slide);
  }
  return { ...remembered, timelineOrder, slides, groups };
}

/** What an undo or a redo does besides putting the remembered records back. */
export function timelineHistoryHooks(get: GetState): HistoryHooks<TimelineSlice> {
  return {
    withArrivals,
    isSame: (a, b) =>
      a.timelineOrder.join() === b.timelineOrder.join() &&
      haveSameRecords(a.slides, b.slides) &&
      haveSameRecords(a.groups, b.groups),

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

    // Opening a group is no undo step, so an undo must not close the song that is being sung.
    groupsToRestore(remembered, present) {
      const groups = new Map(remembered.groups);
      for (const [id, group] of groups) {
        const state = restingState((present.groups.get(id) ?? group).isExpanded);
        if (group.animationPhase !== state.animationPhase) groups.set(id, { ...group, ...state });
      }
      return groups;
    },

    onRestored(replaced) {
      const { live, timeline, navigation } = get();
      const slide = timeline.slides.get(live.current?.id ?? '');
      if (!slide) return;

      const before = replaced.slides.get(slide.id);
      if (before && !looksTheSame(before, slide)) representLiveSlideIfAmong(get, [slide.id]);

      // From the gap that its removal left, the next step would pass by all that came back with the live slide.
      const { currentKey } = navigation;
      if (!before && (!currentKey || parseGapKey(currentKey)))
        navigation.setCurrentKey(presentKeyOfSlide(slide));
    },
  };
}
