/*
 * Turns a selection of library items into slides and appends them to the end of the timeline as
 * one group. Each item passes through the same card and drop conversions, and the insert is
 * attempted only with the whole selection. The steps after it need the group's id, so they run
 * only once the insert has given one.
 */
import type { MediaItem } from '@shared/media/mediaItem';
import { revealEndOfService } from '@/services/library/cardActions';
import { mediaCardItem } from '@/services/library/cardItems';
import { notifyQuickAddFailed } from '@/services/timeline/drops/addToTimeline';
import { browserItemToSlideData } from '@/services/timeline/drops/browserItemToSlideData';
import { slideFromDropData } from '@/services/timeline/drops/slideFromDropData';
import { warnIfLargeGroup } from '@/services/timeline/warnIfLargeGroup';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { defaultGroupTitle } from '@/utils/timeline/groups/defaultGroupTitle';
import { createMediaGroup } from '@/utils/timeline/groups/groupRecords';

/** Appends two or more items to the service as one group. False, with a notice, when nothing was added. */
export function addSelectionAsMediaGroup(items: readonly MediaItem[]): boolean {
  const { timeline } = useUnifiedStore.getState();
  const slides = items.flatMap(
    (item) =>
      slideFromDropData(browserItemToSlideData({ item: mediaCardItem(item), sourceType: 'sidebar' })) ?? [],
  );

  // flatMap drops an item that gives no slide, so equal lengths prove that none was lost: three
  // items that yield two slides add nothing.
  const groupId =
    slides.length >= 2 &&
    slides.length === items.length &&
    timeline.insertGroupWithChildren(
      createMediaGroup(defaultGroupTitle(slides, 'MEDIA'), slides.length),
      slides,
      timeline.timelineOrder.length,
    );
  if (!groupId) {
    notifyQuickAddFailed('MediaBrowser');
    return false;
  }

  timeline.markGroupAsNew(groupId);
  revealEndOfService();
  warnIfLargeGroup(slides);
  return true;
}
