import { isShowUnderWay } from '@/services/live/show';
import { listServiceRecords } from '@/services/serviceRecord/serviceRecord';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { makeGapKey, presentKeyOfSlide } from '@/utils/timeline/navigation/keys';
import { getPreviousPresentable } from '@/utils/timeline/navigation/stepping';
import { SERVICE_QUIET_END_MS } from '../serviceRecord/createServiceTracker';

/**
 * Goes back to where a crash cut the service off. What was shown last comes next, since the screens are dark by then.
 * Answers whether the next key shows it.
 */
export async function bringBackPosition(crash: { crashed: boolean; hasPageDied: boolean }): Promise<boolean> {
  if (!crash.crashed && !crash.hasPageDied) return false;

  // In a long sermon, the record may have ended while the show goes on.
  const isShowGoingOn = crash.hasPageDied && isShowUnderWay();
  const [record] = await listServiceRecords(isShowGoingOn ? undefined : 'open', 1);
  const last = record?.aired.at(-1);
  // The program may have been started again for another service.
  if (!last || (!crash.hasPageDied && Date.now() - last.at > SERVICE_QUIET_END_MS)) return false;

  const { timeline, navigation } = useUnifiedStore.getState();
  const shown = record?.aired.findLast(({ slideId }) => timeline.slides.has(slideId));
  const slide = timeline.slides.get(shown?.slideId ?? '');
  if (!slide || !navigation.projection) return false;

  // A verse from outside the service cannot come next, but the service goes on from where it was.
  const key = presentKeyOfSlide(slide);
  const wasOnScreens = shown === last;
  const before = getPreviousPresentable(key, navigation.projection)?.key ?? null;
  navigation.setCurrentKey(wasOnScreens ? makeGapKey(before, key) : key);
  return wasOnScreens;
}
