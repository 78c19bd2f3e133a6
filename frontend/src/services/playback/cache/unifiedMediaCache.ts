/*
 * Keeps one entry per normalized path or surface key, and gives everyone who asks for it the same
 * promise. A request first looks for a usable entry, and only without one asks the budget, makes
 * room and starts a load. References and the persist flag protect an entry from eviction, while
 * clearing its group removes it regardless. An element has two possible owners, an entry and a
 * loan to the screen, and is disposed of when neither is left. Removal therefore goes through
 * #remove, which keeps the map, the budget and the element in step.
 */
import { clamp } from '@shared/utils/clamp';
import { createRendererLogger } from '@/utils/logger';
import {
  disposeMediaElement,
  HAVE_CURRENT_DATA,
  isVideoElement,
  type MediaElement,
} from '@/utils/playback/mediaElements';
import { mediaUrlOf, normalizeMediaPath, pathForLog } from '@/utils/playback/mediaPaths';
import { mediaPathOfKey } from '@/utils/playback/videoSurface';
import { estimatedDeviceMemoryGB } from '../budget/deviceDetection';
import { type ResourceBudgetManager, resourceBudgetManager } from '../budget/resourceBudgetManager';
import {
  estimatedMegabytes,
  isElementUsable,
  isStale,
  type MediaCacheEntry,
  type MediaLoadOptions,
  TIMELINE_GROUP,
} from './cacheEntry';
import { LoadDroppedError } from './LoadQueue';
import { loadWithRetries, type MediaLoad } from './loadWithRetries';
import { isLowPriority, mediaLoadQueues } from './mediaLoadQueues';
import { mediaKindOfPath } from './preloadEntry';
import { RefCountTracker } from './RefCountTracker';
import { type SavedVideoState, VideoStateStore } from './VideoStateStore';

interface CacheSetup {
  maxSize: number;
  memoryThresholdMB: number;
  budget: Pick<ResourceBudgetManager, 'canLoadVideo' | 'registerVideo' | 'unregisterVideo'>;
  load(request: MediaLoad): Promise<MediaElement>;
}

const logger = createRendererLogger('MediaCache');

/** The loaded pictures and videos of the outputs and their previews: when a load starts and how long it stays. */
export class UnifiedMediaCache {
  readonly #setup: CacheSetup;
  readonly #entries = new Map<string, MediaCacheEntry>();
  /**
   * Called three seconds after the last reference went. The key is no longer held by then, so
   * clear lets it go.
   */
  readonly #holders = new RefCountTracker((key) => this.clear(key));
  readonly #videoStates = new VideoStateStore();
  /**
   * Elements out on loan. They are tracked apart from the entries because a loan can outlast its
   * entry.
   */
  readonly #onScreen = new WeakSet<MediaElement>();

  constructor(setup: CacheSetup) {
    this.#setup = setup;
  }

  /** Takes a reference, which must be released whether or not the load succeeds. */
  acquire(path: string, options: MediaLoadOptions = {}): Promise<MediaElement> {
    // Counted before the load starts, so that even a refused load leaves a reference to release.
    // It also cancels a cleanup that is pending for the key.
    this.#holders.acquireRef(normalizeMediaPath(path));
    return this.loadMedia(path, { ...options, priority: options.priority ?? 1 });
  }

  release(path: string): void {
    this.#holders.releaseRef(normalizeMediaPath(path));
  }

