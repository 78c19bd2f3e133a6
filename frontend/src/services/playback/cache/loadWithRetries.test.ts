/*
 * Runs the retry loop through the real load queues, with the element loaders mocked and the clock
 * faked. The queues and the cache are shared by the whole module, so a load that one test leaves
 * hanging keeps its slot in the next. That is why the last test works at priority 3, which the
 * others do not use.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { loadImageElement } from './elementLoaders';
import { LoadDroppedError } from './LoadQueue';
import { loadWithRetries } from './loadWithRetries';
import { mediaLoadQueues } from './mediaLoadQueues';
import { unifiedMediaCache } from './unifiedMediaCache';

vi.mock('./elementLoaders');

const loadPicture = (key: string, priority = 0) =>
  loadWithRetries({ key, url: key, type: 'image', priority, isWanted: () => true });

beforeEach(() => {
  vi.useFakeTimers();
  vi.mocked(loadImageElement).mockReset();
});
afterEach(() => {
  vi.useRealTimers();
});

test('a missing file is tried four times without holding up the load behind it', async () => {
  vi.mocked(loadImageElement).mockImplementation(async (url) => {
    if (url === 'missing.png') throw new Error('404');
    return new Image();
  });
  // The expectation is attached before the clock moves, so the rejection already has a handler
  // when it comes.
  const failure = expect(loadPicture('missing.png')).rejects.toThrow('Failed to load image: missing.png');

  await loadPicture('next.png');
  // The three waits add up: 1000 + 2000 + 4000 ms.
  await vi.advanceTimersByTimeAsync(7000);
  await failure;
  // Four attempts at the missing file and one at the next.
  expect(loadImageElement).toHaveBeenCalledTimes(5);
});

test('a picture that is needed now does not wait for what loads ahead', async () => {
  // These loads never settle, so they keep both slots of the priority 1 queue and the logo has to
  // wait.
  vi.mocked(loadImageElement).mockImplementation(() => new Promise(() => {}));
  for (const name of ['audience', 'stream', 'logo'])
    unifiedMediaCache.loadMedia(`${name}.png`, { priority: 1 }).catch(() => {});
  await vi.advanceTimersByTimeAsync(0);
  expect(loadImageElement).toHaveBeenCalledTimes(2);

  void unifiedMediaCache.acquire('logo.png', { priority: 0 });
  await vi.advanceTimersByTimeAsync(0);
  expect(loadImageElement).toHaveBeenLastCalledWith('media://logo.png');
});

test('an emergency drops the waiting preloads and lets the running one finish', async () => {
  const running = Promise.withResolvers<HTMLImageElement>();
  vi.mocked(loadImageElement).mockReturnValue(running.promise);
  const [first, second] = [loadPicture('a.png', 3), loadPicture('b.png', 3)];

  // The queue for priority 3 runs one load at a time, so a.png has started and only b.png can be
  // dropped.
  mediaLoadQueues.clearLowPriority();
  running.resolve(new Image());

  await expect(second).rejects.toThrow(LoadDroppedError);
  await expect(first).resolves.toBeDefined();
  expect(loadImageElement).toHaveBeenCalledOnce();
});
