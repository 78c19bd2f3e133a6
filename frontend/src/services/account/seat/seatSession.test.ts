/*
 * Runs the seat session against a faked cloud: presence records live in a map, listeners are
 * captured by path, and HTTP calls and document deletions land in one ordered list. Each test
 * starts with user `sam` holding seat `hall` under connection `c1`, then plays the cloud by
 * calling a captured listener or changing the map, and checks the records, stores and requests
 * that result. Time is faked, so after each such step a test must advance the timers before
 * promises and waits have run. The maps and stores outlive a test, which is why the set-up clears
 * or overwrites what the next one reads.
 */
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import type { CloudDb, CloudFields } from '@/services/cloud/CloudDb';
import type { PresenceDb } from '@/services/cloud/PresenceDb';
import { watchForPageLeaving } from '@/services/outputs/windows/pageLeaving';
import { whenAllFinished } from '@/services/saving/finishBeforeQuit';
import { timelinePersistence } from '@/services/saving/timelineSaving';
import { resetAccount, selectSeat, useAccountStore } from '@/stores/account/accountStore';
import { useCompanionStore } from '@/stores/account/companionStore';
import { readProfile, readSeat, readTeam } from '@/stores/account/teamDocuments';
import { letShowRun } from '@/stores/live/testing/letShowRun';
import { useTransitionsStore } from '@/stores/live/transitionsStore';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { scannedItemsInbox } from '@/stores/phone/phoneInbox';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { markSavedTimelineLoaded } from '@/stores/timeline/savedTimelineLatch';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { connectAndSelectSeat } from '../seatClaim';
import { keepSeatSession, leaveSeat } from './seatSession';

const HALL = 'teams/grace/seats/hall';
const OWN = 'presence/grace/hall/c1';
const PHONE_MIDI = 'phoneMidi/grace/hall';
/**
 * Enabled, so it counts as a screen that is on. Presenting needs that and a running show; either
 * one alone reports nothing.
 */
const MAIN_OUTPUT = {
  id: 'o1',
  role: 'MAIN',
  displayId: 1,
  fingerprint: '',
  customName: '',
  hardwareId: null,
  enabled: true,
} as const;

/**
 * The presence service's time, apart from the fake timers: advancing those leaves it as it is. A
 * test moves it by hand, and it is not set back between tests, so compare with `now` and not with
 * a fixed number.
 */
let now = 1_000_000;
const nodes = new Map<string, CloudFields>();
/**
 * Holds one listener for a path. A second watch of the same path replaces the first, and a
 * clean-up removes whichever listener is there by then.
 */
const valueListeners = new Map<string, (value: unknown) => void>();
const documentListeners = new Map<string, Parameters<CloudDb['watchDocument']>[1]>();
const collectionListeners = new Map<string, Parameters<CloudDb['watchCollection']>[1]>();
/**
 * In the order of sending, over all kinds of request, so that a test can check what went before
 * what.
 */
const requests: Array<{ path: string; body: Record<string, unknown> }> = [];
const pullNow = vi.fn(async () => {});
/**
 * Set when `keepSeatSession` subscribes. Calling it plays the cloud's word that this computer's
 * claim is no longer valid.
 */
let loseClaim: () => void;

