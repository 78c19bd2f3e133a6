/*
 * Exercises the sync controls through the shared `syncEngines` registry, which is filled before
 * each test and emptied after it. One fake engine stands behind all three names, so its call
 * counts add up over library, timeline and media. The ledger is a real database in a temporary
 * folder, so states and list order come from actual queries. Tests of time limits and cooldowns
 * fake only the clock functions they need.
 */
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import { setAppPaths } from '@backend/utils/appPaths';
import type { LastChanges } from '@shared/bridge/sync';
import { Emitter } from '@shell/common/Emitter';
import type { PowerEvents } from '@shell/system';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { LibrarySyncStateDb } from '../ledger/LibrarySyncStateDb';
import type { LibrarySyncStateRow } from '../ledger/librarySyncRow';
import { aSyncRow } from '../ledger/testing/aSyncRow';
import { keepBothConflict, listConflictedCopies, listSyncedItemIds, retryItem } from './itemControls';
import { restartSync, sendBeforeSleep, sendLastChanges, syncNow } from './syncControls';
import { collectSyncDiagnostics, getOutboxHealthSnapshot } from './syncDiagnostics';
import { syncEngines } from './syncEngines';

/**
 * Has the methods of all three engines at once. By default it runs and answers every send with
 * 'sent'; a test overrides just what it is about.
 */
function fakeEngine() {
  return {
    isRunning: vi.fn(() => true),
    stop: vi.fn(),
    syncScope: vi.fn(),
    syncNow: vi.fn(async () => {}),
    sendNow: vi.fn(async (): Promise<LastChanges> => 'sent'),
    sendService: vi.fn(async (): Promise<LastChanges> => 'sent'),
    requestPullNow: vi.fn(async () => {}),
    notifyLocalChange: vi.fn(),
    notifyLocalDelete: vi.fn(),
    notifyMediaImported: vi.fn(),
    notifyMediaChosen: vi.fn(),
    notifyMediaLost: vi.fn(),
    notifyMediaMoved: vi.fn(),
    notifyMediaThumbReady: vi.fn(),
    notifyMediaProxyReady: vi.fn(),
    notifyMediaDeleted: vi.fn(),
    notifyMediaDisplayChanged: vi.fn(),
    notifyMediaManifest: vi.fn(),
    notifyPinsMayHaveChanged: vi.fn(),
    notifyPresentationEnded: vi.fn(),
    notePullCycle: vi.fn(),
    cloudDerivedCopyState: vi.fn(),
    downloadMediaNow: vi.fn(),
    getCloudOnlyMedia: vi.fn(),
    getDownloadEverythingStatus: vi.fn(),
    setDownloadEverything: vi.fn(),
    getLibraryTotals: vi.fn(),
    getLocalSupply: vi.fn(),
    getReadinessReport: vi.fn(),
    refreshStatus: vi.fn(),
    requestMediaSeed: vi.fn(),
    noteSaved: vi.fn(),
    retryWaiting: vi.fn(),
    confirmTimeline: vi.fn(),
    getAwaitedService: vi.fn(),
    getStatusSnapshot: vi.fn(),
    getLabelsSnapshot: vi.fn(),
  };
}

const outboxOf = (size: number, oldest: number | null) => ({
  size: () => size,
  oldestCreatedAt: () => oldest,
});

let engine: ReturnType<typeof fakeEngine>;
let ledger: LibrarySyncStateDb;

beforeEach(() => {
  // Library and media get the same ledger, so a row added once is visible to both, and only its
  // kind tells whose it is.
  ledger = new LibrarySyncStateDb(join(tempFolder(), 'sync.db'));
  engine = fakeEngine();
  syncEngines.library = { engine, state: ledger, outbox: outboxOf(0, null) };
  syncEngines.timeline = { engine, state: { listLive: () => [] }, outbox: outboxOf(1, 1000) };
  syncEngines.media = { engine, state: ledger, outbox: outboxOf(3, 500), noteDefaultDesigns: vi.fn() };

  onTestFinished(() => {
    ledger.close();
    // The registry outlives a test, so entries left here would hand the next one an engine with a
    // closed ledger.
    for (const name of ['library', 'timeline', 'media'] as const) delete syncEngines[name];
  });
});

function addRow(kind: string, localId: string, fields: Partial<LibrarySyncStateRow>): void {
  ledger.upsert(aSyncRow(localId, { kind, ...fields }));
}

it('waits only so long for the last changes to go up', async () => {
  const folder = tempFolder();
  setAppPaths({ appRoot: folder, userData: folder, isPackaged: false });
  expect(await sendLastChanges()).toBe('sent');
  // The timeline is asked first and takes 'unclaimed', the library takes 'left-behind'. The first
  // answer other than 'sent', in that order, wins.
  engine.sendNow.mockResolvedValueOnce('unclaimed').mockResolvedValueOnce('left-behind');
  expect(await sendLastChanges()).toBe('unclaimed');

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // Never settles, so only the time limit can end the wait.
  engine.sendService.mockReturnValue(new Promise(() => {}));
  // Not awaited yet: the faked clock stands still until it is advanced, and awaiting here would
  // hang.
  const sent = sendLastChanges();
  await vi.advanceTimersByTimeAsync(2500);
  expect(await sent).toBe('left-behind');
});

