import { expect, it, vi } from 'vitest';
import { notify } from '@/stores/notifications/notify';
import { importDroppedFiles } from './importFiles';
import { importSingleMedia } from './importMedia';

vi.mock('./importMedia');

it('says of several files what became of each kind, and names the one that could not be imported', async () => {
  vi.stubGlobal('mediaAPI', { getPathForFile: ({ name }: File) => `/photos/${name}` });
  vi.mocked(importSingleMedia).mockImplementation(async (path, { onRefused, onKnown } = {}) => {
    const item = { id: path, type: 'photo', name: path, ext: 'jpg', relPath: path, addedAt: 1 } as const;
    if (path.includes('old')) onKnown?.(item);
    if (!path.includes('torn')) return item;
    onRefused?.("This picture couldn't be opened.");
  });
  const success = vi.spyOn(notify, 'success');

  await importDroppedFiles(
    ['lake.jpg', 'old.jpg', 'torn.jpg', 'budget.xlsx'].map((name) => new File([], name)),
  );

  expect(success).toHaveBeenCalledWith(
    "Imported 1 file. 1 file was in your library already. Skipped 1 unsupported file. 1 file couldn't be imported.",
    { description: "torn.jpg: This picture couldn't be opened.", critical: true },
  );

  const warning = vi.spyOn(notify, 'warning');
  await importDroppedFiles([new File([], 'Baptism.AVI')]);
  expect(warning).toHaveBeenCalledWith("1 file couldn't be imported.", {
    description: "This video can't be played. Export it as an MP4 and try again.",
    critical: true,
  });
});
