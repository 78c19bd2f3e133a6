/*
 * Runs the timeline engine with its real state database, outbox and transport against a test cloud
 * that is started for each test. `createComputer` supplies what surrounds the engine: a service in
 * memory, a page that takes or ignores copies, and records of what the engine reported. Tests
 * edit, sync or relaunch such computers, make chosen routes of the cloud fail, and then compare
 * the cloud's service with the local ones. The cloud, the token and the seat claims are shared by
 * all computers of a test, while each computer has its own database file. The last test plays
 * random plans on two computers and checks that they agree in the end.
 */
import { join } from 'node:path';
import { createApiClient } from '@backend/services/cloud/apiClient';
import { clearCachedToken, setTokenProvider } from '@backend/services/cloud/tokenSource';
import { OutboxQueue } from '@backend/services/outbox/OutboxQueue';
import { tempFolder } from '@backend/testing/tempFolder';
import { setAppPaths } from '@backend/utils/appPaths';
import { seatClaimedSchema } from '@cloud/seats';
import { startTestCloud } from '@devcloud/testing/startTestCloud';
import type { TimelineChangedPayload } from '@shared/bridge/sync';
import type { PlanItemRow } from '@shared/serviceLedger/planItem';
import type { TimelineSyncStatus } from '@shared/sync/status';
import { sketchOf, timelineOf } from '@shared/timeline/testing/timelineOf';
import { deserializeTimeline } from '@shared/timeline/timeline';
import * as fc from 'fast-check';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { openSyncDatabase } from '../ledger/syncDatabase';
import { TimelineSyncStateDb } from '../ledger/TimelineSyncStateDb';
import { isAuthRequired, onAuthTokenChanged } from '../status/syncAuthLatch';
import { clientWithoutRetries } from '../testing/clientWithoutRetries';
import { createSyncTransport } from '../transport/SyncTransport';
import { toChecklistEntries } from './checklist';
import { TIMELINE_OUTBOX_OPTIONS, type TimelinePushOp } from './pushOp';
import { TimelineSyncEngine } from './TimelineSyncEngine';

const TEAM = 'grace-chapel';
const PUSH = 'POST /api/sync/{seatId}/timelines';
const PULL = 'GET /api/sync/{seatId}/timelines/{timelineId}';
const MANIFEST = 'GET /api/sync/{seatId}/manifest';
const BUSY = { status: 503 };

type TestCloud = Awaited<ReturnType<typeof startTestCloud>>;

let test: TestCloud;
/**
 * The token provider reads this variable at each call, so a test signs in anew by assigning it. A
 * cached token has to be cleared as well.
 */
let token: string;
/** By seat. Here, one is shared by all of its computers. */
let claims: Map<string, string>;

beforeEach(async () => {
  const folder = tempFolder();
  setAppPaths({ appRoot: folder, userData: folder, isPackaged: false });
  test = await startTestCloud();
  token = test.signIn();
  setTokenProvider(async () => token);
  // The signed-out latch is module state that outlives a test. Without this, the test with the
  // refused sign-in would leave later engines at rest.
  onAuthTokenChanged(token, () => {});
  claims = new Map();
  await claimSeat('hall');
  await claimSeat('youth');
});

async function claimSeat(seatId: string): Promise<void> {
  const claim = { teamId: TEAM, seatId, deviceName: 'Booth', deviceType: 'desktop', deviceId: seatId };
  const answer = await createApiClient(test.line.address).post('/api/companion/connect', claim);
  // A failed call hands `false` to the schema, which throws, so a broken setup shows here and not
  // as an odd result later.
  const { connectionId } = seatClaimedSchema.parse(answer.ok && answer.data);
  claims.set(seatId, connectionId);
}

