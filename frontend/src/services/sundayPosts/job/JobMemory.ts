/*
 * Remembers in stored JSON how often each record was tried and which notices each church has.
 * Attempts are also held in a map, and both copies are consulted, so a mark still holds in this
 * page where the stored one is missing. Notices have no second copy here and are read anew at each
 * call. Each write puts back the entries of other records or churches along with its own.
 */
import { isRecord } from '@shared/utils/isRecord';
import { z } from 'zod';
import { type NoPostsNotice, noPostsNoticeSchema } from '@/utils/sundayPosts/wording/noPostsNotice';
import { readStored, writeStored } from '../storedJson';

const RECORDS_KEY = 'sundayPosts.madeFromRecords';
const NOTICES_KEY = 'sundayPosts.noPostsReasons';
/**
 * Kept in place of a count. Being below zero, it cannot be mistaken for a number of attempts.
 */
const SETTLED = -1;

const storedNoticeSchema = noPostsNoticeSchema.extend({ teamId: z.string() });
type StoredNotice = z.infer<typeof storedNoticeSchema>;

/** What the job has done already. It outlives the page, and goes on in memory where nothing can be stored. */
export class JobMemory {
  readonly #attempts = new Map<string, number>();

  readNotices(teamId: string): NoPostsNotice[] {
    return readStoredNotices()
      .filter((notice) => notice.teamId === teamId)
      .map(({ teamId: _teamId, ...notice }) => notice);
  }

  writeNotices(teamId: string, notices: readonly NoPostsNotice[]): void {
    const others = readStoredNotices().filter((notice) => notice.teamId !== teamId);
    const stored = [...others, ...notices.map((notice): StoredNotice => ({ ...notice, teamId }))];
    writeStored(
      NOTICES_KEY,
      stored,
      'notices-write-failed',
      'The reasons for missing posts could not be saved',
    );
  }

  isDone(recordId: string): boolean {
    return this.#attempts.get(recordId) === SETTLED || readStoredAttempts()[recordId] === SETTLED;
  }

  markDone(recordId: string): void {
    this.#keep(recordId, SETTLED);
  }

  /** Answers how many there were, this one among them. */
  noteFailedAttempt(recordId: string): number {
    const stored = readStoredAttempts()[recordId];
    // The higher count wins: 2 stored by an earlier page and none in the map answers 3. Ask
    // `isDone` first, because the new count takes the place of a settled mark.
    const before = Math.max(typeof stored === 'number' ? stored : 0, this.#attempts.get(recordId) ?? 0);
    this.#keep(recordId, before + 1);
    return before + 1;
  }

  #keep(recordId: string, attempts: number): void {
    this.#attempts.set(recordId, attempts);
    const stored = { ...readStoredAttempts(), [recordId]: attempts };
    writeStored(RECORDS_KEY, stored, 'memory-write-failed', 'The memory of made posts could not be saved');
  }
}

function readStoredAttempts(): Record<string, unknown> {
  const stored = readStored(RECORDS_KEY, 'memory-read-failed', 'The memory of made posts could not be read');
  return isRecord(stored) ? stored : {};
}

function readStoredNotices(): StoredNotice[] {
  const stored = readStored(
    NOTICES_KEY,
    'notices-read-failed',
    'The reasons for missing posts could not be read',
  );
  const entries: unknown[] = Array.isArray(stored) ? stored : [];
  // An entry that does not fit the schema is dropped by itself, and the next `writeNotices` stores
  // the list without it.
  return entries.flatMap((entry) => storedNoticeSchema.safeParse(entry).data ?? []);
}