const presence: PresenceDb = {
  watchValue(path, onValue) {
    valueListeners.set(path, onValue);
    return () => valueListeners.delete(path);
  },
  // Symbols stand in a record where the service is to fill in its own time, so they become `now`.
  // Other values stay as written, such as a `connectedAt` that is already known.
  async set(path, record) {
    const stamped = Object.entries(record).map(([name, value]) => [
      name,
      typeof value === 'symbol' ? now : value,
    ]);
    nodes.set(path, Object.fromEntries(stamped));
    // The writer hears of its own record too. From that answer `joinSeatDevices` learns the
    // confirmed `connectedAt`, against which later computers are compared.
    tellDevices();
  },
  async update() {},
  async remove(path) {
    nodes.delete(path);
  },
  async replaceNow(path, record) {
    if (record) nodes.set(path, record);
    else nodes.delete(path);
  },
  async removeOnDisconnect() {},
  async cancelOnDisconnect() {},
};
// Vitest hoists this call above the imports. `presence` is therefore read only inside the
// functions, which run once the constant exists; reading it directly in the factory would fail.
vi.mock('@/services/cloud/cloudClient', () => ({
  getPresenceDb: async () => presence,
  getCloudAuth: async () => ({ currentUser: () => ({ getIdToken: async () => 'token' }) }),
  getCloudDb: async () => ({
    watchDocument(path: string, listener: Parameters<CloudDb['watchDocument']>[1]) {
      documentListeners.set(path, listener);
      return () => documentListeners.delete(path);
    },
    watchCollection({ path }: { path: string }, listener: Parameters<CloudDb['watchCollection']>[1]) {
      collectionListeners.set(path, listener);
      return () => collectionListeners.delete(path);
    },
    async deleteDocuments(paths: string[]) {
      // Noted among the HTTP requests under a made-up path, so that its place before or after a
      // disconnect can be checked.
      requests.push({ path: 'delete', body: { paths } });
    },
  }),
}));

/**
 * One millisecond is enough to run the pending promise chains, while waits of seconds or minutes
 * stay pending.
 */
const settle = () => vi.advanceTimersByTimeAsync(1);

/** As the service reports the devices of every seat. */
function tellDevices(): void {
  for (const [seat, tell] of valueListeners) {
    // A seat without records still gets an empty object, which is how a removed record becomes
    // known. For `presence/grace/hall`, the record at `presence/grace/hall/c1` arrives as `{ c1: …
    // }`.
    const devices = [...nodes].filter(([path]) => path.startsWith(`${seat}/`));
    if (seat.startsWith('presence/'))
      tell(Object.fromEntries(devices.map(([path, node]) => [path.split('/').at(-1), node])));
  }
}

/**
 * Does nothing when nobody watches the connection, so a session must have attached its listeners
 * first.
 */
async function setConnected(isConnected: boolean): Promise<void> {
  valueListeners.get('.info/connected')?.(isConnected);
  await settle();
}

async function tellDocument(path: string, data: CloudFields, fromCache = false): Promise<void> {
  documentListeners.get(path)?.onPayload({ id: path.split('/').at(-1) ?? '', data, fromCache });
  await settle();
}

async function claim(seatId: string, connectionId: string): Promise<void> {
  // Must come before the seat is selected. Only the account store is followed, so the session
  // reads the connection at the moment of selection; the other way round it would find the former
  // one, or none.
  useCompanionStore.setState({ connectionId });
  selectSeat(readSeat(seatId, { name: seatId }));
  // The presence subscription attaches asynchronously. Without this pause there would be no
  // listener yet to hear that the connection stands.
  await settle();
  await setConnected(true);
}

const sentTo = (ending: string) =>
  requests.filter(({ path }) => path.endsWith(ending)).map(({ body }) => body);

let stop: () => void;

beforeEach(async () => {
  vi.useFakeTimers();
  vi.stubGlobal('appAPI', {
    cloudSettings: { webApiUrl: '' },
    system: { getDeviceLabel: async () => 'Booth' },
  });
  vi.stubGlobal('librarySyncAPI', { pullNow, retryWaiting: () => {}, sendLastChanges: async () => 'sent' });
  vi.stubGlobal('timelineSyncAPI', {
    onSeatClaimLost(listener: typeof loseClaim) {
      loseClaim = listener;
      return () => {};
    },
  });
  vi.stubGlobal('fetch', async (path: string, { body }: { body: string }) => {
    requests.push({ path, body: JSON.parse(body) });
    return new Response();
  });
  for (const store of [nodes, valueListeners, documentListeners]) store.clear();
  requests.length = 0;
  useAccountStore.setState({
    currentUser: readProfile('sam', { teamId: 'grace' }),
    currentTeam: readTeam('grace', {}),
  });
  // No seat is selected yet, so this only subscribes. The claim on the next line is what starts
  // the session.
  stop = keepSeatSession();
  await claim('hall', 'c1');
});
afterEach(() => {
  // Comes first, so that resetting the account and ending the show no longer reach a running
  // session.
  stop();
  resetAccount();
  letShowRun(false);
  vi.useRealTimers();
});