/** One computer: its service, its files, and a page that works on whatever copy it is given. */
function createComputer(sketch = '') {
  // `launch` opens this same path each time, so a relaunched engine finds the state and the queue
  // of the one before it.
  const dbPath = join(tempFolder(), 'sync.db');
  const computer = {
    service: timelineOf(sketch),
    checklist: [] as PlanItemRow[],
    scope: { teamId: TEAM, seatId: 'hall' },
    isOnline: true,
    /** Whether the page takes a copy that it is given. */
    pageWorks: true,
    arrived: 0,
    /** What each copy that came was to replace. */
    lost: [] as TimelineChangedPayload['replaces'][],
    replacedOtherSeat: false,
    /** What an undo can bring back. */
    replaced: [] as string[],
    isRecovered: false,
    lostClaims: 0,
    statuses: [] as TimelineSyncStatus[],
    engine: launch(),

    edit(changed: string) {
      computer.service = timelineOf(changed);
      // The service is replaced before the engine is told, because the engine reads it back
      // through `readLocalTimeline`.
      computer.engine.noteSaved();
    },
    /** Ends the program without warning and starts it again on the same files. */
    relaunch(): Promise<void> {
      // The old databases stay open until the test ends. The new engine gets its own connections
      // to the same file, and nothing is handed over in memory.
      computer.engine.stop();
      computer.engine = launch();
      return computer.sync();
    },
    sync(): Promise<void> {
      // Starting each time lets a sync also revive an engine that has stopped itself, unless the
      // signed-out latch holds it back.
      computer.engine.start();
      return computer.engine.syncNow();
    },
  };

  // The first call happens while `computer` is still being built. The callbacks below may use it
  // because they run later; a constructor that called one of them would throw.
  function launch(): TimelineSyncEngine {
    const state = new TimelineSyncStateDb(dbPath);
    const outbox = new OutboxQueue<TimelinePushOp>({
      db: openSyncDatabase(dbPath),
      ...TIMELINE_OUTBOX_OPTIONS,
    });
    const engine = new TimelineSyncEngine({
      state,
      outbox,
      transport: createSyncTransport(clientWithoutRetries(test.line.address)),
      // The scope is put together at each call, so a test moves a computer or spoils its claim by
      // assigning a value, with no new engine.
      getScope: () => ({ ...computer.scope, connectionId: claims.get(computer.scope.seatId) ?? '' }),
      hasAuthToken: () => true,
      isOnline: () => computer.isOnline,
      isServiceRecovered: () => computer.isRecovered,
      readLocalTimeline: () => computer.service,
      readLocalChecklist: () => toChecklistEntries(computer.checklist),
      replacePageTimeline: takeCopy,
      showStatus: (status) => computer.statuses.push(status),
      tellClaimLost: () => void computer.lostClaims++,
    });
    // The engine stops before its databases close, so that no round of work meets a closed one.
    // This is registered per launch and so covers replaced engines too.
    onTestFinished(() => {
      engine.stop();
      state.close();
      outbox.close();
    });
    return engine;
  }

  function takeCopy({ timelineOrder, slides, groups, ...arrived }: TimelineChangedPayload): void {
    // An arrival is recorded even if the page then ignores it, so `arrived` counts offers and not
    // copies taken.
    computer.arrived += 1;
    computer.lost.push(arrived.replaces);
    computer.replacedOtherSeat = arrived.replacesOtherSeat;
    // Returning without a confirmation leaves the engine with a copy that it still has to deliver.
    if (!computer.pageWorks) return;

    // The old service is noted before it is overwritten. The random test looks here for edits that
    // lost against the cloud.
    computer.replaced.push(sketchOf(computer.service));
    const copy = { timelineOrder: [...timelineOrder], slidesV3: slides, groupsV3: groups };
    computer.service = deserializeTimeline(copy);
    // The page saves the copy first and confirms it second, so the service on disk already is the
    // copy when the engine hears its hash.
    computer.engine.noteSaved();
    computer.engine.confirmTimeline(arrived.contentHash);
  }

  return computer;
}

/** Long enough for whatever failed to be tried again. */
function letTimePass(ms = 10 * 60_000): void {
  // Only `Date` is faked, so requests and timers run on while the clock stands at the later time.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + ms });
  onTestFinished(() => void vi.useRealTimers());
}

