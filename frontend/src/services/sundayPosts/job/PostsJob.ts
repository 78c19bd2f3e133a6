import type { ServiceRecord } from '@shared/serviceRecord/serviceRecord';
import { errorFields } from '@shared/utils/errorName';
import { SERVICE_QUIET_END_MS } from '@/services/serviceRecord/createServiceTracker';
import { createRendererLogger } from '@/utils/logger';
import { dayOfServiceId, serviceIdOfDay } from '@/utils/sundayPosts/records/postIds';
import { dayAt } from '@/utils/sundayPosts/times/calendarDay';
import { NO_POSTS_SENTENCES } from '@/utils/sundayPosts/wording/makeOutcome';
import { holdMaking } from '../making/makingHolds';
import type { MakePostsOutcome } from '../making/makingTypes';
import type { JobMemory } from './JobMemory';
import type { NoticeList } from './NoticeList';
import { OUTCOME_RULES } from './outcomeRules';

/** How long after its end a service still gets its posts. Many computers are on only when the church meets. */
const MAKING_WINDOW_MS = 7 * 86_400_000;
/** How long the word on why a service has none stays up. */
const NOTICE_MS = 3 * 86_400_000;
const MAX_ATTEMPTS = 3;
const PICTURES_MISSING =
  'Some pictures of your posts were not saved. Open such a post and choose Make a new design to draw it again.';

export interface JobDependencies {
  now(): number;
  memory: JobMemory;
  notices: NoticeList;
  listFinishedRecords(): Promise<ServiceRecord[]>;
  /** When the service that is under way began. */
  openServiceSince(): number | null;
  makePosts(record: ServiceRecord): Promise<MakePostsOutcome>;
  refreshPosts(): Promise<void>;
  hasPostsFor(serviceId: string): boolean;
  /** No service is under way, nothing is on the screens, and no posts are being made. */
  isCalmMoment(): boolean;
  tellProblem(sentence: string): void;
}

const logger = createRendererLogger('SundayPostsJob');

/**
 * A quit or a crash cut it off, and perhaps the church is still gathered. Its next sitting, which may be under way, joins
 * the same record.
 */
function mayGoOn({ endReason, endedAt }: ServiceRecord, nextSittingAt: number): boolean {
  return endReason === 'app-quit' && nextSittingAt - (endedAt ?? 0) < SERVICE_QUIET_END_MS;
}

/** Makes the posts of the services that ended lately, one after the other, and each only once. */
export class PostsJob {
  readonly #deps: JobDependencies;
  #running: Promise<void> | null = null;
  #isAskedAgain = false;
  /** Waits for a calm moment. */
  #problem: string | null = null;
  #wasAllWaiting = false;
  #hasMoreToTry = false;

  constructor(deps: JobDependencies) {
    this.#deps = deps;
  }

  /** Whether the last pass found nothing that could be made yet. */
  get wasAllWaiting(): boolean {
    return this.#wasAllWaiting;
  }

  /** Whether the last pass left a service that another attempt may bring further. */
  get hasMoreToTry(): boolean {
    return this.#hasMoreToTry;
  }

  /** Asked for while it runs, it goes over everything once more. */
  run(): Promise<void> {
    if (this.#running) this.#isAskedAgain = true;
    else {
      const release = holdMaking();
      this.#running = this.#runPasses().finally(() => {
        this.#running = null;
        release();
      });
    }
    return this.#running ?? Promise.resolve();
  }

  /** Says what went wrong, once, and never during a service. */
  tell(): void {
    const { notices, now, hasPostsFor, isCalmMoment, tellProblem } = this.#deps;
    notices.prune(now(), hasPostsFor);
    if (!isCalmMoment()) return;

    const sentence = this.#problem ?? notices.untold?.sentence;
    this.#problem = null;
    if (!sentence) return;
    notices.markAllTold();
    tellProblem(sentence);
  }

  async #runPasses(): Promise<void> {
    do {
      this.#isAskedAgain = false;
      await this.#pass().catch((error: unknown) => logger.warn('Posts run stopped', errorFields(error)));
    } while (this.#isAskedAgain);
  }

  async #pass(): Promise<void> {
    const { now, memory, notices, hasPostsFor, refreshPosts, openServiceSince } = this.#deps;
    const records = await this.#deps.listFinishedRecords();
    const unmade = records.filter(
      ({ id, endedAt }) => endedAt !== null && now() - endedAt < MAKING_WINDOW_MS && !memory.isDone(id),
    );
    const nextSittingAt = openServiceSince() ?? now();
    const due = unmade
      .filter((record) => !mayGoOn(record, nextSittingAt))
      .sort((a, b) => a.startedAt - b.startedAt);
    notices.prune(now(), hasPostsFor);

    this.#hasMoreToTry = due.length < unmade.length;
    const results: MakePostsOutcome[] = [];
    for (const record of due) {
      const result = await this.#deps.makePosts(record);
      results.push(result);
      const isGivenUp = this.#isGivenUp(record, result);
      this.#note(record, result, isGivenUp);
      const mayPass = result.outcome === 'waiting' || OUTCOME_RULES[result.outcome].run === 'count';
      if (mayPass && !isGivenUp) this.#hasMoreToTry = true;
    }
    this.#wasAllWaiting = results.length > 0 && results.every(({ outcome }) => outcome === 'waiting');

    if (results.some(({ made }) => made > 0)) await refreshPosts();
    const [problem] = results.flatMap(({ pictureProblems }) => pictureProblems);
    const isMissing = results.some(({ picturesNotSaved }) => picturesNotSaved > 0);
    this.#problem = problem ?? (isMissing ? PICTURES_MISSING : this.#problem);
    this.tell();
  }

  #isGivenUp({ id }: ServiceRecord, { outcome }: MakePostsOutcome): boolean {
    const { memory } = this.#deps;
    const { run } = OUTCOME_RULES[outcome];
    const isDone = run === 'settle' || (run === 'count' && memory.noteFailedAttempt(id) >= MAX_ATTEMPTS);
    if (isDone) memory.markDone(id);
    return isDone;
  }

  #note(record: ServiceRecord, result: MakePostsOutcome, isGivenUp: boolean): void {
    const { outcome, made, noRoomInWeek, picturesNotSaved } = result;
    logger.debug('Posts run finished', { outcome, made, picturesNotSaved });
    if (made > 0 || outcome === 'made' || outcome === 'already_made') {
      this.#deps.notices.clear(record.id);
      return;
    }

    const { notice } = OUTCOME_RULES[outcome];
    if (!notice || !record.teamId || noRoomInWeek || (notice.onlyWhenGivenUp && !isGivenUp)) return;

    const serviceId = result.serviceId ?? serviceIdOfDay(dayAt(record.startedAt, null));
    this.#deps.notices.put(record.teamId, {
      recordId: record.id,
      serviceId,
      dayKey: dayOfServiceId(serviceId) ?? '',
      reason: outcome,
      sentence: NO_POSTS_SENTENCES[outcome],
      canMakeNow: notice.canMakeNow,
      expiresAt: this.#deps.now() + NOTICE_MS,
    });
  }
}
