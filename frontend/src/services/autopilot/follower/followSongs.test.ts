/*
 * Runs the song follower against real stores and a made-up relay, and checks what ends up on the
 * screen. `beforeEach` starts `followSongs` on three songs of two slides each; a test then speaks
 * as the relay through `push`, or as the operator through `pick`. What the page answers is read
 * from the mocks in `calls` and `appendEvent`, and from the ledger's rows. Time is faked, so the
 * cooldown and the wait before a changed plan is sent pass only when a test advances the timers.
 */
import type { ServerFrames } from '@cloud/autopilot/serverFrames';
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { installLivePresenter } from '@/services/live/navigationPresenter';
import { presentSlide } from '@/services/live/pipeline/presentSlide';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useMicrophoneStore } from '@/stores/autopilot/microphoneStore';
import { useServiceLedgerStore } from '@/stores/autopilot/serviceLedgerStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { followSongs } from './followSongs';

vi.mock('@/services/live/pipeline/presentSlide', () => ({
  presentSlide: vi.fn(),
  presentationsSettled: vi.fn(),
}));

/** A little more than five seconds, which the page's clock can round down. */
const COOLDOWN_MS = 5001;

type Push = (payload: unknown) => void;
/**
 * The listeners that the page has registered now, by the name of the bridge method that took them.
 */
const push: Record<string, Push> = {};
const succeed = () => vi.fn(async (_body: object) => ({ ok: true }));
/**
 * The encoder hands the context back in plain form, so that a test can read the plan in what was
 * sent. Without `enabled`, the session would give up before sending anything.
 */
const calls = {
  encodeFollowerContext: vi.fn(async (context: object) => ({ enabled: true, ...context })),
  sendFollowerContext: succeed(),
  sendFollowerManual: succeed(),
  sendFollowerStop: succeed(),
};
/**
 * A name that is not in `calls` counts as a subscription: calling it stores the listener in `push`
 * under that name, and what it returns takes it out again.
 */
const bridge = new Proxy(calls, {
  get: (_calls, name: string) =>
    Reflect.get(calls, name) ??
    ((listener: Push) => {
      push[name] = listener;
      return () => delete push[name];
    }),
});
const appendEvent = succeed();

const { getState: state } = useUnifiedStore;
const onScreen = () => state().live.current?.id;
const listen = (isListening: boolean) => useAutopilotControlStore.setState({ isListening });
const lyrics = (content: string) =>
  ({ kind: 'songLyrics', layout: 'lyrics', content, presetId: 'SONG' }) as const;

beforeEach(async () => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  vi.stubGlobal('appAPI', { cloudSettings: { relayUrl: 'ws://relay' } });
  vi.stubGlobal('aiAPI', bridge);
  vi.stubGlobal('serviceLedgerAPI', { appendEvent, upsert: succeed(), setStateByUser: succeed() });
  // The store alone stands for the screen, which is where `onScreen` looks.
  vi.mocked(presentSlide).mockImplementation(async (slide) => {
    state().live.setCurrent(slide);
    return { status: 'presented' };
  });

  useServiceLedgerStore.setState({ isLoaded: true, rows: new Map() });
  useUnifiedStore.setState(({ live }) => ({ live: { ...live, current: null, picked: null } }));
  state().timeline.replaceTimeline(
    timelineOf('A(a1,a2) B(b1,b2) C(c1,c2)', {
      slides: Object.fromEntries(
        ['a1', 'a2', 'b1', 'b2', 'c1', 'c2'].map((id) => [id, lyrics(`Words of ${id}`)]),
      ),
      groups: { A: { kind: 'SONG' }, B: { kind: 'SONG' }, C: { kind: 'SONG' } },
    }),
  );
  const stop = followSongs();
  listen(true);
  // Lets the first upload run through its awaits. Until it is accepted, the session has no active
  // plan and drops every command.
  await vi.advanceTimersByTimeAsync(0);
  // Runs after each test, also a failed one. The empty `push` proves that stopping took every
  // listener off the bridge.
  onTestFinished(() => {
    listen(false);
    stop?.();
    expect(push).toEqual({});
    vi.useRealTimers();
  });
});

