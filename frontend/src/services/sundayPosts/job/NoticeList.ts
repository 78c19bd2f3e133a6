import type { NoPostsNotice } from '@/utils/sundayPosts/wording/noPostsNotice';
import type { JobMemory } from './JobMemory';

/** The reasons of one church, kept in the memory and told to whoever shows them. */
export class NoticeList {
  #notices: readonly NoPostsNotice[] = [];

  constructor(
    private readonly memory: Pick<JobMemory, 'readNotices' | 'writeNotices'>,
    private readonly publish: (notices: readonly NoPostsNotice[]) => void,
  ) {}

  /** For the church that is signed in now. */
  reload(): void {
    this.#notices = this.memory.readNotices();
    this.publish(this.#notices);
  }

  /** Takes the place of an earlier one on the same service, and is not told again. */
  put(notice: Omit<NoPostsNotice, 'told'>): void {
    const isSame = ({ recordId, serviceId }: NoPostsNotice) =>
      recordId === notice.recordId || serviceId === notice.serviceId;
    const before = this.#notices.find(isSame);
    const others = this.#notices.filter((known) => known !== before);
    this.#change([...others, { ...notice, told: before?.told ?? false }]);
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
    this.memory.writeNotices(notices);
    this.publish(notices);
  }
}
