import { type SundayPostsSection, useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { CalendarDay } from '@/utils/sundayPosts/times/calendarDay';

/** Opens the posts' dialog, at the approval of a week if one is given. */
export function openSundayPosts(
  section: SundayPostsSection = 'posts',
  { approveWeekOf }: { approveWeekOf?: CalendarDay } = {},
): void {
  const { setSection, openWeekApproval, closeWeekApproval } = useSundayPostsStore.getState();
  setSection(section);
  if (approveWeekOf) openWeekApproval(approveWeekOf);
  else closeWeekApproval();
  useUnifiedStore.getState().modals.setSundayPostsOpen(true);
}
