/*
 * Checks which arguments the queue accepts, and when it holds a path or sends it on.
 */
import { expect, it, vi } from 'vitest';
import { PackageOpenQueue } from './packageOpenQueue';

it('holds packages until a page listens, and again once that page is gone', () => {
  const queue = new PackageOpenQueue();
  const send = vi.fn(() => true);
  queue.setSender(send);

  queue.enqueue(['/a.ovv', '--x=/b.ovv', 'c.ovv', '/d.mp4', 'C:\\e.OVI', '/a.ovv']);
  expect(queue.consume()).toEqual(['/a.ovv', 'C:\\e.OVI']);

  queue.enqueue(['/live.ovi']);
  queue.disarm();
  // One more than the queue holds, so the oldest, `/0.ovv`, is dropped.
  const many = Array.from({ length: 33 }, (_, index) => `/${index}.ovv`);
  queue.enqueue(many);

  expect(send).toHaveBeenCalledExactlyOnceWith('/live.ovi');
  expect(queue.consume()).toEqual(many.slice(1));
});
