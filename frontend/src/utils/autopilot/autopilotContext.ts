/*
 * Opens the groups into one flat run of slides and draws both answered lists from it, so that they
 * share the service's order.
 */
import type { AutopilotContext } from '@shared/bridge/ai';
import { isGroup, resolveTopLevelItems, slidesOf } from '@shared/timeline/queries';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { slideTextAndReference } from '@/utils/timeline/itemTexts';
import { presentKeyOfSlide } from '@/utils/timeline/navigation/keys';

/** The words of the service, in its order, and the verses that are likely to be read. */
export function autopilotContextOf({
  timelineOrder,
  slides,
  groups,
}: Pick<TimelineV3, 'timelineOrder' | 'slides' | 'groups'>): AutopilotContext {
  const inOrder = resolveTopLevelItems(timelineOrder, slides, groups).flatMap((item) =>
    isGroup(item) ? slidesOf(item.childIds, slides) : [item],
  );
  // Positions are counted before the filter below, so they may have gaps: when the second of three
  // slides has neither words nor verse, the others keep 0 and 2.
  const spoken = inOrder.map((slide, position) => {
    const { id, kind } = slide;
    return { key: presentKeyOfSlide(slide), slideId: id, kind, position, ...slideTextAndReference(slide) };
  });

  return {
    slides: spoken.filter(({ text, verseRef }) => text.trim() || verseRef),
    hints: spoken.flatMap(({ verseRef, text }) => (verseRef ? [{ ref: verseRef, text }] : [])),
  };
}
