/*
 * Drives a fresh cache of three places with a fake loader and budget, so that references, eviction
 * and failures can be followed without real media. The reference counting inside the cache is
 * real, and its grace period of three seconds runs on the fake clock. Whether an element was
 * disposed of is read from its src attribute.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { fakeVideo } from '@/utils/playback/testing/fakeVideo';
import { LoadDroppedError } from './LoadQueue';
import type { MediaLoad } from './loadWithRetries';
import { UnifiedMediaCache } from './unifiedMediaCache';

const load = vi.fn<(request: MediaLoad) => Promise<HTMLVideoElement>>();
const budget = { canLoadVideo: vi.fn(), registerVideo: vi.fn(), unregisterVideo: vi.fn() };
let cache: UnifiedMediaCache;

const isDisposed = (element: Element) => !element.getAttribute('src');
const statuses = (...keys: string[]) => keys.map((key) => cache.getStatus(key));

beforeEach(() => {
  vi.useFakeTimers();
  load.mockReset().mockImplementation(async () => fakeVideo());
  budget.canLoadVideo.mockReturnValue(true);
  cache = new UnifiedMediaCache({ maxSize: 3, memoryThresholdMB: 1000, budget, load });
});
afterEach(() => {
  vi.useRealTimers();
});

describe('references', () => {
  test('two acquires during one load share it and count as two', async () => {
    // Both spellings of the path come down to one key, so the second call joins the first load but
    // still counts as a holder.
    const [video, same] = await Promise.all([cache.acquire('a.mp4'), cache.acquire('media://a.mp4')]);
    expect(same).toBe(video);
    expect(load).toHaveBeenCalledExactlyOnceWith(
      expect.objectContaining({ type: 'video', url: 'media://a.mp4' }),
    );

    // One of two references remains, so no cleanup is scheduled.
    cache.release('a.mp4');
    vi.advanceTimersByTime(3000);
    expect(isDisposed(video)).toBe(false);

    cache.release('a.mp4');
    vi.advanceTimersByTime(3000);
    expect(isDisposed(video)).toBe(true);
  });

  test('an element taken again within the grace period is not reloaded', async () => {
    await cache.acquire('a.mp4');
    cache.release('a.mp4');
    // One millisecond before the cleanup would run.
    vi.advanceTimersByTime(2999);
    await cache.acquire('a.mp4');
    // Long enough for the cleanup to show itself if taking the element again had not cancelled it.
    vi.advanceTimersByTime(60_000);

    expect([cache.getStatus('a.mp4'), load.mock.calls.length]).toEqual(['ready', 1]);
  });

  test('a video on screen is lent only once, and outlives its entry until it is given back', async () => {
    const video = await cache.loadMedia('a.mp4', { groupId: 'song' });
    const loan = cache.borrowVideo('a.mp4');
    expect(cache.borrowVideo('a.mp4')).toBeNull();

    // Clearing a group does not ask about holders, so the entry goes at once. The loan alone keeps
    // the element alive.
    cache.clearGroup('song');
    expect([cache.getStatus('a.mp4'), isDisposed(video)]).toEqual(['none', false]);

    loan?.giveBack();
    expect(isDisposed(video)).toBe(true);
  });
});

describe('eviction', () => {
  test('a full cache passes over entries that are in use or persisted', async () => {
    await cache.acquire('held.mp4', { priority: 3 });
    await cache.loadMedia('background.mp4', { priority: 3, groupId: 'song', isBackground: true });
    // It has the most urgent priority of all, yet it is the one to go, because the other two
    // cannot be evicted.
    await cache.loadMedia('idle.mp4', { priority: 0 });
    await cache.loadMedia('new.mp4');

    expect(statuses('held.mp4', 'background.mp4', 'idle.mp4', 'new.mp4')).toEqual([
      'ready',
      'ready',
      'none',
      'ready',
    ]);
  });

  test('above the memory threshold the least urgent go first', async () => {
    await Promise.all([0, 1, 2].map((priority) => cache.loadMedia(`${priority}.mp4`, { priority })));

    // That is about 475 MB for each video, so dropping one leaves about 949, below the threshold
    // of 1000. Priority 2 counts as low and goes first, and the other two can stay.
    expect(cache.getMemoryStats().totalEstimatedMB).toBe(1424);
    expect(cache.monitorMemory()).toBe(true);
    expect(statuses('0.mp4', '1.mp4', '2.mp4')).toEqual(['ready', 'ready', 'none']);
  });

  test("ending the timeline's group keeps its videos, paused", async () => {
    const video = fakeVideo({ paused: false });
    // Only the first load gets this video, and that is the one for a.mp4.
    load.mockResolvedValueOnce(video);
    await Promise.all(['a.mp4', 'b.png'].map((path) => cache.loadMedia(path, { groupId: 'TIMELINE' })));
    cache.clearGroup('TIMELINE');

    expect([...statuses('a.mp4', 'b.png'), video.paused]).toEqual(['ready', 'none', true]);
  });
});

describe('failures', () => {
  test('a failed load is remembered until its file is back', async () => {
    load.mockRejectedValueOnce(new Error('gone'));
    await expect(cache.acquire('a.mp4')).rejects.toThrow('gone');
    // The loader would succeed by now, but the failed entry answers with its old rejection.
    await expect(cache.acquire('a.mp4')).rejects.toThrow('gone');

    cache.forgetFailures(() => true);
    await expect(cache.acquire('a.mp4')).resolves.toBeDefined();
  });

  test('a load that is refused or dropped settles, and can be asked for again', async () => {
    budget.canLoadVideo.mockReturnValueOnce(false);
    await expect(cache.loadMedia('a.mp4')).rejects.toThrow(LoadDroppedError);

    // Unlike other failures, a dropped load leaves no entry behind, so the next request starts
    // anew.
    load.mockRejectedValueOnce(new LoadDroppedError());
    await expect(cache.loadMedia('a.mp4')).rejects.toThrow(LoadDroppedError);
    await expect(cache.loadMedia('a.mp4')).resolves.toBeDefined();
  });

  test('an element that arrives after its entry was cleared is disposed of', async () => {
    const video = fakeVideo();
    load.mockResolvedValueOnce(video);
    const loading = cache.loadMedia('a.mp4');
    // The entry goes while the load is under way, so the element arrives with nobody to own it.
    cache.clear('a.mp4');

    await expect(loading).rejects.toThrow(LoadDroppedError);
    expect(isDisposed(video)).toBe(true);
  });

  test('a video that broke in the cache is loaded anew', async () => {
    // An element with an error counts as unusable, so the next lookup removes its entry.
    const broken = Object.assign(await cache.acquire('a.mp4'), { error: { code: 3 } });

    expect(await cache.acquire('a.mp4')).not.toBe(broken);
  });
});