it('shows this computer to the other devices, and stays through a lost connection', async () => {
  expect(nodes.get(OWN)).toMatchObject({ userId: 'sam', deviceName: 'Booth', connectedAt: now });

  // The service removes the record of whoever it loses sight of, and tells so on their return.
  await setConnected(false);
  nodes.delete(OWN);
  now += 60_000;
  // Reports a branch without the own record while the connection is down. `isTakenOver` must not
  // take that for a takeover, as the record is not standing and no other desktop is there.
  tellDevices();
  await setConnected(true);
  // `now` has moved on by a minute, so only a record written after the return can match.
  expect(nodes.get(OWN)).toMatchObject({ lastHeartbeat: now });
  expect(useAccountStore.getState().selectedSeat?.id).toBe('hall');
});

// One row for each way `isTakenOver` says yes: the own record is ejected, it is missing though it
// should stand, or another desktop has a later `connectedAt`. In the last row `now + 1` is later
// than the own `now`; an equal time would not count.
it.each([
  ['marks the record', () => nodes.set(OWN, { ...nodes.get(OWN), ejected: true })],
  ['removes the record', () => nodes.delete(OWN)],
  [
    'came while the connection was lost',
    () => {
      valueListeners.get('.info/connected')?.(false);
      nodes.delete(OWN);
      nodes.set('presence/grace/hall/c2', { deviceType: 'desktop', connectedAt: now + 1 });
    },
  ],
])('leaves the seat after a takeover that %s, once nothing is live', async (_case, takeOver) => {
  // Holds back the question for a new seat: the session lets go of the seat at once, yet
  // `authStatus` stays `ready` until the show is over.
  letShowRun(true);
  valueListeners.get(`${PHONE_MIDI}/watch`)?.({ mode: 'view', since: 0 });
  await settle();
  takeOver();
  tellDevices();
  await settle();
  expect(useCompanionStore.getState().isEjected).toBe(true);
  expect(useAccountStore.getState().authStatus).toBe('ready');
  expect(nodes.has(OWN)).toBe(false);
  // It may be the other computer's answer to the phone by now.
  expect(nodes.has(`${PHONE_MIDI}/summary`)).toBe(true);
  const notice = expect.objectContaining({ message: expect.stringMatching(/took over/), duration: 0 });
  expect(useNotificationStore.getState().toasts).toEqual([notice]);

  letShowRun(false);
  await vi.advanceTimersByTimeAsync(6000);
  expect(useAccountStore.getState()).toMatchObject({ authStatus: 'selecting_seat', selectedSeat: null });
  // The notice is given a second time when the seat is asked for. Both share one id, so there is
  // still a single toast.
  expect(useNotificationStore.getState().toasts).toEqual([notice]);
  await claim('hall', 'c3');
  expect(useNotificationStore.getState().toasts).toEqual([]);
});

it.each([
  ['has it again when nobody else does', Response.json({ connectionId: 'c2' }), 'c2', false],
  [
    'leaves it to the computer that has it',
    Response.json({ code: 'SEAT_TAKEN', currentDevice: { deviceName: 'Foyer' } }, { status: 409 }),
    undefined,
    true,
  ],
])(
  'claims a seat once more after the show that another had meanwhile, and %s',
  async (_, answer, own, isEjected) => {
    vi.stubGlobal('fetch', async (path: string) => {
      requests.push({ path, body: {} });
      return path.endsWith('/connect') ? answer.clone() : new Response();
    });
    letShowRun(true);
    loseClaim();
    await vi.advanceTimersByTimeAsync(6000);
    expect(sentTo('/connect')).toEqual([]);

    letShowRun(false);
    await vi.advanceTimersByTimeAsync(6000);
    // The new claim has begun a new session with its own listener, and the fake reports a
    // connection only when told to.
    await setConnected(true);
    expect([...nodes.keys()]).toEqual(own ? [`presence/grace/hall/${own}`] : []);
    // The phone goes on reading the service of this seat.
    expect(sentTo('delete')).toEqual([]);
    expect(useAccountStore.getState().authStatus).toBe(isEjected ? 'selecting_seat' : 'ready');

    // A cloud that takes no claim is not asked without end.
    loseClaim();
    await vi.advanceTimersByTimeAsync(6000);
    expect(sentTo('/connect')).toHaveLength(1);
  },
);

