import { expect, it, vi } from 'vitest';
import { notify } from '@/stores/notifications/notify';
import { importDroppedFiles } from './importFiles';
import { importSingleMedia } from './importMedia';

vi.mock('./importMedia');

it('names the file that could not be imported among several', async () => {
  vi.stubGlobal('mediaAPI', { getPathForFile: ({ name }: File) => `/photos/${name}` });
  vi.mocked(importSingleMedia).mockImplementation(async (path, { onRefused } = {}) => {
    if (!path.includes('torn'))
      return { id: path, type: 'photo', name: path, ext: 'jpg', relPath: path, addedAt: 1 };
    onRefused?.("This picture couldn't be opened.");
  });
  const success = vi.spyOn(notify, 'success');

  await importDroppedFiles(['lake.jpg', 'torn.jpg', 'budget.xlsx'].map((name) => new File([], name)));

  expect(success).toHaveBeenCalledWith(
    "Imported 1 file. Skipped 1 unsupported file. 1 file couldn't be imported.",
    { description: "torn.jpg: This picture couldn't be opened.", critical: true },
  );
});
