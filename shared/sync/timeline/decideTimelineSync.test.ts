/*
 * Checks which action is chosen for a pair of local and cloud states. Cases start from one shared
 * local view and override only the facts that matter to them, so a change to that view shifts the
 * meaning of many cases at once.
 */
import { describe, expect, it } from 'vitest';
import { decideTimelineSync, type TimelineLocalView } from './decideTimelineSync';

const cloud = { current: { timelineId: 't', revision: 4, contentHash: 'cloud' }, seatRevision: 9 };
const emptySeat = { current: { timelineId: null }, seatRevision: 9 };

/**
 * By default the hashes differ, nothing is queued and the seat is where this computer last saw it,
 * which gives `pull-current`.
 */
const local: TimelineLocalView = {
  localContentHash: 'local',
  hasPendingOutboxPush: false,
  lastSeenSeatRevision: 9,
  lastPushedContentHash: 'cloud',
  currentEntry: { timelineId: 't', revision: 4 },
};

it.each<[string, Partial<TimelineLocalView>, typeof cloud | typeof emptySeat, string]>([
  [
    'an empty seat and nothing here',
    { localContentHash: null, hasPendingOutboxPush: true },
    emptySeat,
    'noop',
  ],
  ['an empty seat', { hasPendingOutboxPush: true }, emptySeat, 'push-local-as-first'],
  ['the same on both sides', { localContentHash: 'cloud', lastSeenSeatRevision: 1 }, cloud, 'noop'],
  ['the same, and queued', { localContentHash: 'cloud', hasPendingOutboxPush: true }, cloud, 'drain-outbox'],
  ['a queued edit on an untouched seat', { hasPendingOutboxPush: true }, cloud, 'drain-outbox'],
  ['a difference that is not queued', {}, cloud, 'pull-current'],
  [
    'a queued edit after somebody else wrote',
    { hasPendingOutboxPush: true, lastSeenSeatRevision: 8 },
    cloud,
    'discard-outbox-then-pull',
  ],
  ['somebody else wrote', { lastSeenSeatRevision: 8 }, cloud, 'pull-current'],
  ['a seat revision that went back', { lastSeenSeatRevision: 10 }, cloud, 'pull-current'],
])('%s', (_case, changes, manifest, action) => {
  expect(decideTimelineSync({ ...local, ...changes }, manifest).action).toBe(action);
});

describe('a service that only gained its ties to library decks', () => {
  // The hash without links, the last pushed hash and the cloud's hash are now all 'cloud', while
  // the full local hash still differs.
  const upgraded = { ...local, localContentHashWithoutLinks: 'cloud' };

  it('is kept and sent, also when the seat moved', () => {
    expect(decideTimelineSync({ ...upgraded, lastSeenSeatRevision: 3 }, cloud).action).toBe(
      'push-local-with-links',
    );
  });

  // Each row breaks one condition of the exception. The queued one then gives `drain-outbox`,
  // since the seat is still at 9, and the others give `pull-current`.
  it.each<[string, Partial<TimelineLocalView>]>([
    ['was edited too', { localContentHashWithoutLinks: 'other' }],
    ['is queued', { hasPendingOutboxPush: true }],
    ['was last exchanged in another form', { lastPushedContentHash: 'other' }],
    ['was written again in the cloud', { currentEntry: { timelineId: 't', revision: 3 } }],
    ['belongs to another entry', { currentEntry: null }],
  ])('is treated like any other when it %s', (_case, changes) => {
    expect(decideTimelineSync({ ...upgraded, ...changes }, cloud).action).not.toBe('push-local-with-links');
  });
});