const seat = (seatId = 'hall') => test.cloud.services.sync.seatOf(TEAM, seatId);
/**
 * Lists the top level alone: 'a G[b,c]' gives 'a G'. A seat that has received nothing gives
 * undefined.
 */
const inCloud = (seatId?: string) => JSON.parse(seat(seatId).current?.body ?? '{}').timelineOrder?.join(' ');
/**
 * Counts requests of all computers and seats together. The claims made during setup go to another
 * path and are left out.
 */
const asked = (method: string) =>
  test.cloud.requests.filter((request) => request.method === method && request.path.includes('/sync/'))
    .length;

describe('an edited service', () => {
  it('goes up once, and a launch after that sends and takes nothing', async () => {
    const computer = createComputer('a');
    await computer.sync();
    computer.edit('a b');
    await computer.sync();
    expect(inCloud()).toBe('a b');
    expect(computer.statuses.at(-1)).toMatchObject({ state: 'synced', lastError: null });

    const pushes = asked('POST');
    computer.edit('a b c');
    // The service is back at what the cloud holds before the engine sends, so two saves lead to no
    // push.
    computer.edit('a b');
    await computer.sync();
    await computer.relaunch();
    expect([asked('POST'), computer.arrived]).toEqual([pushes, 0]);
  });

  it('waits for a quiet moment', async () => {
    const computer = createComputer('a');
    await computer.sync();
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
    onTestFinished(() => void vi.useRealTimers());

    computer.edit('a b');
    vi.advanceTimersByTime(9000);
    computer.edit('a b c');
    vi.advanceTimersByTime(9000);
    // Eighteen seconds have passed since the first edit but nine since the second, and the one
    // push is that of the first sync. Each edit starts the wait again.
    expect(asked('POST')).toBe(1);

    vi.advanceTimersByTime(1000);
    await vi.waitFor(() => expect(inCloud()).toBe('a b c'));
    // The two edits went up together in one push, ten seconds after the later one.
    expect(asked('POST')).toBe(2);
  });

  it('does not wait for one when this computer is about to leave its seat', async () => {
    const computer = createComputer('a');
    await computer.sync();
    // The fault is used up by the first attempt, so that one leaves the edit behind and the second
    // delivers it.
    test.cloud.faults.add(PUSH, { instead: BUSY, times: 1 });
    computer.edit('a b');
    expect([await computer.engine.sendNow(), inCloud()]).toEqual(['left-behind', 'a']);
    expect([await computer.engine.sendNow(), inCloud()]).toEqual(['sent', 'a b']);

    // Only the page can tell whether another computer has the seat, and leaves it then.
    claims.set('hall', 'stale');
    computer.edit('a b c');
    expect([await computer.engine.sendNow(), inCloud()]).toEqual(['unclaimed', 'a b']);
    computer.scope.seatId = '';
    // The engine takes in the changed scope here. The unsent edit then no longer holds the move
    // up, and the answer turns from 'unclaimed' to 'sent'.
    computer.engine.syncScope();
    expect(await computer.engine.sendNow()).toBe('sent');
  });

  it('is kept by whoever has been put out of the church, who is told so and not held up', async () => {
    const computer = createComputer('a');
    await computer.sync();
    // Without `times` the refusal lasts until the faults are cleared.
    test.cloud.faults.add(PUSH, { instead: { status: 403, json: { detail: { code: 'NOT_A_MEMBER' } } } });
    computer.edit('a b');
    // Here 'sent' means that nothing is left to wait for, not that the cloud has the edit. The
    // status below still calls it pending.
    expect([await computer.engine.sendNow(), computer.engine.isRunning()]).toEqual(['sent', false]);
    expect(await computer.engine.sendNow()).toBe('sent');
    expect(computer.statuses.at(-1)).toMatchObject({ state: 'pending', lastError: 'ACCOUNT_REFUSED' });

    test.cloud.faults.clear();
    await computer.sync();
    expect([inCloud(), computer.statuses.at(-1)?.lastError]).toEqual(['a b', null]);
  });

  it('is sent once, whenever the cloud fails and the program ends', async () => {
    const computer = createComputer('a');
    await computer.sync();

    // The cloud stores the push and then drops the connection, so the computer cannot know whether
    // it arrived.
    test.cloud.faults.add(PUSH, { instead: 'hang-up', tookEffect: true, times: 1 });
    computer.edit('a b');
    await computer.sync();
    expect(computer.statuses.at(-1)).toMatchObject({ state: 'pending', lastError: 'SYNC_UNAVAILABLE' });

    letTimePass();
    await computer.relaunch();
    // The first sync made revision 1 and the edit revision 2. Storing the repeated push as a new
    // one would give 3, and no arrival means that the computer's own push was not handed back to
    // its page.
    expect([inCloud(), seat().current?.revision, computer.arrived]).toEqual(['a b', 2, 0]);
    expect(computer.statuses.at(-1)).toMatchObject({ state: 'synced' });
  });

  it.each(['relaunch', 'sync'] as const)(
    'is not replaced by what it was when the answer to an earlier push was lost (%s)',
    async (next) => {
      const computer = createComputer('a');
      await computer.sync();
      test.cloud.faults.add(PUSH, { instead: 'hang-up', tookEffect: true, times: 1 });
      computer.edit('a b');
      await computer.sync();

      // The cloud now holds 'a b' from the lost push while the computer has 'a b c'. Taken for the
      // work of another computer, 'a b' would replace the newer edit.
      computer.edit('a b c');
      letTimePass();
      await computer[next]();
      expect([inCloud(), sketchOf(computer.service), computer.arrived]).toEqual(['a b c', 'a b c', 0]);
      expect(seat().manifest().timelines).toHaveLength(1);
    },
  );

  it.each([
    ['goes up when it was saved while sync rested', false, 'a b'],
    ['gives way to the cloud when it came from a backup', true, 'a'],
  ])('%s', async (_what, isRecovered, expected) => {
    const computer = createComputer('a');
    await computer.sync();
    computer.engine.stop();

    // Both rows go through the same steps, and this flag alone decides which side wins.
    Object.assign(computer, { isRecovered });
    computer.edit('a b');
    await computer.relaunch();
    expect([sketchOf(computer.service), inCloud()]).toEqual([expected, expected]);
  });

  it('gives way after a restored backup, even if it is made while the copy of the cloud waits for the end of a show', async () => {
    const computer = createComputer('a b');
    await computer.sync();
    computer.engine.stop();

    // The cloud holds 'a b' and the backup 'a'. The page takes nothing for now, so the cloud's
    // copy stays undelivered through the edits that follow.
    Object.assign(computer, { isRecovered: true, pageWorks: false, service: timelineOf('a') });
    await computer.relaunch();
    computer.edit('a c');
    await computer.sync();
    computer.edit('a c d');
    // The next launch no longer reports a recovery. That the local service has to give way must
    // come from what the earlier launch stored, or 'a c d' would go up.
    computer.isRecovered = false;
    await computer.relaunch();
    expect(inCloud()).toBe('a b');

    computer.pageWorks = true;
    await computer.sync();
    expect([sketchOf(computer.service), inCloud()]).toEqual(['a b', 'a b']);
  });

  it('gives way after a restored backup, even if it is made before the cloud can be asked', async () => {
    const computer = createComputer('a b');
    await computer.sync();
    computer.engine.stop();

    // Offline, the relaunch cannot fetch the cloud's copy, so the edit to 'a c' is made before the
    // engine has seen what it should give way to.
    Object.assign(computer, { isRecovered: true, isOnline: false, service: timelineOf('a') });
    await computer.relaunch();
    computer.edit('a c');
    await computer.sync();
    computer.isOnline = true;
    await computer.sync();
    expect([sketchOf(computer.service), inCloud()]).toEqual(['a b', 'a b']);
    // One copy came in all, and the page was told that it cost edits.
    expect(computer.lost).toEqual(['edits']);
  });

  it('waits while the cloud has no room or is paused, and is dropped when it can never go up', async () => {
    const { rules } = test.cloud.services.sync;
    const computer = createComputer('a');
    rules.full.add(TEAM);
    await computer.sync();
    expect(computer.statuses.at(-1)).toMatchObject({ state: 'pending', lastError: 'STORAGE_FULL' });

    rules.full.clear();
    letTimePass();
    // The refused push outlives the end of the program, and goes up once there is room and time
    // has passed.
    await computer.relaunch();
    expect(inCloud()).toBe('a');

    // Full storage above was reported as 'pending', because a later try can succeed. A body that
    // the cloud calls invalid would be refused again, so it ends as an 'error'.
    test.cloud.faults.add(PUSH, {
      instead: { status: 422, json: { detail: { code: 'BODY_INVALID' } } },
      times: 1,
    });
    computer.edit('a b');
    await computer.sync();
    expect(computer.statuses.at(-1)).toMatchObject({ state: 'error', lastError: 'BODY_INVALID' });
  });

  it('survives a seat claim that lapsed for a moment', async () => {
    const computer = createComputer('a');
    await computer.sync();

    // The cloud does not know this connection, so the push is refused. The engine reports the lost
    // claim once and stops by itself.
    claims.set('hall', 'lapsed');
    computer.edit('a b');
    await computer.sync();
    expect([computer.lostClaims, computer.engine.isRunning()]).toEqual([1, false]);
    // A new claim may have to wait for the end of a show, and the edit is not in the cloud until then.
    expect(computer.statuses.at(-1)).toMatchObject({ enabled: true, state: 'pending' });
    expect(await computer.engine.sendNow()).toBe('unclaimed');

    await claimSeat('hall');
    // The new claim is read from the shared map, and the edit made under the lapsed one goes up
    // without being made again.
    computer.engine.syncScope();
    expect(await computer.engine.sendNow()).toBe('sent');
    expect([inCloud(), sketchOf(computer.service)]).toEqual(['a b', 'a b']);
  });

  it('takes its checklist along, without a new revision when only that has changed', async () => {
    const computer = createComputer('a');
    await computer.sync();
    const untouched: PlanItemRow = {
      itemId: 'b',
      groupId: null,
      sectionScope: 'chorus',
      state: 'PENDING',
      firstActiveWallMs: null,
      lastActiveWallMs: null,
      coverage: null,
    };
    const sung: PlanItemRow = {
      ...untouched,
      itemId: 'a',
      state: 'DONE',
      setBy: 'user',
      lastActiveWallMs: 1.5,
    };
    computer.checklist = [untouched, sung];
    computer.engine.noteSaved();
    await computer.sync();

    const { sectionScope: _scope, ...sent } = sung;
    // The service is still 'a', so the revision stays 1. The item that nobody touched is not sent,
    // and the time 1.5 arrives as the whole number 2.
    expect(seat().current).toMatchObject({ revision: 1, checklist: [{ ...sent, lastActiveWallMs: 2 }] });
  });

  it('starts a new entry for each day', async () => {
    const computer = createComputer('a');
    await computer.sync();

    // The same seat gets a second timeline on the next day, so the entry of the day before is not
    // overwritten.
    letTimePass(24 * 60 * 60_000);
    computer.edit('a b');
    await computer.sync();
    expect(seat().manifest().timelines).toHaveLength(2);
  });
});