// The last column is the seat held after the quit, with its connection; `{}` means none. After a
// takeover no claim may be sent at all, hence the unreachable answer. A claim that never answers
// leaves `c1` in place.
it.each<[string, () => void, () => Response | Promise<Response>, object]>([
  ['has it again', () => loseClaim(), () => Response.json({ connectionId: 'c2' }), { hall: 'c2' }],
  [
    'leaves it to the computer that has it',
    () => loseClaim(),
    () => Response.json({ code: 'SEAT_TAKEN', currentDevice: { deviceName: 'Foyer' } }, { status: 409 }),
    {},
  ],
  ['leaves it after a takeover', () => nodes.delete(OWN), () => expect.unreachable(), {}],
  ['waits no longer than a moment', () => loseClaim(), () => new Promise(() => {}), { hall: 'c1' }],
])('settles a lost seat at a quit before the show has ended, and %s', async (_, lose, answer, held) => {
  vi.stubGlobal('fetch', async (path: string) => (path.endsWith('/connect') ? answer() : new Response()));
  letShowRun(true);
  lose();
  tellDevices();
  await settle();

  const hasFinished = vi.fn();
  void whenAllFinished().then(hasFinished);
  // Exactly the limit that a quit grants to a new claim, so even the row without an answer must
  // have finished.
  await vi.advanceTimersByTimeAsync(1500);
  expect(hasFinished).toHaveBeenCalledOnce();
  const { selectedSeat } = useAccountStore.getState();
  expect(selectedSeat ? { [selectedSeat.id]: useCompanionStore.getState().connectionId } : {}).toEqual(held);

  // A claim without an answer would hold up those of the next tests.
  await vi.advanceTimersByTimeAsync(10_000);
});

it('asks for its lost seat again when the line was too weak for the first claim', async () => {
  const answers = [new Response(null, { status: 503 }), Response.json({ connectionId: 'c2' })];
  vi.stubGlobal('fetch', async (path: string) =>
    path.endsWith('/connect') ? answers.shift() : new Response(),
  );
  // The first claim goes out at once, since no show is running and `keepSeatSession` has reset the
  // time of the last one. The 503 is no refusal, so the next try follows after a minute.
  loseClaim();
  await settle();
  expect(useCompanionStore.getState().connectionId).toBe('c1');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(useCompanionStore.getState().connectionId).toBe('c2');
});

it('leaves one seat for another, each under its own claim', async () => {
  useDisplaysStore.setState({ outputs: [MAIN_OUTPUT] });
  valueListeners.get(`${PHONE_MIDI}/watch`)?.({ mode: 'view', since: 0 });
  await settle();
  // Screens are on but no show is running, and a new claim already counts as not presenting, so
  // there is nothing to tell.
  expect(sentTo('update-state')).toEqual([]);
  letShowRun(true);
  await settle();

  await claim('youth', 'c2');
  // The whole key list is compared, so the summary written for the phone of `hall` must be gone as
  // well as the record of `c1`.
  expect([...nodes.keys()]).toEqual(['presence/grace/youth/c2']);
  expect(useCompanionStore.getState().connectionId).toBe('c2');
  // The old session keeps the hold it was started with. It can thus still report the end under
  // `c1`, although the store already names `c2`.
  expect(sentTo('update-state')).toEqual([
    { teamId: 'grace', seatId: 'hall', connectionId: 'c1', presenting: true },
    { teamId: 'grace', seatId: 'hall', connectionId: 'c1', presenting: false },
    { teamId: 'grace', seatId: 'youth', connectionId: 'c2', presenting: true },
  ]);
  letShowRun(false);
  useDisplaysStore.setState({ outputs: [] });
});

