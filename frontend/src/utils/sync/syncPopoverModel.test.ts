/*
 * Checks the label, rows and overflow of the sync popover, and the wording of its times. Each
 * model case starts from a state where all is synced and online, and changes only the facts it is
 * about. The time cases pass a fixed present, so they don't depend on the day they run.
 */
import type { LibraryItemSyncStatus, LibrarySyncStatusEntry } from '@shared/sync/library';
import { describe, expect, it } from 'vitest';
import { buildSyncPopoverModel, type SyncFacts } from './syncPopoverModel';
import { formatDayAndTime, formatLastSynced } from './syncTimes';

const synced = { enabled: true, state: 'synced', lastError: null, timelineId: null } as const;

const itemsOf = (...statuses: LibraryItemSyncStatus[]): LibrarySyncStatusEntry[] =>
  statuses.map((status, index) => ({
    kind: 'song',
    localId: `s${index}`,
    status,
    isInCloud: true,
    lastError: null,
  }));

/**
 * Facts replace the defaults whole, not field by field, so a case that changes `health` has to
 * give all three of its fields. Without a row limit the model's own default applies.
 */
function modelOf(facts: Partial<SyncFacts>, rowLimit?: number) {
  const health = { lastSyncedAt: null, stuck: null, cloudLibraryPaused: false };
  const all = {
    ...{ items: [], isCompared: true, timeline: synced, health, isSignedOut: false, isOnline: true },
    ...facts,
  };
  return buildSyncPopoverModel(all, rowLimit);
}

describe('the summary', () => {
  const stuck = { count: 1, oldestAt: '2026-09-06T09:00:00Z' };
  const service = (state: 'pending' | 'error', lastError: string | null = null) => ({
    timeline: { ...synced, state, lastError },
  });

  // Several cases hold two states at once to fix which one wins: a sign-out hides a failed item,
  // and failures hide a conflict. Offline, a failed item no longer leads, so the conflict is told
  // instead, and with one incoming item it counts as "2 items waiting". A lasting code such as
  // STORAGE_FULL stops the service even while it is pending, whereas SYNC_UNAVAILABLE only leaves
  // it waiting.
  it.each<[string, Partial<SyncFacts>]>([
    ['Up to date', { items: itemsOf('synced', 'removed') }],
    ['Signed out', { isSignedOut: true, items: itemsOf('error') }],
    ["Couldn't sync 2 items. Retry or remove them.", { items: itemsOf('error', 'error', 'conflict') }],
    [
      'Cloud Library paused',
      { items: itemsOf('pending'), health: { lastSyncedAt: null, stuck: null, cloudLibraryPaused: true } },
    ],
    ["This service can't sync. It's too large for the cloud", service('error', 'TIMELINE_TOO_LARGE')],
    ["This service can't sync. Your cloud storage is full", service('pending', 'STORAGE_FULL')],
    [
      "This service can't sync. This account no longer has access to your church",
      service('pending', 'ACCOUNT_REFUSED'),
    ],
    ['1 item needs attention', { items: itemsOf('storage_full', 'pending') }],
    ['1 item to review', { isOnline: false, items: itemsOf('error', 'conflict') }],
    ["This service isn't in the cloud yet", service('pending', 'SYNC_UNAVAILABLE')],
    ['This service and 1 item are waiting to sync', { ...service('pending'), items: itemsOf('pending') }],
    [
      '2 items waiting to sync',
      {
        isOnline: false,
        items: itemsOf('error', 'incoming'),
        health: { lastSyncedAt: null, stuck, cloudLibraryPaused: false },
      },
    ],
    ['Waiting for the cloud', { isCompared: false }],
    ['Waiting for the cloud', service('error', 'SYNC_UNAVAILABLE')],
  ])('says "%s"', (label, facts) => {
    expect(modelOf(facts).summary.label).toBe(label);
  });
});

it('lists what is most pressing, up to a limit', () => {
  const { rows, overflowCount } = modelOf({ items: itemsOf('pending', 'synced', 'conflict', 'error') }, 2);

  // The order follows the standing, not the input. The synced item is never listed, so three rows
  // compete for two places and one overflows.
  expect(rows.map(({ status }) => status)).toEqual(['error', 'conflict']);
  expect(overflowCount).toBe(1);
});

it('tells a moment by its day', () => {
  const now = new Date(2026, 8, 14, 9, 5);
  // Built from local parts and read back in local time, so 8:07 holds in whichever time zone the
  // test runs. Months count from 0, so 8 is September.
  const at = (...parts: [number, number, number]) => new Date(...parts, 8, 7).toISOString();

  expect(formatLastSynced(null, now)).toBeNull();
  expect(formatLastSynced(at(2026, 8, 14), now)).toMatch(/^Last synced today at 8:07/);
  expect(formatLastSynced(at(2025, 8, 13), now)).toMatch(/^Last synced Sep 13, 2025 at/);
  expect(formatDayAndTime(at(2026, 8, 13), now)).toMatch(/^yesterday at/);
  // Five days back is still within the week, so the weekday stands in for the date.
  expect(formatDayAndTime(at(2026, 8, 9), now)).toMatch(/^Wednesday at/);
});