describe('a second computer on the seat', () => {
  async function twoComputers() {
    const first = createComputer('a G[b,c]');
    await first.sync();
    // The second computer has not synced yet when this returns, so each test decides what happens
    // before it first meets the cloud.
    const second = createComputer('x');
    return { first, second };
  }

  it('gets the service and sends nothing back, until its own is restored', async () => {
    const { second } = await twoComputers();
    await second.sync();
    await second.sync();
    // Two rounds bring one copy, and the one push is that of the first computer. The local 'x'
    // gives way without being sent.
    expect([sketchOf(second.service), second.arrived, asked('POST')]).toEqual(['a G[b,c]', 1, 1]);

    // By now the computer has taken the cloud's copy, so going back to 'x' is an edit based on it
    // and goes up like any other.
    second.edit('x');
    await second.sync();
    expect(inCloud()).toBe('x');
  });

  it('is given no empty service for its own empty one', async () => {
    const { first, second } = await twoComputers();
    first.edit('');
    await first.sync();
    await first.relaunch();
    await second.sync();
    await second.relaunch();
    // The one arrival is the empty service that replaced 'x'. After the relaunch both sides are
    // empty and nothing more is handed over.
    expect([first.arrived, second.arrived, inCloud()]).toEqual([0, 1, '']);
  });

  it('gets it in place of edits that were based on an older one, and is told so, also after a restart', async () => {
    const { first, second } = await twoComputers();
    await second.sync();
    first.edit('a');
    await first.sync();

    second.pageWorks = false;
    second.edit('x y');
    await second.sync();
    second.pageWorks = true;
    await second.relaunch();
    expect([sketchOf(second.service), inCloud()]).toEqual(['a', 'a']);
    // The first copy replaced the unsynced 'x', the second was offered while the page took
    // nothing, and the third is the same one offered again after the relaunch.
    expect(second.lost).toEqual(['whole-service', 'edits', 'edits']);
  });

  it('is told so as well of edits that were saved while it was on its way', async () => {
    const { first, second } = await twoComputers();
    await second.sync();
    first.edit('a');
    await first.sync();

    const answer = Promise.withResolvers<void>();
    // Holds back the answer with the service, so that an edit can be saved between the question
    // and the answer.
    test.cloud.faults.add(PULL, { until: answer.promise, times: 1 });
    const requests = asked('GET');
    const asking = second.sync();
    // For the seat first, and then for its service.
    await vi.waitFor(() => expect(asked('GET')).toBe(requests + 2));
    second.edit('x y');
    answer.resolve();
    await asking;
    // There were no edits when the engine asked. The loss is told correctly only if it is judged
    // when the copy is handed over.
    expect(second.lost).toEqual(['whole-service', 'edits']);
  });

  it.each([
    ['the cloud was busy', PULL, BUSY],
    ['a filter on the way has sent its own page', MANIFEST, { status: 403, bytes: '<h1>Blocked</h1>' }],
  ] as const)('gets it with the next try after %s', async (_cause, route, instead) => {
    const { second } = await twoComputers();
    test.cloud.faults.add(route, { instead, times: 2 });
    await second.sync();
    // A 403 with a foreign page says nothing about membership, so the engine runs on. The 403 with
    // the code NOT_A_MEMBER in another test stops it.
    expect(second.engine.isRunning()).toBe(true);
    expect([second.arrived, second.statuses.at(-1)?.state]).toEqual([0, 'error']);

    await second.sync();
    expect(sketchOf(second.service)).toBe('a G[b,c]');
  });

  it('never overwrites a copy that its page could not take', async () => {
    const { second } = await twoComputers();
    second.pageWorks = false;
    await second.sync();

    second.edit('x y');
    await second.sync();
    // The edit 'x y' stays local because the page has not confirmed the cloud's copy. Each of the
    // two syncs offers that copy again.
    expect([inCloud(), second.arrived]).toEqual(['a G', 2]);
    expect(second.engine.getAwaitedService()?.timelineOrder).toEqual(['a', 'G']);
  });
});

