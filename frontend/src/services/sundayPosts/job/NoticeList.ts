import type { NoPostsNotice } from '@/utils/sundayPosts/wording/noPostsNotice';
import type { JobMemory } from './JobMemory';

/** The reasons of the church that is signed in, kept in the memory and told to whoever shows them. */
export class NoticeList {
  #teamId: string | null = null;
  #notices: readonly NoPostsNotice[] = [];

  constructor(
    private readonly memory: Pick<JobMemory, 'readNotices' | 'writeNotices'>,
    private readonly publish: (notices: readonly NoPostsNotice[]) => void,
  ) {}

  reload(teamId: string | null): void {
    this.#teamId = teamId;
    this.#notices = teamId ? this.memory.readNotices(teamId) : [];
    this.publish(this.#notices);
  }

  /** Of a church that was left meanwhile, it waits until that one is back. */
  put(teamId: string, notice: Omit<NoPostsNotice, 'told'>): void {
    if (teamId === this.#teamId) this.#change(withNotice(this.#notices, notice));
    else this.memory.writeNotices(teamId, withNotice(this.memory.readNotices(teamId), notice));
  }

  clear(recordId: string): void {
    this.#keep((notice) => notice.recordId !== recordId);
  }

  /** Without those that are past their time, or whose service has posts by now. */
  prune(now: number, hasPostsFor: (serviceId: string) => boolean): void {
    this.#keep(({ expiresAt, serviceId }) => expiresAt > now && !hasPostsFor(serviceId));
  }

  get untold(): NoPostsNotice | undefined {
    return this.#notices.find(({ told }) => !told);
  }

  markAllTold(): void {
    if (this.untold) this.#change(this.#notices.map((notice) => ({ ...notice, told: true })));
  }

  #keep(isKept: (notice: NoPostsNotice) => boolean): void {
    const kept = this.#notices.filter(isKept);
    if (kept.length < this.#notices.length) this.#change(kept);
  }

  #change(notices: readonly NoPostsNotice[]): void {
    this.#notices = notices;
    if (this.#teamId) this.memory.writeNotices(this.#teamId, notices);
    this.publish(notices);
  }
}

/** A notice takes the place of an earlier one on the same service, and is not told again. */
function withNotice(
  notices: readonly NoPostsNotice[],
  notice: Omit<NoPostsNotice, 'told'>,
): readonly NoPostsNotice[] {
  const before = notices.find(
    ({ recordId, serviceId }) => recordId === notice.recordId || serviceId === notice.serviceId,
  );
  return [...notices.filter((known) => known !== before), { ...notice, told: before?.told ?? false }];
}
