/*
 * Builds the weeks from posts, services and runs under way, keeps those of one shelf and cuts the
 * list to a page. The page stretches when a week further down has to be in view.
 */
import { useState } from 'react';
import type { PastServiceRow } from '@/services/sundayPosts/past/listOfferedServices';
import { arePostsPaused, useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { dayOfServiceId } from '@/utils/sundayPosts/records/postIds';
import { isOnServiceTimes, serviceTimesInUse } from '@/utils/sundayPosts/times/serviceTimes';
import { oldestHistoryDay, type PostsShelf, postWeeksOf } from '@/utils/sundayPosts/weeks/postWeeks';
import { useServiceTimes } from './useServiceTimes';

const FIRST_PAGE = 5;
const NEXT_PAGES = 10;

/** The weeks of one shelf, a page at a time. */
export function usePostsHistory(shelf: PostsShelf, services: readonly PastServiceRow[]) {
  const state = useSundayPostsStore();
  const { services: times } = useServiceTimes();
  const [most, setMost] = useState(FIRST_PAGE);
  const { posts, settings, editingPostId, firstLookDay } = state;
  const timeZone = settings?.timeZone ?? null;
  const nowMs = Date.now();

  const holdsOpenPost = (week: { posts: typeof posts }) => week.posts.some(({ id }) => id === editingPostId);
  // The week of the post being edited stays even if it belongs to another shelf, so the open
  // editor does not lose it.
  const weeks = postWeeksOf({
    ...{ posts, services, nowMs, remakeOwed: state.remakeOwed, arePaused: arePostsPaused(state) },
    isOnTime: (service) => isOnServiceTimes(service, serviceTimesInUse(times), timeZone),
    beingMade: new Set(Object.keys(state.making).flatMap((id) => dayOfServiceId(id) ?? [])),
    oldestDay: oldestHistoryDay(nowMs, timeZone),
  }).filter((week) => week.shelf === shelf || holdsOpenPost(week));

  const wanted = weeks.findLastIndex(
    (week) => holdsOpenPost(week) || (firstLookDay !== null && week.day === firstLookDay),
  );
  // If the wanted week is at index 7, 8 weeks are shown instead of 5. Without a wanted week the
  // index is -1, which leaves `most` in force.
  const shown = Math.max(most, wanted + 1);
  return {
    weeks: weeks.slice(0, shown),
    hasMore: weeks.length > shown,
    // Counts on from what is visible: 8 shown weeks become 18.
    showOlder: () => setMost(shown + NEXT_PAGES),
  };
}
