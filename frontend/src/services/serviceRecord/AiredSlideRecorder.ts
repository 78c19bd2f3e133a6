import type { LiveSlide } from '@shared/frames/liveSlide';
import {
  type AiredEntry,
  isBoundedId,
  isValidTimelineSnapshot,
  MAX_CHECK_RUN_KEYS,
  type ServiceRecord,
  type TimelineSnapshot,
} from '@shared/serviceRecord/serviceRecord';
import { overlapRunKeys } from '@shared/sundayPosts/wordOverlap';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { createRendererLogger } from '@/utils/logger';
import { buildTimelineSnapshot } from '@/utils/timeline/timelineSnapshot';
import { buildAiredEntry } from './airedEntry';
import { type CheckMaterial, collectCheckMaterial } from './checkMaterial';
import type { FinishedService } from './createServiceTracker';
import { noteRecordFailure, noteRecordResult } from './recordReports';

const WARNING_WINDOW_MS = 60_000;

const logger = createRendererLogger('ServiceRecord');

interface RecorderSurroundings {
  timeline(): TimelineV3;
  /** The church that is signed in. */
  teamId(): string | null;
  /** Settles when the page has nothing to draw, so that no slide waits for its record. */
  whenIdle(): Promise<void>;
}

/**
 * Tells the main process what airs, in the order in which it aired. The work that takes any time is done when the
 * page is idle. A failure costs the record an airing, and the operator nothing.
 */
export class AiredSlideRecorder {
  private queue: Promise<unknown> = Promise.resolve();
  /** What the record's running order holds. Unknown after a failure, so that the next airing sends it again. */
  private knownItemIds: ReadonlySet<string> | null = null;
  private readonly capturedGroupIds = new Set<string>();
  /** A service whose record could not be ended. */
  private unfinished: FinishedService | null = null;

  constructor(private readonly surroundings: RecorderSurroundings) {}

  /** Of a slide that came by itself, only the words are kept, which no post may repeat. */
  record(slide: LiveSlide, isByItself = false): void {
    try {
      const entry = buildAiredEntry(slide, Date.now());
      if (!entry) return;

      const material = collectCheckMaterial(slide, this.surroundings.timeline(), this.capturedGroupIds);
      if (isByItself && material.texts.length === 0 && !material.unchecked) return;
      if (material.wholeSongGroupId) this.capturedGroupIds.add(material.wholeSongGroupId);
      if (material.unchecked) {
        const message = 'An aired song or verse slide had no words to capture for the post check';
        logger.throttle('check-words-missing', WARNING_WINDOW_MS, 'warn', message, { kind: entry.kind });
      }

      const teamId = this.surroundings.teamId();
      const idle = this.surroundings.whenIdle();
      this.enqueue(async () => {
        await idle;
        await this.append(entry, material, isBoundedId(teamId) ? teamId : null, isByItself);
      });
    } catch {
      noteRecordFailure('append', 'bridge-error');
    }
  }

  /** Ends the record of a service once all of it has been sent. */
  finalize(service: FinishedService): Promise<ServiceRecord | null> {
    // The next service has a record of its own, which needs the words of the same songs again.
    this.capturedGroupIds.clear();

    return this.enqueue(() => {
      // While an earlier service is unfinished nothing is recorded, so this one has left nothing to end.
      this.unfinished ??= service;
      return this.finalizeUnfinished();
    });
  }

  /** Makes the open record durable, with the running order as it is now. */
  flush(): Promise<void> {
    return this.enqueue(async () => {
      await this.finalizeUnfinished();
      if (this.unfinished) return;

      const snapshot = this.takeSnapshot(Date.now());
      noteRecordResult('flush', await window.serviceRecordAPI.flush({ snapshot }));
    });
  }

  private enqueue<Value>(step: () => Promise<Value>): Promise<Value> {
    const result = this.queue.then(step);
    this.queue = result.catch(() => {});
    return result;
  }

  private async append(
    entry: AiredEntry,
    material: CheckMaterial,
    teamId: string | null,
    isByItself: boolean,
  ): Promise<void> {
    const { wholeSongGroupId, unchecked } = material;
    try {
      // An ended service must not go on under the next one's slides.
      await this.finalizeUnfinished();
      if (this.unfinished) throw new Error('The last service is still open');

      const isKnown = this.knownItemIds && (!entry.groupId || this.knownItemIds.has(entry.groupId));
      const snapshot = isKnown ? undefined : this.takeSnapshot(entry.at);
      const { keys, isComplete } = checkRunKeysOf(material.texts);
      if (!isComplete) this.forgetWords(wholeSongGroupId);

      const reply = await window.serviceRecordAPI.append({
        entry,
        snapshot,
        teamId,
        ...(keys.length > 0 && { checkRunKeys: keys }),
        ...((unchecked || !isComplete) && { uncheckedAiring: true }),
        ...(isByItself && { isByItself }),
      });
      noteRecordResult('append', reply);
      if (!reply.ok || reply.recordId === null) this.forgetWhatWasSent(wholeSongGroupId);
      else if (snapshot) this.knownItemIds = new Set(snapshot.items.map(({ id }) => id));
    } catch {
      this.forgetWhatWasSent(wholeSongGroupId);
      noteRecordFailure('append', 'bridge-error');
    }
  }

  private async finalizeUnfinished(): Promise<ServiceRecord | null> {
    if (!this.unfinished) return null;

    this.knownItemIds = null;
    try {
      const reply = await window.serviceRecordAPI.finalize(this.unfinished);
      noteRecordResult('finalize', reply);
      if (!reply.ok) return null;

      this.unfinished = null;
      return reply.record;
    } catch {
      noteRecordFailure('finalize', 'bridge-error');
      return null;
    }
  }

  private takeSnapshot(takenAt: number): TimelineSnapshot | undefined {
    const snapshot = buildTimelineSnapshot(this.surroundings.timeline(), takenAt);
    return isValidTimelineSnapshot(snapshot) ? snapshot : undefined;
  }

  private forgetWhatWasSent(groupId: string | null): void {
    this.knownItemIds = null;
    this.forgetWords(groupId);
  }

  /** Has the next airing from the group bring all of its words again. */
  private forgetWords(groupId: string | null): void {
    if (groupId) this.capturedGroupIds.delete(groupId);
  }
}

function checkRunKeysOf(texts: readonly string[]): { keys: string[]; isComplete: boolean } {
  const keys = [...new Set(texts.flatMap((text) => overlapRunKeys(text)))];
  return { keys: keys.slice(0, MAX_CHECK_RUN_KEYS), isComplete: keys.length <= MAX_CHECK_RUN_KEYS };
}