describe('another seat', () => {
  it('never gets what was queued for the last one, also after a stop', async () => {
    const computer = createComputer('a');
    await computer.sync();
    // The failed push leaves 'a b' waiting for the hall seat when the engine stops.
    test.cloud.faults.add(PUSH, { instead: BUSY, times: 1 });
    computer.edit('a b');
    await computer.sync();
    computer.engine.stop();

    const other = createComputer('z');
    other.scope.seatId = 'youth';
    await other.sync();

    computer.scope.seatId = 'youth';
    await computer.sync();
    // The queued 'a b' reached neither seat, and the computer took over what the new seat holds.
    expect([inCloud('hall'), inCloud('youth'), sketchOf(computer.service)]).toEqual(['a', 'z', 'z']);

    computer.scope.seatId = 'hall';
    computer.engine.syncScope();
    await computer.sync();
    // The first move cost a whole service. The move back cost nothing, since 'z' was an unedited
    // copy of what the cloud has for the other seat.
    expect([computer.lost, computer.replacedOtherSeat]).toEqual([['whole-service', 'nothing'], true]);

    other.scope.seatId = 'hall';
    other.engine.syncScope();
    await other.sync();
    other.edit('b');
    await other.sync();
    await computer.sync();
    // This copy replaces an older one of the same seat, so the mark of the earlier move must not
    // stick.
    expect([sketchOf(computer.service), computer.replacedOtherSeat]).toEqual(['b', false]);
  });

  it('is not touched by an answer for the last one', async () => {
    const computer = createComputer('a');
    test.cloud.faults.add(PUSH, { delayMs: 200, times: 1 });
    const slow = computer.sync();
    // The push has to be on its way before the seat changes, or there would be no late answer to
    // test.
    await vi.waitFor(() => expect(asked('POST')).toBe(1));

    computer.scope = { ...computer.scope, seatId: 'youth' };
    computer.engine.syncScope();
    await Promise.all([slow, computer.engine.syncNow()]);
    // Had the late answer been taken in, the status would name the timeline of the seat that was
    // left.
    expect(computer.engine.getStatusSnapshot().timelineId).toBe(seat('youth').current?.timelineId);
  });
});

