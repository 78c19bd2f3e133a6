/*
 * Checks how a batch of files is ordered, imported, filed in the open folder and summed up for the
 * user. importSingleMedia is mocked throughout, so a test decides by path whether a file is new,
 * known or refused, while a stubbed mediaAPI supplies the paths. That leaves the order of the
 * calls, the folder move and the wording built from the counts as the things under test.
 */
import type { MediaItem } from '@shared/media/mediaItem';
import { expect, it, vi } from 'vitest';
import { useMediaFoldersStore } from '@/stores/media/mediaFoldersStore';
import { notify } from '@/stores/notifications/notify';
import { importDroppedFiles, openAndImportMedia } from './importFiles';
import { importSingleMedia } from './importMedia';

vi.mock('./importMedia');

it('says of several files what became of each kind, and names the one that could not be imported', async () => {
  vi.stubGlobal('mediaAPI', { getPathForFile: ({ name }: File) => `/photos/${name}` });
  // The path picks the outcome: "old" is reported as known, "torn" is refused and answers
  // undefined, the rest are new. onKnown must get the very object that is returned, since the
  // caller tells known from new by identity.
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

  // Of the four files one is new, one known, one refused, and the xlsx never reaches
  // importSingleMedia. One import is enough for a success notice, which then carries the first
  // problem as its description.
  expect(success).toHaveBeenCalledWith(
    "Imported 1 file. 1 file was in your library already. Skipped 1 unsupported file. 1 file couldn't be imported.",
    { description: "torn.jpg: This picture couldn't be opened.", critical: true },
  );

  const warning = vi.spyOn(notify, 'warning');
  // A known unplayable format counts as a problem, not as skipped. As the only file, its message
  // has no name in front.
  await importDroppedFiles([new File([], 'Baptism.AVI')]);
  expect(warning).toHaveBeenCalledWith("1 file couldn't be imported.", {
    description: "This video can't be played. Export it as an MP4 and try again.",
    critical: true,
  });

  vi.stubGlobal('mediaAPI', { getPathForFile: () => '' });
  for (const [name, advice] of [
    ['Sermon.pptx', /Import from other apps/],
    ['Sermon.pdf', /export them as pictures/],
    ['lyrics.docx', /paste them into a new song/],
    ['Easter photos', /open it and drop its files/],
    ['from-a-web-page.jpg', /Save it on this computer first/],
    ['budget.xlsx', /Try a photo or video/],
  ] as const) {
    // Each name is dropped alone, so nothing is imported and the advice for its extension becomes
    // the description. The jpg belongs here too, since a media file whose path cannot be resolved
    // also counts as skipped.
    await importDroppedFiles([new File([], name)]);
    const description = expect.stringMatching(advice);
    expect(warning).toHaveBeenLastCalledWith('Skipped 1 unsupported file.', { description, critical: true });
  }
});

it('imports slides that were saved as pictures so that the newest in the library is the first of them', async () => {
  const names = ['Slide10.JPG', 'Slide1.JPG', 'Slide2.JPG'];
  // Forgets the calls recorded so far, which the order check below would otherwise count.
  vi.mocked(importSingleMedia).mockReset();
  vi.stubGlobal('mediaAPI', {
    getPathForFile: ({ name }: File) => name,
    openFileDialog: async () => ({ filePaths: names }),
  });

  await importDroppedFiles(names.map((name) => new File([], name)));
  await openAndImportMedia();
  // Last name first, with 10 ranking after 2. The order is expected twice, once for the drop and
  // once for the file dialog.
  const order = ['Slide10.JPG', 'Slide2.JPG', 'Slide1.JPG'];
  expect(vi.mocked(importSingleMedia).mock.calls.map(([path]) => path)).toEqual([...order, ...order]);
});

it('puts files into the folder that is open, and says which the library had in another one', async () => {
  const [old, fresh] = ['old', 'fresh'].map(
    (id): MediaItem => ({ id, type: 'photo', name: id, ext: 'jpg', relPath: id, addedAt: 1 }),
  );
  const moveToFolder = vi.fn(async () => null);
  vi.stubGlobal('mediaAPI', { getPathForFile: ({ name }: File) => name, moveToFolder });
  vi.mocked(importSingleMedia).mockImplementation(async (path, { onKnown } = {}) => {
    if (path === 'old.jpg' && old) onKnown?.(old);
    return path === 'old.jpg' ? old : fresh;
  });
  // old sits in lent while easter is open, so it counts as moved. fresh has no folder yet and does
  // not.
  useMediaFoldersStore.setState({ folderIdByLocalId: new Map([['old', 'lent']]) });
  useMediaFoldersStore.getState().openFolder('easter');
  const success = vi.spyOn(notify, 'success');

  await importDroppedFiles(['old.jpg', 'fresh.jpg'].map((name) => new File([], name)));
  // Both are filed in one call, new items before known ones, although old.jpg is imported first.
  expect(moveToFolder.mock.calls).toEqual([[['fresh', 'old'], 'easter']]);
  expect(success.mock.lastCall?.[0]).toMatch(/1 file was in your library already\. 1 file moved here/);
});
