/*
 * Runs the queue on real files and checks what enqueue answers before and after the jobs have run,
 * and what is left on disk.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import { writeFiles } from '@backend/testing/writeFiles';
import { expect, it } from 'vitest';
import { picture } from '../testing/pictures';
import { MediaThumbnailQueue } from './MediaThumbnailQueue';

it('makes each thumbnail once, and gives up only on a photo that is there and cannot be read', async () => {
  const root = tempFolder();
  writeFiles(root, {
    'bad/original.png': 'text',
    'good/original.png': await picture().png().toBuffer(),
    'good/thumb2.webp': '',
  });

  // Jobs run one at a time in the order queued, and the callback comes last in a job. Once 'good'
  // is reported, 'bad' and 'trashed' have ended too.
  const generated = Promise.withResolvers<string>();
  const queue = new MediaThumbnailQueue(generated.resolve);
  const enqueue = (id: string) =>
    queue.enqueue({
      id,
      originalPath: join(root, id, 'original.png'),
      thumbPath: join(root, id, 'thumb4.webp'),
    });

  // The second 'good' is refused because the first is still pending.
  expect(['bad', 'trashed', 'good', 'good'].map(enqueue)).toEqual([true, true, true, false]);
  expect(await generated.promise).toBe('good');

  expect(readdirSync(join(root, 'good'))).toEqual(['original.png', 'thumb4.webp']);
  expect(readdirSync(join(root, 'bad'))).toEqual(['original.png']);
  // 'trashed' never had an original, so it was not marked as failed and may be queued again.
  expect(['bad', 'trashed'].map(enqueue)).toEqual([false, true]);
});
