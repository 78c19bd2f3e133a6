/*
 * Keeps posts in memory and takes them from draft through approval to publishing. No timer runs
 * here: list and find first call #publishDue, and the methods that alter a kept post start from
 * find. Such changes end in #save, which puts a new object in the map with a higher rev, so that a
 * caller with an older revision can be refused. The clock and the outlet are functions, asked
 * again whenever they are needed, so a pause or a new account counts from the next look.
 */
import {
  type NewSundayPost,
  type POST_PICTURE_ASPECTS,
  type PostFailReason,
  type PostsFilter,
  type SUNDAY_POST_STATUSES,
  SUNDAY_POSTS_LIST_MAX,
  type SundayPostChange,
} from '@cloud/sundayPosts';
import { Refusal } from '../frame/answers';
import { type Outlet, type PublishTarget, publishPost } from './publishPost';

export interface StoredPost extends NewSundayPost {
  flags: NewSundayPost['flags'] & { weekSkipped?: true };
  status: (typeof SUNDAY_POST_STATUSES)[number];
  /**
   * Starts at 1 and grows by one with each save. Publishing and holding back save too, so it can
   * rise without a request to change the post.
   */
  rev: number;
  createdAt: string;
  updatedAt: string;
  picture: { bytes: Uint8Array; aspect: (typeof POST_PICTURE_ASPECTS)[number] } | null;
  /**
   * Set when a pause stopped a post that was due, and cleared by a change that names a status or a
   * due time.
   */
  held: { reason: PostFailReason } | null;
  publish: { targets: PublishTarget[]; reason: PostFailReason | null } | null;
}

/**
 * How long past its due time a post must be before it goes from 'publishing' to its result.
 */
const PUBLISHING_MS = 1500;
/**
 * 366 days, so that the same date next year is still allowed across a leap day.
 */
const YEAR_MS = 366 * 86_400_000;
const ASPECTS: Record<string, (typeof POST_PICTURE_ASPECTS)[number]> = {
  '1080x1080': '1:1',
  '1080x1350': '4:5',
  '1080x1920': '9:16',
};

/** The posts of one church. Whoever looks finds them as they must be by now. */
export class PostBook {
  readonly #posts = new Map<string, StoredPost>();

  constructor(
    private readonly now: () => number,
    private readonly outlet: () => Outlet,
  ) {}