  /** Joins the load of a path or starts it. A load that the budget refuses fails at once. */
  async loadMedia(path: string, options: MediaLoadOptions = {}): Promise<MediaElement> {
    const key = normalizeMediaPath(path);
    const priority = options.priority ?? 2;

    const known = this.#touch(key);
    if (known) {
      if (known.status === 'loading' && priority < known.priority) known.hurry(priority);
      // A failed entry is returned as well, so asking again gives the same rejection until
      // forgetFailures or a clear removes it.
      return known.promise;
    }

    if (!this.#setup.budget.canLoadVideo(priority))
      throw new LoadDroppedError(`No room to load ${pathForLog(key)}`);
    // Makes room for one entry. When everything is held or persisted nothing goes, and the cache
    // grows past its size.
    if (this.#entries.size >= this.#setup.maxSize) this.evictLRU();
    return this.#startLoading(key, priority, options);
  }

  /** Settles once a load has failed and waits to be tried again, or at once when there is no such load. */
  async whenRetrying(path: string): Promise<void> {
    // A load that succeeds at its first attempt leaves this pending for good, so callers should
    // race it against the load itself.
    await this.#entries.get(normalizeMediaPath(path))?.retrying;
  }

  /**
   * Asking for the status does not count as a use, but it does remove a video that has become
   * unusable.
   */
  getStatus(path: string): MediaCacheEntry['status'] | 'none' {
    return this.#usableEntry(normalizeMediaPath(path))?.status ?? 'none';
  }

  /** Takes a path or a per-surface key. */
  getElement(path: string): MediaElement | null {
    return this.#touch(normalizeMediaPath(path))?.element ?? null;
  }

  /** Lends a playable video to one box on screen. Nothing disposes of it until it is given back. */
  borrowVideo(key: string): { video: HTMLVideoElement; giveBack(): void } | null {
    const video = this.getElement(key);
    if (!isVideoElement(video) || video.readyState < HAVE_CURRENT_DATA || this.#onScreen.has(video))
      return null;

    this.#onScreen.add(video);
    // The reference is counted under the key as given, so it must already be in its normalized
    // form.
    this.#holders.acquireRef(key);

    // The loan has to end first, since releaseIfUnowned refuses an element that is on screen. If
    // an entry still has the video it stays in the cache, and the grace period starts once no
    // other holder is left. Call this once per loan, as a second call would take away somebody
    // else's reference.
    const giveBack = () => {
      this.#onScreen.delete(video);
      this.#holders.releaseRef(key);
      this.releaseIfUnowned(video);
    };
    return { video, giveBack };
  }

  persist(path: string, groupId: string): void {
    const entry = this.#entries.get(normalizeMediaPath(path));
    if (entry) Object.assign(entry, { groupId, persistUntilGroupChange: true });
  }

  /**
   * Entries of the timeline's group answer false here even when their flag is set, although
   * eviction still passes over them.
   */
  isPersisted(path: string): boolean {
    const entry = this.#entries.get(normalizeMediaPath(path));
    return entry?.persistUntilGroupChange === true && entry.groupId !== TIMELINE_GROUP;
  }

  /** Ends a group, whoever holds its entries. The timeline's own videos are only paused. */
  clearGroup(groupId: string): void {
    for (const entry of this.#entriesWhere((candidate) => candidate.groupId === groupId)) {
      if (groupId !== TIMELINE_GROUP || entry.type !== 'video') {
        this.#remove(entry);
      } else if (isVideoElement(entry.element)) {
        entry.element.pause();
        // Counts as a use, so that the paused videos are not the first to go among entries of
        // equal priority.
        entry.lastAccess = Date.now();
      }
    }
  }

  clear(path: string, force = false): void {
    const entry = this.#entries.get(normalizeMediaPath(path));
    if (!entry) return;

    if (force || !this.#holders.isHeld(entry.key)) this.#remove(entry);
    else logger.warn(`Prevented clearing element still in use: ${pathForLog(entry.key)}`);
  }

  /** Clears the keys that pass, unless they are in use and it is not forced, and says how many went. */
  clearByPredicate(test: (key: string) => boolean, force = false): number {
    const sizeBefore = this.#entries.size;
    for (const { key } of this.#entriesWhere((entry) => test(entry.key))) this.clear(key, force);
    // Keys in use may have been refused, so the difference in size is what tells how many really
    // went.
    return sizeBefore - this.#entries.size;
  }

  /** Lets keys whose load failed be loaded again, once their file is back. */
  forgetFailures(test: (key: string) => boolean): void {
    // Goes past the holders on purpose: their references stay counted, and their next request
    // starts a new load.
    for (const entry of this.#entriesWhere(({ key, status }) => status === 'error' && test(key)))
      this.#remove(entry);
  }

  releaseIfUnowned(element: MediaElement): boolean {
    // In #remove the entry must already be out of the map here, or it would still count as the
    // owner.
    if (this.#onScreen.has(element) || this.#entriesWhere((entry) => entry.element === element).length > 0)
      return false;

    disposeMediaElement(element);
    return true;
  }

  saveVideoState(path: string, video: HTMLVideoElement): void {
    this.#videoStates.saveState(normalizeMediaPath(path), video);
  }

  getSavedVideoState(path: string): SavedVideoState | null {
    return this.#videoStates.getState(normalizeMediaPath(path));
  }

  clearSavedVideoState(path: string): void {
    this.#videoStates.clearState(normalizeMediaPath(path));
  }

  /** Drops the least urgent of the entries that can go, and among equals the longest unused. */
  evictLRU(): void {
    // A higher number is less urgent: of the priorities 0, 1 and 2, the entry with 2 goes first.
    const [entry] = this.#evictableEntries().sort(
      (a, b) => b.priority - a.priority || a.lastAccess - b.lastAccess,
    );
    if (entry) this.#remove(entry);
  }

  getMemoryStats() {
    const ready = this.#entriesWhere((entry) => entry.status === 'ready');
    const videoCount = ready.filter((entry) => entry.type === 'video').length;

    return {
      totalEstimatedMB: Math.round(ready.reduce((sum, entry) => sum + estimatedMegabytes(entry), 0)),
      videoCount,
      imageCount: ready.length - videoCount,
      cacheSize: this.#entries.size,
      maxSize: this.#setup.maxSize,
    };
  }

  /** Drops stale entries, and more while the estimate is above the threshold. True when it was above. */
  monitorMemory(thresholdMB = this.#setup.memoryThresholdMB): boolean {
    for (const entry of this.#evictableEntries().filter(isStale)) this.#remove(entry);

    // A function, because the estimate has to be taken again after each round of removals.
    const isOver = () => this.getMemoryStats().totalEstimatedMB > thresholdMB;
    if (!isOver()) return false;

    logger.once(
      'over-threshold',
      'warn',
      `Memory threshold exceeded: ${this.getMemoryStats().totalEstimatedMB}MB > ${thresholdMB}MB`,
    );
    // All evictable entries of priority 2 and above go, even if fewer would have been enough.
    for (const entry of this.#evictableEntries().filter(({ priority }) => isLowPriority(priority)))
      this.#remove(entry);
    // At most one of the more urgent entries goes per call, so memory may still be above the
    // threshold afterwards.
    if (isOver()) this.evictLRU();
    return true;
  }

  #startLoading(key: string, priority: number, options: MediaLoadOptions): Promise<MediaElement> {
    const path = mediaPathOfKey(key);
    const type = options.type ?? mediaKindOfPath(path) ?? 'image';
    // Compares the entry and not just the key: after a clear and a new request, the key belongs to
    // another load, and the old one must not fill its entry.
    const isWanted = () => this.#entries.get(key) === entry;
    // Only the first retry settles this. Later calls have no effect.
    const { promise: retrying, resolve: onRetry } = Promise.withResolvers<void>();

    const onLoaded = (element: MediaElement) => {
      if (!isWanted()) {
        disposeMediaElement(element);
        // Whoever still waits on the old promise gets a rejection instead of a disposed element.
        throw new LoadDroppedError(`${pathForLog(key)} was cleared while it loaded`);
      }

      Object.assign(entry, { element, status: 'ready' });
      if (isVideoElement(element)) this.#setup.budget.registerVideo(key);
      return element;
    };

    const onFailed = (error: unknown) => {
      entry.status = 'error';
      // A dropped load says nothing about the file, so its entry goes and the key can be asked for
      // again. Other failures stay as an error entry. The check keeps a late failure from removing
      // a newer entry under the same key.
      if (error instanceof LoadDroppedError && isWanted()) this.#remove(entry);
      throw error;
    };

    const request: MediaLoad = {
      ...options,
      ...{ key, type, priority, url: options.url || mediaUrlOf(path), isWanted, onRetry },
    };

    const entry: MediaCacheEntry = {
      key,
      type,
      status: 'loading',
      promise: this.#setup.load(request).then(onLoaded, onFailed),
      retrying,
      priority,
      // Changes the request too, since each retry reads its priority from there. The queue is told
      // as well, for an attempt that is already waiting.
      hurry(urgency) {
        entry.priority = urgency;
        request.priority = urgency;
        mediaLoadQueues.hurry(key, urgency);
      },
      groupId: options.groupId ?? null,
      persistUntilGroupChange: Boolean(options.isBackground && options.groupId),
      createdAt: Date.now(),
      lastAccess: Date.now(),
    };
    // Nothing is awaited between the lookup in loadMedia and this line, so two requests in a row
    // cannot both start a load.
    this.#entries.set(key, entry);
    return entry.promise;
  }

  #usableEntry(key: string): MediaCacheEntry | undefined {
    const entry = this.#entries.get(key);
    // An entry that is still loading has no element yet and passes as usable.
    if (!entry || isElementUsable(entry.element)) return entry;

    logger.warn(`Element unusable, clearing: ${pathForLog(key)}`);
    this.#remove(entry);
    return undefined;
  }

  #touch(key: string): MediaCacheEntry | undefined {
    const entry = this.#usableEntry(key);
    if (entry) entry.lastAccess = Date.now();
    return entry;
  }

  #entriesWhere(test: (entry: MediaCacheEntry) => boolean): MediaCacheEntry[] {
    // A copy, so callers can remove entries while they go through it.
    return [...this.#entries.values()].filter(test);
  }

  #evictableEntries(): MediaCacheEntry[] {
    // Loads still under way can be evicted too. Their element is then disposed of on arrival.
    return this.#entriesWhere((entry) => !entry.persistUntilGroupChange && !this.#holders.isHeld(entry.key));
  }

  #remove({ key, element }: MediaCacheEntry): void {
    // Must come before releaseIfUnowned, which looks for entries that still have the element.
    // References are left as they are.
    this.#entries.delete(key);
    this.#setup.budget.unregisterVideo(key);
    if (element) this.releaseIfUnowned(element);
  }
}

/**
 * With an estimate of 4 GB this gives 16 entries and 2048 MB. With 2 GB the size would be 8 and is
 * raised to 12, and from 8 GB upwards it stays at 32 while the threshold goes on growing.
 */
export const unifiedMediaCache = new UnifiedMediaCache({
  maxSize: clamp(Math.round(estimatedDeviceMemoryGB() * 4), 12, 32),
  memoryThresholdMB: estimatedDeviceMemoryGB() * 512,
  budget: resourceBudgetManager,
  load: loadWithRetries,
});
