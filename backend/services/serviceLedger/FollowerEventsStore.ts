/*
 * Appends the song follower's decisions to the follower_events table, stamped with the clock at
 * the time of writing, and reads them back through the schema. Rows are added and pruned here but
 * not changed, and pruneOldFollowerEvents removes those older than two weeks.
 */
import type { Connection } from '@backend/db/sqliteSafety/connection';
import { createLogger } from '@backend/utils/logger';
import {
  type FollowerEvent,
  type FollowerEventRow,
  followerEventSchema,
} from '@shared/serviceLedger/followerEvent';

const FOLLOWER_EVENT_RETENTION_MS = 14 * 24 * 60 * 60_000;

const log = createLogger('ServiceLedger');

/** The song follower's decisions of the last two weeks. */
export class FollowerEventsStore {
  constructor(private readonly db: Connection) {}

  appendFollowerEvent({ type, payload }: FollowerEvent): void {
    this.db
      .prepare('INSERT INTO follower_events (wall_ms, type, payload) VALUES (?, ?, ?)')
      .run(Date.now(), type, JSON.stringify(payload));
  }

  /** Oldest first. */
  getFollowerEvents(sinceWallMs = Number.NEGATIVE_INFINITY): FollowerEventRow[] {
    // The bound is inclusive, and its default of minus infinity lets every time through. The id
    // settles the order of events written in the same millisecond.
    return this.db
      .prepare<[number], { id: number; wall_ms: number; type: string; payload: string }>(
        'SELECT id, wall_ms, type, payload FROM follower_events WHERE wall_ms >= ? ORDER BY wall_ms, id',
      )
      .all(sinceWallMs)
      .flatMap(({ id, wall_ms: wallMs, type, payload }) => {
        try {
          return { ...followerEventSchema.parse({ type, payload: JSON.parse(payload) }), id, wallMs };
        } catch {
          log.warn('Skipping corrupt follower_events row', { id });
          return [];
        }
      });
  }

  pruneOldFollowerEvents(): void {
    this.db
      .prepare('DELETE FROM follower_events WHERE wall_ms < ?')
      .run(Date.now() - FOLLOWER_EVENT_RETENTION_MS);
  }
}
