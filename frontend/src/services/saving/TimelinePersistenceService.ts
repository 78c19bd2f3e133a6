import pLimit from 'p-limit';
import type { SaveStatus } from '@/stores/workspace/workspaceSlices';
import { createRendererLogger } from '@/utils/logger';

const IDLE_MS = 3000;
const SHORTEST_REARM_MS = 500;
const SAFETY_NET_MS = 30_000;
const MAX_RETRIES = 5;

const logger = createRendererLogger('TimelinePersistenceService');

interface Collaborators {
  /** Saves the timeline as it is at that moment. */
  save(): Promise<void>;
  /** Calls back on every change of the timeline, and answers its clean-up. */
  watch(onChange: () => void): () => void;
  onStatus(status: SaveStatus): void;
  /** The retries are used up; the next change tries again. */
  onGiveUp(error: unknown): void;
}

/** Decides when the timeline is saved: after a pause in editing, at a slow interval, and when the window is left. */
export class TimelinePersistenceService {
  private readonly inTurn = pLimit(1);
  private generation = 0;
  private savedGeneration = 0;
  private gaveUp = false;
  private lastMutationTime = 0;
  private failures = 0;
  private idleTimer?: ReturnType<typeof setTimeout>;
  private retryTimer?: ReturnType<typeof setTimeout>;

  constructor(private readonly collaborators: Collaborators) {}

  get hasUnsavedChanges(): boolean {
    return this.generation !== this.savedGeneration;
  }

  private get isDirty(): boolean {
    return this.hasUnsavedChanges && !this.gaveUp;
  }

  /** Answers the function that stops it again. */
  start(): () => void {
    const listening = new AbortController();
    const unwatch = this.collaborators.watch(() => this.markDirty());
    const safetyNet = setInterval(() => this.save(), SAFETY_NET_MS);

    window.addEventListener('blur', () => this.save(), listening);
    document.addEventListener('visibilitychange', () => document.hidden && this.save(), listening);

    return () => {
      unwatch();
      listening.abort();
      clearInterval(safetyNet);
      clearTimeout(this.idleTimer);
      clearTimeout(this.retryTimer);
    };
  }

  /** Saves as soon as any save under way has ended, and rejects when that fails. */
  flushNow(): Promise<void> {
    return this.inTurn(() => this.write());
  }

  private markDirty(): void {
    this.generation += 1;
    this.gaveUp = false;
    this.lastMutationTime = Date.now();
    this.saveWhenIdle();
  }

  private saveWhenIdle(): void {
    clearTimeout(this.idleTimer);
    if (!this.isDirty) return;

    const untilIdle = this.lastMutationTime + IDLE_MS - Date.now();
    this.idleTimer = setTimeout(() => this.save(), Math.max(untilIdle, SHORTEST_REARM_MS));
  }

  private async save(): Promise<void> {
    try {
      await this.inTurn(() => (this.isDirty ? this.write() : undefined));
    } catch (error) {
      this.handleFailure(error);
    }
    this.saveWhenIdle();
  }

  private async write(): Promise<void> {
    // Changes that arrive while the save is on its way are not in it.
    const { generation } = this;
    this.collaborators.onStatus('saving');

    try {
      await this.collaborators.save();
    } catch (error) {
      this.collaborators.onStatus('error');
      throw error;
    }

    this.savedGeneration = generation;
    this.failures = 0;
    clearTimeout(this.retryTimer);
    this.collaborators.onStatus('saved');
  }

  private handleFailure(error: unknown): void {
    logger.error('Failed to save timeline:', error);
    this.failures += 1;
    clearTimeout(this.retryTimer);

    if (this.failures <= MAX_RETRIES) {
      const delayMs = 1000 * 2 ** (this.failures - 1);
      logger.warn(`Retrying save in ${delayMs}ms (attempt ${this.failures}/${MAX_RETRIES})`);
      this.retryTimer = setTimeout(() => this.save(), delayMs);
      return;
    }

    logger.error(`Failed to save after ${MAX_RETRIES} attempts`);
    this.failures = 0;
    this.gaveUp = true;
    this.collaborators.onGiveUp(error);
  }
}
