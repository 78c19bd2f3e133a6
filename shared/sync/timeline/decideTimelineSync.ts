import type { SeatManifest, TimelineEntry } from '@cloud/sync/timeline';

/** What this computer knows of its own copy of the service. */
export interface TimelineLocalView {
  /** Null when the service is empty. */
  localContentHash: string | null;
  /** The hash that an earlier version would give the same service. */
  localContentHashWithoutLinks?: string | null;
  hasPendingOutboxPush: boolean;
  lastSeenSeatRevision: number;
  lastPushedContentHash: string | null;
  currentEntry: Pick<TimelineEntry, 'timelineId' | 'revision'> | null;
}

type ManifestFacts = Pick<SeatManifest, 'current' | 'seatRevision'>;

/** The reason is for the log. */
type TimelineSyncDecision =
  | { action: 'noop' | 'push-local-as-first' | 'drain-outbox' | 'push-local-with-links'; reason: string }
  | { action: 'pull-current' | 'discard-outbox-then-pull'; reason: string; timelineId: string };

/**
 * Whose copy of the service counts. Copies are never merged: the cloud's wins, unless nobody has written to the seat
 * since this computer last looked and its own edit is still queued.
 */
export function decideTimelineSync(local: TimelineLocalView, manifest: ManifestFacts): TimelineSyncDecision {
  const { localContentHash, hasPendingOutboxPush: isPending } = local;
  const { current, seatRevision } = manifest;
  const { timelineId } = current;

  if (!timelineId) {
    return localContentHash
      ? { action: 'push-local-as-first', reason: 'cloud-empty-local-exists' }
      : { action: 'noop', reason: 'cloud-empty-and-nothing-local' };
  }

  if (localContentHash && localContentHash === current.contentHash) {
    return isPending
      ? { action: 'drain-outbox', reason: 'hash-match-with-pending-push' }
      : { action: 'noop', reason: 'hash-match' };
  }

  if (onlyLinksDiffer(local, current)) {
    return { action: 'push-local-with-links', reason: 'only-deck-links-differ' };
  }

  // A revision below the one last seen cannot come from the server, and gets the careful answer too.
  if (seatRevision === local.lastSeenSeatRevision) {
    return isPending
      ? { action: 'drain-outbox', reason: 'seat-revision-unchanged-local-is-newer' }
      : { action: 'pull-current', reason: 'seat-revision-unchanged-but-hash-differs', timelineId };
  }
  return isPending
    ? { action: 'discard-outbox-then-pull', reason: 'seat-revision-advanced-pending-is-stale', timelineId }
    : { action: 'pull-current', reason: 'seat-revision-advanced', timelineId };
}

/**
 * True on the first launch after an upgrade from a version whose bodies had no ties to library decks. Both sides must
 * match what was last exchanged; otherwise two computers of different versions would take the service from each other.
 */
function onlyLinksDiffer(local: TimelineLocalView, current: ManifestFacts['current']): boolean {
  const { localContentHashWithoutLinks: withoutLinks, lastPushedContentHash, currentEntry } = local;

  return (
    !local.hasPendingOutboxPush &&
    Boolean(local.localContentHash && withoutLinks) &&
    withoutLinks === lastPushedContentHash &&
    current.contentHash === lastPushedContentHash &&
    currentEntry?.timelineId === current.timelineId &&
    currentEntry?.revision === current.revision
  );
}