  /**
   * The range takes in dueFrom and leaves out dueBefore, so two ranges that meet share no post.
   * With 5 posts found and a limit of 3, it gives 3 and truncated is true.
   */
  list({ dueFrom, dueBefore, serviceId, order, limit = SUNDAY_POSTS_LIST_MAX }: PostsFilter) {
    this.#publishDue();
    const found = [...this.#posts.values()]
      .filter((post) => !dueFrom || Date.parse(post.dueAt) >= Date.parse(dueFrom))
      .filter((post) => !dueBefore || Date.parse(post.dueAt) < Date.parse(dueBefore))
      .filter((post) => !serviceId || post.serviceId === serviceId)
      .sort((a, b) => Date.parse(a.dueAt) - Date.parse(b.dueAt) || (a.id < b.id ? -1 : 1));
    if (order === 'desc') found.reverse();
    return { posts: found.slice(0, limit), truncated: found.length > limit };
  }

  find(id: string): StoredPost {
    this.#publishDue();
    const post = this.#posts.get(id);
    if (!post) throw new Refusal(404, 'POST_NOT_FOUND');
    return post;
  }

  /**
   * A second call with the same id hands back the kept post and ignores the new draft, so a
   * repeated request makes no double.
   */
  create(draft: NewSundayPost): { created: boolean; post: StoredPost } {
    const existing = this.#posts.get(draft.id);
    if (existing) return { created: false, post: existing };

    const at = this.#time();
    const post: StoredPost = {
      ...draft,
      status: needsCheck(draft.flags) ? 'needs_check' : 'draft',
      rev: 1,
      createdAt: at,
      updatedAt: at,
      picture: null,
      held: null,
      publish: null,
    };
    this.#posts.set(post.id, post);
    return { created: true, post };
  }

  /**
   * Builds the changed post as a copy and saves it last, so a refusal on the way leaves the kept
   * one as it was.
   */
  change(id: string, { baseRev, postNow, status, flags, ...fields }: SundayPostChange & { baseRev: number }) {
    const post = this.#openPost(id, baseRev);
    const next: StoredPost = { ...post, ...fields, flags: { ...post.flags, ...flags } };
    if (postNow) next.dueAt = this.#time();
    if (fields.dueAt) this.#refuseDueTime(fields.dueAt);

    // Judged by the status before the change. A waiting post is sorted again by its flags, while a
    // scheduled or failed one keeps its status when the change names none.
    const isWaiting = post.status === 'draft' || post.status === 'needs_check';
    if (status === 'scheduled') {
      if (post.publish?.reason === 'not_sure_posted') throw new Refusal(409, 'NOT_SURE_POSTED');
      if (needsCheck(next.flags)) throw new Refusal(409, 'CHECK_A_WORD');
      if (!next.picture) throw new Refusal(409, 'PICTURE_REQUIRED');
      // Checked at approval too, as the kept due time may have passed since it was set.
      if (!postNow) this.#refuseDueTime(next.dueAt);
      next.status = 'scheduled';
    } else if (status === 'skipped') next.status = 'skipped';
    else if (status === 'draft' || isWaiting) next.status = needsCheck(next.flags) ? 'needs_check' : 'draft';

    if (status || fields.dueAt) next.held = null;
    if (next.status !== 'skipped') delete next.flags.weekSkipped;
    return this.#save(next);
  }

  setPicture(
    id: string,
    bytes: Uint8Array,
    size: { width: number; height: number },
    baseRev?: number,
  ): StoredPost {
    const post = this.#openPost(id, baseRev);
    // Only these exact sizes count: 1080x1350 gives '4:5', 1081x1350 gives nothing and is refused.
    // The size is the one the caller states, not one read from the bytes.
    const aspect = ASPECTS[`${size.width}x${size.height}`];
    const isJpeg = bytes[0] === 0xff && bytes[1] === 0xd8;
    if (!aspect || !isJpeg) throw new Refusal(422, 'INVALID_PICTURE');
    return this.#save({ ...post, picture: { bytes, aspect } });
  }

  remove(id: string, createdAt: string): void {
    const post = this.#openPost(id);
    // Tells this post from a later one that was made under the same id.
    if (post.createdAt !== createdAt) throw new Refusal(409, 'STALE_POST', { currentRev: post.rev });
    this.#posts.delete(id);
  }

  /** As if it had been approved and sent in its time. */
  markPosted(id: string): void {
    this.#save(publishPost(this.find(id), this.outlet()));
  }

  /** The post, unless it cannot be changed any more, or was since this revision. */
  #openPost(id: string, baseRev?: number): StoredPost {
    const post = this.find(id);
    // Comes before the revision check, so a locked post answers POST_LOCKED even to an old
    // revision.
    if (post.status === 'publishing' || post.status === 'posted') throw new Refusal(409, 'POST_LOCKED');
    if (baseRev !== undefined && baseRev !== post.rev) {
      throw new Refusal(409, 'STALE_POST', { currentRev: post.rev });
    }
    return post;
  }

  #refuseDueTime(dueAt: string): void {
    const inMs = Date.parse(dueAt) - this.now();
    if (inMs < 0) throw new Refusal(409, 'DUE_TIME_PASSED');
    if (inMs > YEAR_MS) throw new Refusal(409, 'DUE_TIME_TOO_FAR');
  }

  #save(post: StoredPost): StoredPost {
    const saved = { ...post, rev: post.rev + 1, updatedAt: this.#time() };
    this.#posts.set(saved.id, saved);
    return saved;
  }

  #publishDue(): void {
    const outlet = this.outlet();
    for (const post of [...this.#posts.values()]) {
      const overdueMs = this.now() - Date.parse(post.dueAt);
      if (overdueMs < 0) continue;

      // A pause stops only scheduled posts. One that is already publishing goes on to its end.
      const isHeld = post.status === 'scheduled' && outlet.isPaused;
      if (isHeld) this.#save({ ...post, status: 'draft', held: { reason: 'paused' } });
      else if (post.status === 'scheduled') this.#save({ ...post, status: 'publishing' });

      // Read again, because #save has put a new object in the map. A post first looked at an hour
      // late thus passes through 'publishing' to its result in one go, two revisions higher, while
      // one that is a second late stays at 'publishing'.
      const current = this.#posts.get(post.id);
      if (current?.status === 'publishing' && overdueMs >= PUBLISHING_MS) {
        this.#save(publishPost(current, outlet));
      }
    }
  }

  #time(): string {
    return new Date(this.now()).toISOString();
  }
}

function needsCheck({ checkAWord, checkVerse }: NewSundayPost['flags']): boolean {
  return checkAWord || checkVerse;
}