it('rests after a refused sign-in until a new token comes', async () => {
  const computer = createComputer('a');
  test.cloud.state.accounts.withdrawIdTokens();
  await computer.sync();
  expect([isAuthRequired(), computer.engine.isRunning()]).toEqual([true, false]);
  // A dead sign-in shows sync as switched off, whereas a lapsed claim keeps it enabled and
  // pending.
  expect(computer.statuses.at(-1)?.enabled).toBe(false);

  const requests = asked('GET');
  await computer.sync();
  // Starting the engine again sends nothing while the latch is set, so a dead sign-in causes no
  // further traffic.
  expect(asked('GET')).toBe(requests);

  token = test.signIn();
  // The cache is emptied before the engine resumes, which could otherwise go out with the refused
  // token again.
  clearCachedToken();
  onAuthTokenChanged(token, () => computer.engine.syncScope());
  await computer.sync();
  expect(inCloud()).toBe('a');
});

it('rests on a church that no longer has this member', async () => {
  const computer = createComputer('a');
  test.cloud.state.documents.update('users/ruth', { teamId: 'hope-community' });
  await computer.sync();
  // One question was enough: the engine stops at the refusal and does not try again.
  expect([asked('GET'), computer.engine.isRunning()]).toEqual([1, false]);
});

it('asks again soon after the cloud failed, and at once when it is heard of or the network is back', async () => {
  vi.useFakeTimers({
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'],
    // A request on a connection that is used again waits for a timer of its own.
    shouldAdvanceTime: true,
  });
  onTestFinished(() => void vi.useRealTimers());
  const computer = createComputer('a');
  test.cloud.faults.add(MANIFEST, { instead: BUSY, times: 2 });
  await computer.sync();

  // Fifteen seconds bring the next try after the failed rounds, with no call from the test.
  vi.advanceTimersByTime(15_000);
  await vi.waitFor(() => expect(inCloud()).toBe('a'));

  test.cloud.faults.add(PUSH, { instead: BUSY, times: 1 });
  computer.edit('b');
  await computer.sync();
  expect(inCloud()).toBe('a');
  // The push has just failed and would wait for its next try. This sends it without moving the
  // clock.
  computer.engine.retryWaiting();
  await vi.waitFor(() => expect(inCloud()).toBe('b'));
  // Its answer may still be on the way, and a leap of the clock would time it out.
  await computer.sync();

  computer.isOnline = false;
  vi.advanceTimersByTime(60_000);
  // Counted while offline, so a higher number shows that the engine asked by itself within a
  // minute of the network's return.
  const requests = test.cloud.requests.length;
  computer.isOnline = true;
  vi.advanceTimersByTime(60_000);
  await vi.waitFor(() => expect(test.cloud.requests.length).toBeGreaterThan(requests));
  await computer.sync();

  computer.isOnline = false;
  computer.edit('a b');
  // The quiet time after the edit runs out while offline. The edit must go up once the network is
  // back, although no further save follows.
  await vi.advanceTimersByTimeAsync(10_000);
  computer.isOnline = true;
  await vi.advanceTimersByTimeAsync(10_000);
  await vi.waitFor(() => expect(inCloud()).toBe('a b'));
});