/** By the last context that was sent. */
async function propose(command: Partial<ServerFrames['follower_command']>) {
  // The sent context brings its `contextEpoch` along, without which the session would take the
  // command for one of an earlier plan. `command` is spread last, so a test can put an older
  // number in its place.
  const sent = calls.sendFollowerContext.mock.lastCall?.[0];
  push.onFollowerCommand?.({ kind: 'present_item', confidence: 0.9, tMs: 0, ...sent, ...command });
  await vi.advanceTimersByTimeAsync(0);
}
const proposeSlide = (song: string, slide: string) =>
  propose({ kind: 'present_slide', songId: song, slideKey: `child:${song}:${slide}` });
/**
 * Only marks the slide as the operator's choice. The screen stays as it is, since nothing here
 * presents a picked slide.
 */
const pick = (id: string, parentId: string) =>
  state().live.setPicked({ id, parentId, kind: 'songLyrics', presetId: '' });

test('the lyrics move on as they are sung, and the next song only after a while', async () => {
  await propose({ itemIdx: 0 });
  expect(onScreen()).toBe('a1');
  await proposeSlide('A', 'a2');
  expect(onScreen()).toBe('a2');

  // Song A began less than five seconds ago, so B is refused for now. The step to a2 went through
  // in that time because slides within a song are not held to the cooldown.
  await propose({ itemIdx: 1 });
  expect(onScreen()).toBe('a2');
  await vi.advanceTimersByTimeAsync(COOLDOWN_MS);
  await propose({ itemIdx: 1 });
  expect(onScreen()).toBe('b1');

  // The cooldown is over again, so what refuses song A now is that it lies behind B.
  await vi.advanceTimersByTimeAsync(COOLDOWN_MS);
  await propose({ itemIdx: 0 });
  expect(onScreen()).toBe('b1');
  // What the follower presents itself must not be told to the relay as the operator's choice. The
  // two refused proposals leave no event either.
  expect(calls.sendFollowerManual).not.toHaveBeenCalled();
  expect(appendEvent.mock.calls.map(([event]) => event)).toMatchObject([
    { type: 'item_present', payload: { itemId: 'A' } },
    { type: 'slide_present', payload: { slideId: 'a2' } },
    { type: 'item_present', payload: { itemId: 'B' } },
  ]);
});

test('the operator wins for five seconds, and may go back', async () => {
  await propose({ itemIdx: 1 });
  await vi.advanceTimersByTimeAsync(COOLDOWN_MS);
  pick('a2', 'A');
  expect(calls.sendFollowerManual).toHaveBeenLastCalledWith(
    expect.objectContaining({ itemIdx: 0, songId: 'A', slideIdx: 1 }),
  );

  // At 4900 ms the operator's hold still stands, and it stops slides as well as items. The 101 ms
  // that follow bring it to 5001.
  await vi.advanceTimersByTimeAsync(4900);
  await proposeSlide('B', 'b2');
  await propose({ itemIdx: 1 });
  expect(onScreen()).toBe('b1');

  await vi.advanceTimersByTimeAsync(COOLDOWN_MS - 4900);
  // Moving to a slide does not ask whether it lies ahead, so a1 may follow b1. It also makes A the
  // item reached last, which puts B ahead again.
  await proposeSlide('A', 'a1');
  expect(onScreen()).toBe('a1');
  await propose({ itemIdx: 1 });
  expect(onScreen()).toBe('b1');
});

test('a step that the operator and AutoPilot take at the same moment is one step', async () => {
  installLivePresenter();
  const { navigate } = state().navigation;
  await proposeSlide('A', 'a1');
  await vi.advanceTimersByTimeAsync(COOLDOWN_MS);

  await proposeSlide('A', 'a2');
  // The press comes 200 ms after AutoPilot went to a2, so it counts as that same step. Only one
  // press is taken up this way: the next one goes on to b1.
  await vi.advanceTimersByTimeAsync(200);
  await navigate('next', { by: 'remote' });
  expect(onScreen()).toBe('a2');
  await navigate('next', { by: 'remote' });
  expect(onScreen()).toBe('b1');

  await proposeSlide('B', 'b2');
  // After half a second, a press is a step of its own and leads from b2 to c1.
  await vi.advanceTimersByTimeAsync(500);
  await navigate('next');
  expect(onScreen()).toBe('c1');
});