it('leaves nothing with the phone when it gives up its seat, and only then lets another computer have that', async () => {
  await leaveSeat();
  expect(requests.map(({ path }) => path)).toEqual(['delete', '/api/companion/disconnect']);
  expect(requests[0]?.body.paths).toEqual([`${HALL}/liveTimeline/items`, `${HALL}/liveTimeline/codes`]);
  expect(requests[1]?.body).toEqual({ teamId: 'grace', seatId: 'hall', connectionId: 'c1' });
  expect(nodes.has(OWN)).toBe(false);
});

it('saves an edit of this moment before the last changes go up and the seat is left', async () => {
  const steps: string[] = [];
  vi.stubGlobal('timelineAPI', {
    async saveTimeline({ timelineOrder }: { timelineOrder: string[] }) {
      steps.push(`save ${timelineOrder}`);
      return { success: true };
    },
  });
  vi.stubGlobal('librarySyncAPI', { sendLastChanges: async () => steps.push('send') });
  markSavedTimelineLoaded();
  onTestFinished(timelinePersistence.start());

  // The seat is left right after the edit, with no time for a delayed save to run by itself.
  useUnifiedStore.getState().timeline.replaceTimeline(timelineOf('psalm'));
  await leaveSeat();
  expect(steps).toEqual(['save psalm', 'send']);
});

it.each([
  ['sent', true],
  ['left-behind', false],
])(
  'claims a lost seat once more before a sign-out for the sake of the last changes, which are then %s',
  async (outcome, hasSentAll) => {
    const outcomes = ['unclaimed', outcome];
    vi.stubGlobal('librarySyncAPI', {
      async sendLastChanges() {
        // Only during the first attempt, while both outcomes are left. `leaveSeat` is under way
        // then, so the session must not claim by itself; the single `/connect` comes from sending
        // the last changes.
        if (outcomes.length === 2) loseClaim();
        return outcomes.shift();
      },
    });
    vi.stubGlobal('fetch', async (path: string, { body }: { body: string }) => {
      requests.push({ path, body: JSON.parse(body) });
      return path.endsWith('/connect') ? Response.json({ connectionId: 'c2' }) : new Response();
    });

    expect(await leaveSeat()).toBe(hasSentAll);
    expect(sentTo('/connect')).toHaveLength(1);
    // `leaveSeat` reads the holder again after sending. Releasing with the `c1` from before would
    // name a claim that has been replaced.
    expect(sentTo('/disconnect')).toMatchObject([{ connectionId: 'c2' }]);
  },
);

it('claims no seat anew during a quit, which would keep it for a computer that is off', async () => {
  // Any later test is long after this quit.
  vi.setSystemTime(0);
  // Calls back at once, so the page counts as leaving before the claim is lost, and `loseClaim`
  // returns without claiming.
  vi.stubGlobal('appAPI', { ...window.appAPI, onFlushBeforeQuit: (quit: () => void) => quit() });
  watchForPageLeaving();
  loseClaim();
  await settle();
  expect(sentTo('/connect')).toEqual([]);
});

it.each([
  ['granted', (connectionId: string) => Response.json({ connectionId }), ['hall', 'youth']],
  ['refused', () => new Response(null, { status: 500 }), ['hall', 'youth', 'hall']],
])(
  'claims its lost seat for the last changes, and then no more until the one that the operator has chosen is %s',
  async (_, answer, claimed) => {
    const outcomes = ['unclaimed', 'sent'];
    vi.stubGlobal('librarySyncAPI', {
      async sendLastChanges() {
        loseClaim();
        return outcomes.shift();
      },
    });
    const seats: string[] = [];
    vi.stubGlobal('fetch', async (path: string, { body }: { body: string }) => {
      if (!path.endsWith('/connect')) return new Response();
      seats.push(JSON.parse(body).seatId);
      return answer(`c${seats.length + 1}`);
    });

    await connectAndSelectSeat(readSeat('youth', { name: 'youth' }));
    await settle();
    // `hall` is claimed first, to send its changes, then `youth`. If `youth` is granted, the
    // session of `hall` has ended and its waiting claim is dropped. If it is refused, `hall` is
    // still selected and is claimed once more.
    expect(seats).toEqual(claimed);
  },
);

