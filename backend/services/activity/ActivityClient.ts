import { createLogger } from '@backend/utils/logger';
import type { ActivityEvent } from '@cloud/activity';
import type { HttpResult } from '../cloud/httpResult';

interface ActivityOptions {
  /** The church that the events are of; empty while nothing may be told. */
  getTeamId(): string;
  post(teamId: string, events: ActivityEvent[]): Promise<HttpResult>;
}

const FLUSH_INTERVAL_MS = 60_000;
const FULL_QUEUE = 25;
const MAX_BATCH = 50;
const MAX_QUEUE = 500;

const log = createLogger('ActivityClient');

/** Tells a church's account what its computers did. It is no great loss when some of it never arrives. */
export class ActivityClient {
  private readonly queue: { teamId: string; event: ActivityEvent }[] = [];
  private timer: NodeJS.Timeout | undefined;

  constructor(private readonly options: ActivityOptions) {}

  enqueue(event: Omit<ActivityEvent, 'client_timestamp'>): void {
    const teamId = this.options.getTeamId();
    if (!teamId) return;

    this.queue.push({ teamId, event: { ...event, client_timestamp: new Date().toISOString() } });
    if (this.queue.length > MAX_QUEUE) this.queue.shift();
    if (this.queue.length >= FULL_QUEUE) void this.flush();
  }

  startAutoFlush(): void {
    this.timer ??= setInterval(() => this.flush(), FLUSH_INTERVAL_MS).unref();
  }

  /** Sends what is left. */
  stopAutoFlush(): void {
    clearInterval(this.timer);
    this.timer = undefined;
    void this.flush();
  }

  private async flush(): Promise<void> {
    const teamId = this.options.getTeamId();
    const batch = this.queue.splice(0, MAX_BATCH).filter((entry) => entry.teamId === teamId);
    if (!teamId || batch.length === 0) return;

    const result = await this.options.post(
      teamId,
      batch.map(({ event }) => event),
    );
    if (!result.ok)
      log.error('Activity events were lost', { kind: result.error.kind, status: result.status });
  }
}