test.each(['before', 'after'])(
  'a rehearsal of all songs %s AutoPilot was started holds up no song',
  async (when) => {
    const ticks = ['A', 'B', 'C'].map((itemId) => ({
      ...{ itemId, groupId: itemId, sectionScope: null, state: 'DONE' as const },
      ...{ firstActiveWallMs: 1, lastActiveWallMs: 1, coverage: null },
    }));
    useServiceLedgerStore.setState({ rows: new Map(ticks.map((row) => [row.itemId, row])) });
    if (when === 'after') pick('c2', 'C');
    // Starting again makes a new guard, which knows nothing of the item reached before. The DONE
    // ticks stay in the ledger and must not hold a song up.
    listen(false);
    listen(true);
    await vi.advanceTimersByTimeAsync(0);

    await vi.advanceTimersByTimeAsync(COOLDOWN_MS);
    await proposeSlide('A', 'a1');
    // Changes the plan in the middle of the service. The new upload must not make the follower
    // forget that A was reached.
    state().timeline.removeSlide('c2');
    await vi.advanceTimersByTimeAsync(300);
    await propose({ itemIdx: 1 });
    expect(onScreen()).toBe('b1');

    // What stands before the live song may go, and the live one does not begin again.
    await vi.advanceTimersByTimeAsync(COOLDOWN_MS);
    await proposeSlide('B', 'b2');
    state().timeline.removeSlide('A');
    await vi.advanceTimersByTimeAsync(300);
    // Without A, the plan is B and C, so index 0 now means the live song. It is refused as not
    // ahead, and since a refusal starts no cooldown, C can begin at once.
    await propose({ itemIdx: 0 });
    expect(onScreen()).toBe('b2');
    await propose({ itemIdx: 1 });
    expect(onScreen()).toBe('c1');
  },
);

test('a chorus that comes again is sung on from there, also where the relay names its first round', async () => {
  // The slides `c` and `d` are two rounds of the same chorus, with verse 2 between them. Both
  // songs have the same words.
  const song = (id: string) => `${id}(${id}1,${id}c,${id}2,${id}d,${id}3)`;
  const words = Object.fromEntries(
    ['A', 'B'].flatMap((id) => [
      ...['1', '2', '3'].map((verse) => [id + verse, lyrics(`Verse ${verse}`)]),
      ...['c', 'd'].map((round) => [id + round, lyrics('Chorus')]),
    ]),
  );
  state().timeline.replaceTimeline(
    timelineOf(`${song('A')} sermon ${song('B')}`, {
      slides: words,
      groups: { A: { kind: 'SONG' }, B: { kind: 'SONG' } },
    }),
  );
  await vi.advanceTimersByTimeAsync(300);

  // The relay names Ac for every round. After A2 that means Ad, and named once more it stays at
  // Ad. With song B live, the same Ac leads to Bc.
  for (const [named, shown] of [
    ['A1', 'A1'],
    ['Ac', 'Ac'],
    ['A2', 'A2'],
    ['Ac', 'Ad'],
    ['Ac', 'Ad'],
    ['A3', 'A3'],
    // Only sung once, it is gone back for.
    ['A1', 'A1'],
    // The same song ends the service.
    ['B1', 'B1'],
    ['Ac', 'Bc'],
  ] as const) {
    await proposeSlide(named.charAt(0), named);
    expect(onScreen()).toBe(shown);
  }
});

test('a chorus of several slides that is sung again at once is no later round, unless that follows straight on', async () => {
  const labelled = (sectionLabel: string, content: string) => ({
    ...lyrics(content),
    metadata: { sectionLabel },
  });
  // Each round has the same label and words, so only its place tells it from the others. Rounds d
  // and e stand side by side, while c and d have the verse between them.
  const chorus = (round: string) =>
    ['1', '2', '3'].map((slide) => [round + slide, labelled('Chorus', `Chorus ${slide}`)]);
  state().timeline.replaceTimeline(
    timelineOf('A(c1,c2,c3,v,d1,d2,d3,e1,e2,e3)', {
      slides: {
        ...Object.fromEntries(['c', 'd', 'e'].flatMap(chorus)),
        v: labelled('Verse 2', 'Verse'),
      },
      groups: { A: { kind: 'SONG' } },
    }),
  );
  await vi.advanceTimersByTimeAsync(300);

  // From c3, the named c1 is the same round sung again. From v it is the next round, d1, and from
  // d3 it is e1, which follows straight on. After e3 no round is left, so it goes back to e1.
  for (const [named, shown] of [
    ['c3', 'c3'],
    ['c1', 'c1'],
    ['v', 'v'],
    ['c1', 'd1'],
    ['d3', 'd3'],
    ['c1', 'e1'],
    ['e3', 'e3'],
    ['c1', 'e1'],
  ] as const) {
    await proposeSlide('A', named);
    expect(onScreen()).toBe(shown);
  }
});