it('ends with one service everywhere, and every edit in it or an undo away, whatever fails meanwhile', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() });
  onTestFinished(() => void vi.useRealTimers());
  // Each step names one of two computers and an action. 'edit' and 'sync' are listed twice to come
  // up twice as often as the others.
  const steps = fc.array(
    fc.record({
      who: fc.nat(1),
      what: fc.constantFrom('edit', 'edit', 'sync', 'sync', 'relaunch', 'busy', 'lost', 'offline', 'page'),
    }),
    { minLength: 4, maxLength: 14 },
  );

  let run = 0;
  await fc.assert(
    fc.asyncProperty(steps, async (plan) => {
      run += 1;
      // Each run gets a seat of its own, since the cloud lives through all runs and an old service
      // would spoil the next plan. The seat has to exist before it can be claimed.
      const seatId = `seat${run}`;
      test.cloud.state.documents.commit({ [`teams/${TEAM}/seats/${seatId}`]: { name: 'Booth' } });
      await claimSeat(seatId);
      const computers = [createComputer('a'), createComputer('b')];
      // The engines have not been started yet, so they begin on this seat and never work on the
      // default one.
      for (const { scope } of computers) scope.seatId = seatId;
      const lastEdits = ['a', 'b'];

      for (const [index, { who, what }] of plan.entries()) {
        const computer = computers[who];
        if (!computer) continue;
        vi.setSystemTime(Date.now() + 60_000);
        if (what === 'edit') {
          // The step number makes each edit unique, so it can be found again later. The last one
          // per computer is enough, as earlier ones were replaced by the user.
          lastEdits[who] = `edit${index}`;
          computer.edit(`edit${index}`);
        }
        if (what === 'sync') await computer.sync();
        if (what === 'relaunch') await computer.relaunch();
        // The fault waits in the cloud for the next push from either computer, so it may hit the
        // one that this step did not name.
        if (what === 'busy') test.cloud.faults.add(PUSH, { instead: BUSY, times: 1 });
        if (what === 'lost') test.cloud.faults.add(PUSH, { instead: 'hang-up', tookEffect: true, times: 1 });
        if (what === 'offline') computer.isOnline = !computer.isOnline;
        if (what === 'page') computer.pageWorks = !computer.pageWorks;
      }

      // Faults that no push has used up would otherwise disturb the final rounds.
      test.cloud.faults.clear();
      for (const computer of computers) Object.assign(computer, { isOnline: true, pageWorks: true });
      // Three turns for each computer, ten minutes apart, leave time to retry what failed and to
      // take over what the other one sent.
      for (const computer of [...computers, ...computers, ...computers]) {
        vi.setSystemTime(Date.now() + 10 * 60_000);
        await computer.sync();
      }

      const final = computers.map(({ service }) => sketchOf(service));
      expect(final).toEqual([inCloud(seatId), inCloud(seatId)]);
      for (const [who, { replaced }] of computers.entries()) {
        // A computer's last edit is either the service that won or was noted when a copy replaced
        // it. Without an edit, its starting service counts.
        expect([...replaced, final[who]]).toContain(lastEdits[who]);
      }
      // Cleanup is registered for the end of the whole test, so without this the engines of
      // earlier runs would work on beside the later ones.
      for (const { engine } of computers) engine.stop();
    }),
    { numRuns: 15 },
  );
});
