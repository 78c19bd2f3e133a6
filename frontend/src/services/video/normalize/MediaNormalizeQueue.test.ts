/*
 * Runs the queue on fake timers with scripted dependencies, and reads its timing from when the
 * mocks are called. The moments follow from three waits: 20 s before the first look, 2 s after a
 * job or a kick, and 30 s when there was nothing to do.
 */
import type { NormalizeWorkItem } from '@shared/media/video/normalizeJob';
import { sleep } from '@shared/utils/sleep';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MediaNormalizeQueue } from './MediaNormalizeQueue';

const VIDEO: NormalizeWorkItem = { mediaId: 'video', relPath: 'a', needs: 'master', fpsChoice: null };
const EDIT: NormalizeWorkItem = {
  ...VIDEO,
  mediaId: 'edit',
  needs: 'proxy720',
  derived: { sourceMediaId: 's', adjust: {} },
};

const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

function startQueue(list: NormalizeWorkItem[]) {
  const deps = {
    isLive: vi.fn(() => false),
    listWork: vi.fn(async () => list),
    process: vi.fn(async (_work: NormalizeWorkItem, _isLastAttempt: boolean) => false),
  };
  const queue = new MediaNormalizeQueue(deps);

  queue.start();
  return { queue, ...deps };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('nothing starts during the start delay or while live, and a kick shortens the wait after that', async () => {
  const { queue, isLive, process } = startQueue([VIDEO]);

  queue.kick();
  await pass(19);
  isLive.mockReturnValue(true);
  // Looks at 20, 50 and 80 s all find a live show. The next would come at 110 s, but the kick at
  // 81 s brings it forward to 83 s.
  await pass(62);
  expect(process).not.toHaveBeenCalled();

  isLive.mockReturnValue(false);
  queue.kick();
  await pass(2);
  expect(process).toHaveBeenCalledOnce();
});

test('a new video is left alone until its import has ended', async () => {
  const { queue, process } = startQueue([VIDEO]);

  void queue.holdDuring(() => sleep(60_000));
  await pass(61);
  expect(process).not.toHaveBeenCalled();

  // The import ends at 60 s and kicks the queue, so the look comes at 62 s and not at 80 s.
  await pass(1);
  expect(process).toHaveBeenCalledOnce();
});

test('a kick during a look at the list is not lost', async () => {
  const { queue, listWork } = startQueue([]);
  listWork.mockImplementationOnce(async () => {
    queue.kick();
    return [];
  });

  // The first look is at 20 s. The kick inside it makes the next one due at 22 s instead of 50 s.
  await pass(22);
  expect(listWork).toHaveBeenCalledTimes(2);
});

test('each job gets two tries, and an edit whose proxy fails goes on to its master', async () => {
  const { process } = startQueue([EDIT, VIDEO]);
  await pass(300);

  expect(
    process.mock.calls.map(([work, isLast]) => `${work.mediaId} ${work.needs}${isLast ? ', last' : ''}`),
  ).toEqual([
    'edit proxy720',
    'edit proxy720, last',
    'edit master',
    'edit master, last',
    'video master',
    'video master, last',
  ]);
});

test('three errors in a row stop the queue, and a success in between starts the count again', async () => {
  const { listWork } = startQueue([]);
  // The calls go error, empty list, then three errors. Without the new count after the second
  // call, the queue would stop at the fourth.
  listWork.mockRejectedValue(new Error()).mockRejectedValueOnce(new Error()).mockResolvedValueOnce([]);

  await pass(1000);
  expect(listWork).toHaveBeenCalledTimes(5);
});