it('says again what it has taken from a phone, so that the next computer of the seat does not add it too', async () => {
  scannedItemsInbox.markHandled('grace:hall', 'psalm');
  // 8e15 lies just below the largest time a `Date` can hold, 8.64e15, so the item does not expire
  // during the test.
  const psalm = { id: 'psalm', data: { title: 'Psalm 23', expireAt: new Date(8e15) }, fromCache: false };
  collectionListeners.get(`${HALL}/timeline`)?.onPayload([psalm]);
  await vi.advanceTimersByTimeAsync(2 * 60_000);
  expect(sentTo('/ack')).toEqual([{ teamId: 'grace', ids: ['psalm'] }]);
});

it('tells that it presents also when the cloud does not answer at first', async () => {
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', async () => new Response(null, { status: 503 }));
  useDisplaysStore.setState({ outputs: [MAIN_OUTPUT] });
  letShowRun(true);
  await settle();

  vi.stubGlobal('fetch', fetch);
  await vi.advanceTimersByTimeAsync(60_000);
  // The failing `fetch` recorded nothing, so this one entry is the retry after a minute. The
  // failure has set `told` to null, which differs from both states and makes the report due again.
  expect(sentTo('update-state')).toMatchObject([{ presenting: true }]);
  letShowRun(false);
  useDisplaysStore.setState({ outputs: [] });
});

it("gives a new seat this computer's ways once, and takes over those of another", async () => {
  // An answer from the cache does not show what the cloud holds, so it must not lead to a write.
  await tellDocument(HALL, { transitions: { durationMs: 5, backgroundCrossfadeMs: 5 } }, true);
  expect(sentTo('/transitions')).toEqual([]);
  await tellDocument(HALL, { transitions: { durationMs: 5, backgroundCrossfadeMs: 5 } });
  await tellDocument(HALL, {});
  // Two reports from the server bring one write. The first has no `linked`, and its values of 5
  // are not taken over: what goes up is this computer's own 300 and 1000.
  expect(sentTo('/transitions')).toEqual([{ durationMs: 300, backgroundCrossfadeMs: 1000, linked: true }]);
  expect(sentTo('/autopilot')).toEqual([{ confirmMode: 'confirm-uncertain' }]);

  await tellDocument(HALL, {
    autopilotConfirmMode: 'always-confirm',
    transitions: { durationMs: 500, backgroundCrossfadeMs: 0, linked: false },
  });
  expect(useTransitionsStore.getState()).toMatchObject({ durationMs: 500, transitionsLinked: false });
  expect(useUnifiedStore.getState().settings.ai.autoPresentMode).toBe('always-confirm');
});

it("fetches the church's library once for all that changes until it is here, and then for what came meanwhile", async () => {
  const POINTER = 'teams/grace/syncMeta/libraryPointer';
  const tell = (labelsRevision: number) => tellDocument(POINTER, { labelsRevision });
  const pull = Promise.withResolvers<void>();
  // Keeps the first fetch open, so that revisions 5, 6 and 7 arrive while it runs.
  pullNow.mockReturnValueOnce(pull.promise);

  for (const revision of [4, 5, 6, 7]) await tell(revision);
  expect(pullNow).toHaveBeenCalledOnce();

  pull.resolve();
  await settle();
  for (const revision of [7, 3, 7]) await tell(revision);
  // The second fetch covers all that came during the first. Revisions 7 and 3 are not newer than
  // what has been fetched, so they start no third.
  expect(pullNow).toHaveBeenCalledTimes(2);
});
