/*
 * Drives followCloudTimeline through a stubbed bridge, with the real stores and fake timers. A
 * copy arrives, usually while a show runs, something happens meanwhile, and the show ends. The
 * tests then look at the order of the service and at the toast, whose action shows whether work
 * made here was replaced. The stores are shared, so each test starts from an empty service that
 * has finished loading.
 */
import type { TimelineChangedPayload } from '@shared/bridge/sync';
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { timelinePersistence } from '@/services/saving/timelineSaving';
import { selectSeat } from '@/stores/account/accountStore';
import { letShowRun } from '@/stores/live/testing/letShowRun';
import { notify } from '@/stores/notifications/notify';
import { openService, shownToast, timeline } from '@/stores/timeline/testing/service';
import { clearTimelineHistory, keepThroughUndo, undoTimeline } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { followCloudTimeline } from './followCloudTimeline';

type Replaced = TimelineChangedPayload['replaces'];

/**
 * The stubbed bridge puts the real listener here once followCloudTimeline subscribes.
 */
let arrive = (_timeline: TimelineChangedPayload) => {};

const AFTER_THE_SHOW_MS = 10_000;
const HALL = { id: 'hall', name: 'Hall', isDefault: true, lastUsedAt: new Date(0) };
const service = () => useUnifiedStore.getState().timeline.timelineOrder;

/**
 * The hash is the same for each arrival, so a second one during a wait counts as the same copy
 * sent again.
 */
const arriveFromCloud = (replaces: Replaced = 'nothing', replacesOtherSeat = false) =>
  arrive({
    ...{ kind: 'replace', source: 'pull', timelineId: 'T', contentHash: 'H' },
    ...{ replaces, replacesOtherSeat },
    ...{ timelineOrder: ['welcome'], slides: [], groups: [], checklist: [] },
  });

function open(sketch: string): void {
  timeline().replaceTimeline(timelineOf(sketch));
  // Without history the opened service has no last edit, as after a fresh start.
  clearTimelineHistory();
}

async function arriveDuringShow(meanwhile: () => void, replaces?: Replaced): Promise<void> {
  letShowRun(true);
  arriveFromCloud(replaces);
  await vi.advanceTimersByTimeAsync(AFTER_THE_SHOW_MS);
  // Runs after the timers have had their turn, so the offer is already up and the copy still
  // waits.
  meanwhile();
  letShowRun(false);
  await vi.advanceTimersByTimeAsync(AFTER_THE_SHOW_MS);
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('timelineSyncAPI', {
    onTimelineChanged(listener: typeof arrive) {
      arrive = listener;
      return () => {};
    },
  });
  openService('');
  const { init } = useUnifiedStore.getState();
  init.startCrashCheck();
  init.startTimelineLoad();
  // A copy is not taken until the start has come to 'ready', so without these steps every arrival
  // would just wait.
  init.completeInit({ loadedSlideCount: 0, hydrationTimeMs: 0 });
  selectSeat(HALL);
  onTestFinished(followCloudTimeline());
});

it('gives the service that waits for the end of a show to its own seat alone', async () => {
  // Another seat id drops the waiting copy. In the second round the id stays 'youth' and only the
  // name changes, so the copy is kept.
  await arriveDuringShow(() => selectSeat({ ...HALL, id: 'youth' }));
  expect(service()).toEqual([]);
  await arriveDuringShow(() => selectSeat({ ...HALL, id: 'youth', name: 'Youth room' }));
  expect(service()).toEqual(['welcome']);
  expect(shownToast()?.action).toBeUndefined();
});

it('is offered at once during a show, and opens when the operator wants it', async () => {
  await arriveDuringShow(() => {
    expect(service()).toEqual([]);
    shownToast()?.action?.onClick();
    expect(service()).toEqual(['welcome']);
    // Taking the copy early ends the wait. If it were still waiting, the end of the show would put
    // 'welcome' over this edit.
    timeline().replaceTimeline(timelineOf('mine'));
  });
  expect(service()).toEqual(['mine']);
});

it('is offered once, although each edit during the show has it sent again', async () => {
  await arriveDuringShow(() => {
    notify.dismiss(shownToast()?.id ?? '');
    timeline().replaceTimeline(timelineOf('mine'));
    arriveFromCloud('edits');
    // Lets a zero-delay timer run, which is how a new copy would bring the offer back.
    vi.advanceTimersByTime(0);
    expect(shownToast()).toBeUndefined();
  });
  expect(service()).toEqual(['welcome']);
  expect(shownToast()?.action?.label).toBe('Bring them back');
});