it('sends the last changes when a laptop is shut right after them', () => {
  const power = new Emitter<PowerEvents>();
  sendBeforeSleep(power);
  expect(engine.sendNow).not.toHaveBeenCalled();
  power.emit('suspend');
  // Timeline and library both send through `sendNow`, media through `sendService`. All three are
  // called before the first await, so the counts can be checked at once.
  expect(engine.sendNow).toHaveBeenCalledTimes(2);
  expect(engine.sendService).toHaveBeenCalledOnce();
});

it('starts and restarts the engines that there are, though not twice at once', () => {
  // The cooldown counts from 0 at first, so the clock has to start at least 2000 ms later for the
  // first request to be accepted.
  vi.useFakeTimers({ toFake: ['Date'], now: 10_000 });
  onTestFinished(() => void vi.useRealTimers());

  expect(syncNow({ includeTimeline: false })).toBe(true);
  expect(engine.syncNow).toHaveBeenCalledTimes(2);
  expect(syncNow()).toBe(false);

  // Restart keeps its own cooldown, so the sync accepted at this same instant does not block it.
  expect(restartSync()).toBe(true);
  expect(restartSync()).toBe(false);
  expect(engine.syncScope).toHaveBeenCalledTimes(3);

  // 2100 ms after the accepted request the cooldown of 2000 is over, so the false below comes from
  // the stopped engines.
  vi.setSystemTime(12_100);
  engine.isRunning.mockReturnValue(false);
  expect(syncNow()).toBe(false);
});

it('offers a refused item again, and a video without sending its file once more', () => {
  addRow('song', 'refused', { state: 'error', lastError: 'BODY_INVALID' });
  addRow('song', 'fine', { state: 'synced' });
  addRow('media', 'video', { state: 'awaiting_thumb', lastError: 'THUMB_REJECTED', nextRetryAt: 5 });

  // A synced row has nothing to retry, and an id without a row is refused as well.
  expect(['refused', 'fine', 'unknown'].map((id) => retryItem('song', id))).toEqual([true, false, false]);
  expect(engine.notifyLocalChange).toHaveBeenCalledExactlyOnceWith('song', 'refused');
  expect(ledger.getByLocalId('song', 'refused')).toMatchObject({ state: 'dirty', lastError: null });

  expect(retryItem('media', 'video')).toBe(true);
  expect(engine.notifyMediaThumbReady).toHaveBeenCalledWith('video');
  // The state stays, since 'dirty' would stand for the whole file; only the error and the retry
  // time are cleared.
  expect(ledger.getByLocalId('media', 'video')).toMatchObject({ state: 'awaiting_thumb', nextRetryAt: null });

  // Its state could be retried, so only the stopped engine explains the refusal.
  addRow('song', 'other', { state: 'error' });
  engine.isRunning.mockReturnValue(false);
  expect(retryItem('song', 'other')).toBe(false);
});

it('lists conflicted copies with what they were copied from, until both are kept', () => {
  addRow('song', 'original', { itemId: 'cloud-1' });
  addRow('song', 'copy', { itemId: 'cloud-2', conflictOf: 'cloud-1', updatedAt: 2 });
  // No row holds the cloud id 'gone', so the original is answered as null while the copy is still
  // listed. The update times 2 and 3 fix the order, oldest first.
  addRow('song', 'orphan', { conflictOf: 'gone', updatedAt: 3 });

  expect(listConflictedCopies('song')).toEqual([
    { localId: 'copy', originalLocalId: 'original', conflictOfItemId: 'cloud-1' },
    { localId: 'orphan', originalLocalId: null, conflictOfItemId: 'gone' },
  ]);
  expect(listSyncedItemIds('song').map(({ localId }) => localId)).toEqual(['original', 'copy']);

  // The first call clears `conflictOf`, so the second finds no conflict to settle.
  expect([keepBothConflict('song', 'copy'), keepBothConflict('song', 'copy')]).toEqual([true, false]);
  expect(listConflictedCopies('song')).toHaveLength(1);
});

it('sums up what waits and what failed, with or without engines', () => {
  addRow('song', 'a', { state: 'error', lastError: 'BODY_INVALID', updatedAt: 5 });
  addRow('media', 'b', { state: 'awaiting_thumb', lastError: 'THUMB_REJECTED', updatedAt: 9 });

  // 0 + 1 + 3 changes wait, and 500 is older than 1000. The library's null is left out, not
  // counted as 0.
  expect(getOutboxHealthSnapshot()).toEqual({ count: 4, oldestCreatedAtMs: 500 });
  // Errors come newest first, 9 before 5. Both engines read the same ledger, so without the split
  // by kind each row would be listed twice.
  expect(collectSyncDiagnostics()).toMatchObject({
    library: { running: true, byState: { error: 1 } },
    timeline: { outboxCount: 1, state: 'pending' },
    media: { byState: { awaiting_thumb: 1 }, awaitingThumb: 1 },
    recentErrors: [{ localId: 'b' }, { localId: 'a', code: 'BODY_INVALID', at: 5 }],
  });

  for (const name of ['library', 'timeline', 'media'] as const) delete syncEngines[name];
  // Without outboxes the oldest time must be null; `Math.min` of nothing would give Infinity.
  expect(getOutboxHealthSnapshot()).toEqual({ count: 0, oldestCreatedAtMs: null });
  // The ledger still holds both failed rows, but it is reached only through the registry.
  expect(collectSyncDiagnostics()).toMatchObject({ library: { running: false }, recentErrors: [] });
});
