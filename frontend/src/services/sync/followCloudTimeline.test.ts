import type { TimelineChangedPayload } from '@shared/bridge/sync';
import { expect, it, onTestFinished, vi } from 'vitest';
import { isPresentingLive } from '@/services/live/isPresentingLive';
import { selectSeat } from '@/stores/account/accountStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { followCloudTimeline } from './followCloudTimeline';

vi.mock('@/services/live/isPresentingLive', () => ({ isPresentingLive: vi.fn() }));

const AFTER_THE_SHOW_MS = 10_000;
const HALL = { id: 'hall', name: 'Hall', isDefault: true, lastUsedAt: new Date(0) };
const service = () => useUnifiedStore.getState().timeline.timelineOrder;

it('gives the service that waits for the end of a show to its own seat alone', async () => {
  vi.useFakeTimers();
  let arrive = (_timeline: TimelineChangedPayload) => {};
  vi.stubGlobal('timelineSyncAPI', {
    onTimelineChanged(listener: typeof arrive) {
      arrive = listener;
      return () => {};
    },
  });
  const { init } = useUnifiedStore.getState();
  init.startCrashCheck();
  init.startTimelineLoad();
  init.completeInit({ loadedSlideCount: 0, hydrationTimeMs: 0 });
  selectSeat(HALL);
  onTestFinished(followCloudTimeline());

  async function arriveDuringShow(meanwhile: () => void) {
    vi.mocked(isPresentingLive).mockReturnValue(true);
    arrive({
      ...{ kind: 'replace', source: 'pull', timelineId: 'T', contentHash: 'H' },
      ...{ timelineOrder: ['welcome'], slides: [], groups: [], checklist: [] },
    });
    await vi.advanceTimersByTimeAsync(AFTER_THE_SHOW_MS);
    meanwhile();
    vi.mocked(isPresentingLive).mockReturnValue(false);
    await vi.advanceTimersByTimeAsync(AFTER_THE_SHOW_MS);
  }

  await arriveDuringShow(() => selectSeat({ ...HALL, id: 'youth' }));
  expect(service()).toEqual([]);
  await arriveDuringShow(() => selectSeat({ ...HALL, id: 'youth', name: 'Youth room' }));
  expect(service()).toEqual(['welcome']);
});
