import type { PlanItemRow } from '@shared/serviceLedger/planItem';
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useHeardVersesStore } from '@/stores/autopilot/heardVersesStore';
import { useMicrophoneStore } from '@/stores/autopilot/microphoneStore';
import { useServiceLedgerStore } from '@/stores/autopilot/serviceLedgerStore';
import { setShow } from '@/stores/live/showStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { PlanItem } from '@/utils/autopilot/servicePlan';
import type { VerseEntry } from '@/utils/autopilot/verses/verseHistory';
import { forgetEarlierServices } from './forgetEarlierServices';
import { mergeCloudChecklist } from './mergeCloudChecklist';
import { serviceLedger } from './ServiceLedgerClient';
import { tickOffAiredSlide } from './tickOffAiredSlide';

const SONG: PlanItem = { kind: 'song', itemId: 'G', groupId: 'G', sectionScope: null };
const EARLIER = Date.now() - 60_000;
const STORED: PlanItemRow = {
  itemId: 'G',
  groupId: 'G',
  sectionScope: null,
  state: 'PARTIAL',
  setBy: 'auto',
  firstActiveWallMs: EARLIER,
  lastActiveWallMs: EARLIER,
  coverage: null,
  airedChildIds: ['a'],
};

const HEARD: VerseEntry = {
  ...{ kind: 'verse', id: 'heard', reference: { book: 'John', chapter: 3, verseStart: 16 }, text: '' },
  ...{ timestamp: EARLIER, mentions: [EARLIER], confidence: 1 },
};

const succeed = () => vi.fn(async (..._request: unknown[]) => ({ ok: true, success: true }));
const bridge = { upsert: succeed(), setStateByUser: succeed(), clear: succeed(), load: vi.fn() };
const song = () => useServiceLedgerStore.getState().rows.get('G');

beforeEach(() => {
  useServiceLedgerStore.setState(useServiceLedgerStore.getInitialState());
  useAutopilotControlStore.setState({ isListening: false });
  useUnifiedStore
    .getState()
    .timeline.replaceTimeline(
      timelineOf('G[a,b]', { groups: { G: { kind: 'SONG' } }, slides: { a: { kind: 'songLyrics' } } }),
    );

  vi.clearAllMocks();
  vi.stubGlobal('serviceLedgerAPI', bridge);
  bridge.load.mockResolvedValue({ ok: true, success: true, planItems: [STORED], additions: [] });
});

const air = (id: string) => tickOffAiredSlide({ id, kind: 'songLyrics', presetId: '', parentId: 'G' });

test('what airs goes on from where an earlier run stopped, and never before that is known', async () => {
  air('b');
  expect(bridge.upsert).not.toHaveBeenCalled();

  await serviceLedger.load();
  air('a');
  expect(bridge.upsert).not.toHaveBeenCalled();
  air('b');
  expect(bridge.upsert).toHaveBeenCalledExactlyOnceWith({ kind: 'planItem', item: song() });
  expect(song()).toMatchObject({ state: 'DONE', airedChildIds: ['a', 'b'], firstActiveWallMs: EARLIER });
});

test('a ledger that cannot be read or written costs no tick in the page', async () => {
  bridge.load.mockRejectedValue(new Error('no handler'));
  bridge.upsert.mockRejectedValueOnce(new Error('disk full'));

  await serviceLedger.load();
  air('a');
  expect(song()).toMatchObject({ state: 'PARTIAL' });
});

test("while it listens, the song follower sets the states, but never over the operator's mark", async () => {
  await serviceLedger.load();
  useAutopilotControlStore.setState({ isListening: true });

  air('b');
  expect(song()).toMatchObject({ state: 'PARTIAL', airedChildIds: ['a', 'b'] });
  serviceLedger.applyState(SONG, 'ACTIVE', 0.2);
  expect(song()).toMatchObject({ state: 'ACTIVE', setBy: 'follower', coverage: 0.2 });

  serviceLedger.markUserState(SONG, 'DONE');
  serviceLedger.applyState(SONG, 'ACTIVE', 0.4);
  expect(song()).toMatchObject({ state: 'DONE', setBy: 'user', coverage: 0.4 });
});

test.each([
  ['rehearsed an hour ago', () => vi.setSystemTime(EARLIER + 60 * 60_000), true],
  ['unticked', () => serviceLedger.markUserState(SONG, 'PENDING'), true],
  ['left for a reading', () => {}, false],
  [
    'on the screens a moment before',
    () =>
      useServiceLedgerStore.setState({
        rows: new Map([['G', { ...STORED, state: 'PENDING', setBy: undefined }]]),
      }),
    false,
  ],
])('whether a song that was %s begins anew when it is sung', async (_what, happen, isAnew) => {
  vi.useFakeTimers({ toFake: ['Date'], now: EARLIER + 60_000 });
  onTestFinished(() => void vi.useRealTimers());
  await serviceLedger.load();
  happen();
  serviceLedger.applyState(SONG, 'ACTIVE', 0);
  expect(song()?.firstActiveWallMs).toBe(isAnew ? Date.now() : EARLIER);
});

test('what is shown while the relay is out of reach is ticked off', async () => {
  await serviceLedger.load();
  useAutopilotControlStore.setState({ isListening: true });
  useMicrophoneStore.setState({ isReconnecting: true });
  onTestFinished(() => useMicrophoneStore.setState({ isReconnecting: false }));

  air('b');
  expect(song()).toMatchObject({ state: 'DONE', setBy: 'auto' });
});

test('a song that another computer left as "Now" is ticked off here', async () => {
  await serviceLedger.load();
  const { sectionScope: _scope, ...sung } = {
    ...STORED,
    airedChildIds: ['a', 'b'],
    lastActiveWallMs: EARLIER + 1,
  };
  mergeCloudChecklist([{ ...sung, state: 'ACTIVE', setBy: 'follower' }]);
  expect(song()).toMatchObject({ state: 'DONE', airedChildIds: ['a', 'b'] });
});

test("last Sunday's ticks and verses are gone when a service begins, and the cloud's copy brings none back", async () => {
  const DAY = 24 * 60 * 60_000;
  vi.useFakeTimers({ toFake: ['Date'], now: EARLIER + 7 * DAY });
  onTestFinished(() => void vi.useRealTimers());
  const { sectionScope: _scope, ...sung } = { ...STORED, state: 'DONE' as const, setBy: 'auto' as const };
  const stop = forgetEarlierServices();

  await serviceLedger.load();
  useHeardVersesStore.setState({ history: [HEARD] });
  serviceLedger.markUserState({ ...SONG, itemId: 'new', groupId: 'new' }, 'DONE');
  setShow({ shownAt: Date.now(), screensClosedAt: null });
  mergeCloudChecklist([sung]);

  const { rows } = useServiceLedgerStore.getState();
  expect([...rows.values()]).toMatchObject([{ itemId: 'new', lastActiveWallMs: Date.now() }]);
  expect(useHeardVersesStore.getState().history).toEqual([]);
  setShow(null);
  stop();
});

test('a new start of the checklist can be undone', async () => {
  await serviceLedger.load();

  const undo = serviceLedger.clear();
  expect(song()).toBeUndefined();
  undo();
  expect(song()).toEqual(STORED);
  expect(bridge.upsert).toHaveBeenCalledExactlyOnceWith({ kind: 'planItem', item: STORED });
});
