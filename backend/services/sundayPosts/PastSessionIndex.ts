/*
 * Lists the past sessions in a folder, summarizing only the files that are new or have changed
 * since the last listing. Each pass compares the files on disk with those remembered from the pass
 * before, hands the rest to `summarize` in one batch, and then remembers the result. Files that
 * fail are counted and logged, and do not stop the others.
 */
import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { listCandidateFiles } from '@backend/services/sessionTranscripts/readTranscriptWindow';
import { parseSessionFilename } from '@backend/services/sessionTranscripts/transcriptFormat';
import { createLogger } from '@backend/utils/logger';
import type { PastSession } from '@shared/bridge/sundayPosts';
import { countsOf } from '@shared/utils/collections/counting';
import { errorCode } from '@shared/utils/errorName';
import { createSingleFlight } from '@shared/utils/singleFlight';
import type { SummaryOutcome } from './sessionSummaries';

const WARNING_WINDOW_MS = 60_000;

interface IndexedFile {
  modifiedMs: number;
  size: number;
  session: PastSession;
}

interface Listing {
  sessions: PastSession[];
  unreadableFiles: number;
}

const log = createLogger('PastServiceSources');

/** The earlier listening sessions of this computer. A finished one is read once in the life of the program. */
export class PastSessionIndex {
  /**
   * Keyed by file name, and holds only files that were summarized successfully.
   */
  private files = new Map<string, IndexedFile>();
  private readonly runOnce = createSingleFlight<Listing>();

  constructor(
    private readonly dir: string,
    private readonly summarize: (names: string[]) => Promise<SummaryOutcome[]>,
  ) {}

  list(): Promise<Listing> {
    // Calls that overlap share one refresh, so two passes do not race to replace `files`.
    return this.runOnce('list', () => this.refresh());
  }

  private async refresh(): Promise<Listing> {
    const names = (await listCandidateFiles(this.dir)).filter((name) => parseSessionFilename(name));
    const current = new Map<string, IndexedFile>();
    const changed: { name: string; modifiedMs: number; size: number }[] = [];
    const failures: string[] = [];

    for (const name of names) {
      try {
        const { mtimeMs: modifiedMs, size } = await stat(join(this.dir, name));
        const known = this.files.get(name);
        // Both time and size must match; a file that has grown is summarized again from its name.
        if (known?.modifiedMs === modifiedMs && known.size === size) current.set(name, known);
        else changed.push({ name, modifiedMs, size });
      } catch (error) {
        failures.push(errorCode(error));
      }
    }

    // Outcomes are matched to names by position, so `summarize` must keep the order it was given.
    // A missing outcome counts as 'unknown'.
    const outcomes = changed.length > 0 ? await this.summarize(changed.map(({ name }) => name)) : [];
    for (const [index, { name, modifiedMs, size }] of changed.entries()) {
      const outcome = outcomes[index];
      if (outcome && 'sessionId' in outcome) current.set(name, { modifiedMs, size, session: outcome });
      else failures.push(outcome?.failure ?? 'unknown');
    }
    // Replacing the whole map forgets deleted files, and leaves failed ones to be tried again at
    // the next listing.
    this.files = current;

    if (failures.length > 0) {
      log.throttle('past-sessions-unreadable', WARNING_WINDOW_MS, 'warn', 'Past session files unreadable', {
        count: failures.length,
        codes: Object.fromEntries(countsOf(failures)),
      });
    }
    const sessions = [...current.values()].map(({ session }) => session);
    // Oldest first; the id settles equal start times, so the order stays stable.
    sessions.sort((a, b) => a.startedAtMs - b.startedAtMs || (a.sessionId < b.sessionId ? -1 : 1));
    return { sessions, unreadableFiles: failures.length };
  }
}