it.each<[string, () => void, Replaced, string[]]>([
  ['during the show', () => timeline().replaceTimeline(timelineOf('mine')), 'nothing', ['mine']],
  [
    'before a newer copy came',
    () => {
      timeline().replaceTimeline(timelineOf('mine'));
      // The picture of how things stood is kept from the first arrival, so 'mine' still counts as
      // an edit made since.
      arriveFromCloud();
    },
    'nothing',
    ['mine'],
  ],
  ['before it, or before a restart', () => {}, 'edits', []],
])('says that it replaced edits made %s, and brings them back', async (_when, edit, replaces, own) => {
  await arriveDuringShow(edit, replaces);
  expect(service()).toEqual(['welcome']);

  // The button must undo this later change as well as the replacement to reach the service from
  // before.
  timeline().replaceTimeline(timelineOf('later'));
  shownToast()?.action?.onClick();
  expect(service()).toEqual(own);
  expect(shownToast()).toBeUndefined();
});

it('says so of edits that were not saved yet when it came, and not on a new computer', () => {
  // With no edit and no items of its own, the service counts as untouched even though it is
  // reported unsaved, so the first arrival offers nothing.
  vi.spyOn(timelinePersistence, 'hasUnsavedChanges', 'get').mockReturnValue(true);
  arriveFromCloud();
  vi.advanceTimersByTime(0);
  expect(shownToast()?.action).toBeUndefined();

  timeline().replaceTimeline(timelineOf('mine'));
  arriveFromCloud();
  vi.advanceTimersByTime(0);
  expect(service()).toEqual(['welcome']);
  expect(shownToast()?.action?.label).toBe('Bring them back');
});

it.each<[string, Replaced, string[]]>([
  ['while the copy waited', 'nothing', ['welcome', 'late']],
  ['before it came, too, where that was not in the cloud', 'edits', ['welcome', 'early', 'late']],
])('keeps what a phone has sent %s', async (_when, replaces, expected) => {
  function sendFromPhone(title: string): void {
    const slide = { id: '', kind: 'slide', presetId: '', title } as const;
    // Items marked this way are the ones that a replacement can carry over into the new service.
    keepThroughUndo([timeline().insertSlide(slide, service().length) ?? '']);
  }
  open('mine');
  sendFromPhone('early');

  // With 'nothing', the early item is taken to be in the cloud already, and its absence from the
  // copy stands. With 'edits' it may never have been sent, so it is carried over too.
  await arriveDuringShow(() => {
    sendFromPhone('late');
    // As after each save.
    arriveFromCloud('edits');
  }, replaces);
  // 'welcome' comes without a slide, so its id stands in for a title.
  expect(service().map((id) => timeline().slides.get(id)?.title ?? id)).toEqual(expected);
  expect(shownToast()?.action?.label).toBe(replaces === 'nothing' ? undefined : 'Bring them back');
});

it('brings back the service that a guest has built, and says nothing of an untouched sample', async () => {
  useUnifiedStore.getState().settings.recordSampleServiceItemIds(['sample']);
  open('sample');
  await arriveDuringShow(() => {}, 'whole-service');
  expect(service()).toEqual(['welcome']);
  expect(shownToast()?.action).toBeUndefined();

  // One item beyond the recorded sample makes the service the guest's own, and the offer appears.
  open('sample mine');
  await arriveDuringShow(() => {}, 'whole-service');
  expect(shownToast()?.action?.label).toBe('Bring it back');
  shownToast()?.action?.onClick();
  expect(service()).toEqual(['sample', 'mine']);
});

it("lets no undo bring another seat's service into this one, but its unsent edits back when asked", async () => {
  open('theirs');
  arriveFromCloud('nothing', true);
  await vi.advanceTimersByTimeAsync(0);
  // The history was sealed when the other seat's service was replaced, so this finds nothing to go
  // back to.
  undoTimeline();
  expect(service()).toEqual(['welcome']);

  open('theirs edited');
  arriveFromCloud('whole-service', true);
  await vi.advanceTimersByTimeAsync(0);
  timeline().replaceTimeline(timelineOf('later'));
  shownToast()?.action?.onClick();
  expect(service()).toEqual(['theirs', 'edited']);
  // Bringing the service back is itself a step that can be undone, and it leads to 'later', not
  // past the seal.
  undoTimeline();
  expect(service()).toEqual(['later']);
});
