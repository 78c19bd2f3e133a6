/*
 * Turns the wish that came with a sermon into an index in the timeline's order, by comparing
 * normalized titles. Each kind of wish has its own search, and a search that finds nothing answers
 * -1, which becomes the end.
 */
import { normalizeWords } from '@shared/import/normalizeText';
import { isGroup } from '@shared/timeline/queries';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { timelineItemDisplayTitle } from '@/utils/timeline/itemTexts';
import type { SermonPlacement } from './phoneItems';

/** Where in the service the slides of a sermon go. The end, unless the place that was meant is found. */
export function sermonPlace(
  { timelineOrder, groups, slides }: Pick<TimelineV3, 'timelineOrder' | 'groups' | 'slides'>,
  placement: SermonPlacement = { kind: 'end', songTitle: '' },
): number {
  const items = timelineOrder.map((id) => groups.get(id) ?? slides.get(id));
  // An id without a group or slide keeps an empty title, so that indexes still match
  // `timelineOrder`.
  const titles = items.map((item) => (item ? normalizeWords(timelineItemDisplayTitle(item)) : ''));
  const isSong = (index: number) => {
    const item = items[index];
    return item !== undefined && isGroup(item) && item.kind === 'SONG';
  };

  const positionOf: Record<SermonPlacement['kind'], () => number> = {
    end: () => -1,
    at_sermon_slot: () => titles.findIndex((title) => /\b(?:sermon|message)\b/.test(title)),
    before_song() {
      const wanted = normalizeWords(placement.songTitle);
      // Every title includes the empty string, so without this the first song with a title would
      // match.
      if (!wanted) return -1;

      // An equal title further on beats an earlier one that merely contains the words.
      const same = titles.findIndex((title, index) => isSong(index) && title === wanted);
      const isLike = (title: string) => title !== '' && (title.includes(wanted) || wanted.includes(title));
      return same >= 0 ? same : titles.findIndex((title, index) => isSong(index) && isLike(title));
    },
  };

  const position = positionOf[placement.kind]();
  return position < 0 ? timelineOrder.length : position;
}