test('the relay is told the plan when it asks, and anew when the service changes', async () => {
  const sent = () => calls.sendFollowerContext.mock.lastCall?.[0];
  const uploads = calls.sendFollowerContext.mock.calls;
  expect(sent()).toMatchObject({ snapshot: { states: ['PENDING', 'PENDING', 'PENDING'] }, seat: null });

  const before = sent();
  state().timeline.reorderSlides(2, 0);
  await vi.advanceTimersByTimeAsync(300);
  expect(uploads).toHaveLength(2);
  expect(sent()).toMatchObject({ items: [{ songId: 'C' }, { songId: 'A' }, { songId: 'B' }] });

  // Item 2 was C in the old plan and is B in the new one. A command with the old number must
  // therefore do nothing, rather than begin the wrong song.
  await propose({ ...before, itemIdx: 2 });
  expect(onScreen()).toBeUndefined();
  // Kept from before the relay asks again. The same plan is then sent under a higher number, and a
  // command that goes by the lower one must still count.
  const asked = sent();
  push.onFollowerContextNeeded?.({ reason: 'again' });
  await vi.advanceTimersByTimeAsync(0);
  await propose({ ...asked, itemIdx: 2 });
  expect(onScreen()).toBe('b1');

  // Refuses the upload of the restart, which leaves the session without an active plan. The
  // reordering after it therefore sends nothing, and the count stays at four until the relay asks.
  calls.sendFollowerContext.mockResolvedValueOnce({ ok: false });
  listen(false);
  listen(true);
  await vi.advanceTimersByTimeAsync(0);
  state().timeline.reorderSlides(2, 0);
  await vi.advanceTimersByTimeAsync(300);
  expect(uploads).toHaveLength(4);
  push.onFollowerContextNeeded?.({ reason: 'session_start' });
  await vi.advanceTimersByTimeAsync(0);
  expect(uploads).toHaveLength(5);
  // The second reordering has put B first, and b1 is still on the screen, hence item 0 and slide
  // 0.
  expect(sent()).toMatchObject({ seat: { itemIdx: 0, slideIdx: 0 } });
});

test('what the follower hears of a song shows in the checklist', async () => {
  const { contextEpoch } = Object(calls.sendFollowerContext.mock.lastCall?.[0]);
  const report = (state: string, timeInS: number) =>
    push.onFollowerState?.({
      mode: 'MUSIC',
      committedItem: 0,
      contextEpoch,
      manualHold: true,
      ledger: { items: [{ state, timeInS }] },
    });
  const song = () => useServiceLedgerStore.getState().rows.get('A');

  // Two seconds make 0.2, so the song is expected to last ten. The second report brings no new
  // state and only moves the coverage, to 0.5.
  report('ACTIVE', 2);
  expect(song()).toMatchObject({ state: 'ACTIVE', setBy: 'follower', coverage: 0.2 });
  report('ACTIVE', 5);
  expect(song()).toMatchObject({ coverage: 0.5 });
  expect(useAutopilotControlStore.getState().followerManualHold).toBe(true);

  useMicrophoneStore.setState({ isReconnecting: true });
  expect(song()).toMatchObject({ state: 'PARTIAL', setBy: 'auto' });
  useMicrophoneStore.setState({ isReconnecting: false });
  // The relay says ACTIVE as before, but the row has become PARTIAL in between. Had the session
  // not noted that, it would see no change and update the coverage alone.
  report('ACTIVE', 6);
  expect(song()).toMatchObject({ state: 'ACTIVE', setBy: 'follower' });

  listen(false);
  // Once in the whole test: the reconnecting before did not stop the follower at the relay.
  expect(calls.sendFollowerStop).toHaveBeenCalledOnce();
  expect(useAutopilotControlStore.getState().followerManualHold).toBe(false);
  expect(song()).toMatchObject({ state: 'PARTIAL', setBy: 'auto' });
});
