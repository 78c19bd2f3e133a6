import type { NormalizeWorkItem } from '@shared/media/video/normalizeJob';
import { errorName } from '@shared/utils/errorName';
import { createRendererLogger } from '@/utils/logger';

const START_DELAY_MS = 20_000;
const GAP_MS = 2000;
const IDLE_MS = 30_000;

/** For each job, in the life of the page. */
const MAX_ATTEMPTS = 2;
const MAX_CONSECUTIVE_ERRORS = 3;

interface QueueDependencies {
  /** Nothing starts while this is true. */
  isLive(): boolean;
  listWork(): Promise<NormalizeWorkItem[]>;
  /** True when the job is done; anything else counts as an attempt. */
  process(work: NormalizeWorkItem, isLastAttempt: boolean): Promise<boolean>;
}

const logger = createRendererLogger('MediaNormalize');

const attemptKey = ({ mediaId, needs }: NormalizeWorkItem) => `${mediaId}:${needs}`;

/** Works through what the library owes, one job at a time. The list is read afresh each time, so it survives a quit. */
export class MediaNormalizeQueue {
  private phase: 'stopped' | 'starting' | 'running' = 'stopped';
  private timer: ReturnType<typeof setTimeout> | undefined;
  private isDraining = false;
  private kickRequested = false;
  private consecutiveDrainErrors = 0;
  private importsUnderWay = 0;
  private readonly attempts = new Map<string, number>();

  constructor(private readonly deps: QueueDependencies) {}

  /** The first job waits until the program has finished starting. */
  start(): void {
    if (this.phase !== 'stopped') return;

    this.phase = 'starting';
    this.consecutiveDrainErrors = 0;
    this.schedule(START_DELAY_MS);
  }

  /** A job that is under way still finishes. */
  stop(): void {
    this.phase = 'stopped';
    clearTimeout(this.timer);
  }

  /** There may be new work: look soon, and not at the next idle check. */
  kick(): void {
    if (this.phase !== 'running') return;

    if (this.isDraining) this.kickRequested = true;
    else this.schedule(GAP_MS);
  }

  /**
   * Starts nothing while an import runs, and looks for work after it. A new video is listed as soon as it is
   * copied, and would otherwise be converted before its frame-rate question is answered.
   */
  async holdDuring<Value>(runImport: () => Promise<Value>): Promise<Value> {
    this.importsUnderWay += 1;

    try {
      return await runImport();
    } finally {
      this.importsUnderWay -= 1;
      this.kick();
    }
  }

  private schedule(delayMs: number): void {
    clearTimeout(this.timer);
    if (this.phase !== 'stopped') this.timer = setTimeout(() => void this.tick(), delayMs);
  }

  private async tick(): Promise<void> {
    this.phase = 'running';
    if (this.isDraining) return;

    this.isDraining = true;
    try {
      const handled = await this.processNext();

      this.consecutiveDrainErrors = 0;
      this.schedule(handled || this.kickRequested ? GAP_MS : IDLE_MS);
    } catch (error) {
      this.backOff(errorName(error));
    } finally {
      this.isDraining = false;
      this.kickRequested = false;
    }
  }

  private backOff(reason: string): void {
    this.consecutiveDrainErrors += 1;

    if (this.consecutiveDrainErrors >= MAX_CONSECUTIVE_ERRORS) {
      logger.error('Normalize drain stopped', undefined, { reason });
      this.stop();
      return;
    }

    const details = { reason, attempt: this.consecutiveDrainErrors };
    logger.throttle(
      'normalize-drain-error',
      60_000,
      'warn',
      'Normalize drain error; will retry later',
      details,
    );
    this.schedule(IDLE_MS);
  }

  private async processNext(): Promise<boolean> {
    if (this.deps.isLive() || this.importsUnderWay > 0) return false;

    const work = this.nextItem(await this.deps.listWork());
    if (!work) return false;

    const attempt = this.attemptsAt(work) + 1;
    this.attempts.set(attemptKey(work), attempt);

    if (await this.deps.process(work, attempt >= MAX_ATTEMPTS)) this.attempts.delete(attemptKey(work));
    return true;
  }

  /** An edit whose small copy cannot be made may still get its full one. */
  private nextItem(list: NormalizeWorkItem[]): NormalizeWorkItem | undefined {
    return list
      .flatMap((work): NormalizeWorkItem[] => (work.derived ? [work, { ...work, needs: 'master' }] : [work]))
      .find((work) => this.attemptsAt(work) < MAX_ATTEMPTS);
  }

  private attemptsAt(work: NormalizeWorkItem): number {
    return this.attempts.get(attemptKey(work)) ?? 0;
  }
}
