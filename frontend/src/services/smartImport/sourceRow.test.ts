import type { ImportedSong } from '@shared/import/importedSong';
import { expect, it } from 'vitest';
import { describeRow, initialRow, resolvedRow } from './sourceRow';

const song: ImportedSong = { title: 'Grace', slides: [['Amazing grace']], sourceApp: 'propresenter6' };
const inCloud = (notDownloadedCount: number) => ({ provider: 'iCloud Drive', notDownloadedCount });

it('follows the downloads of a partly offloaded library, and keeps its songs when a retry fails', () => {
  const row = initialRow(
    { app: 'propresenter6', label: 'Six', libraryPath: '/songs', songCount: 1, cloudSync: inCloud(1) },
    [song],
  );

  expect(describeRow(resolvedRow(row, { songs: [], notices: [] }))).toMatchObject({
    status: '1 song found. 1 more not downloaded from iCloud Drive.',
    isChecked: true,
    action: 'retry',
  });
  expect(
    describeRow(resolvedRow(row, { songs: [song, song], notices: [], cloudSync: inCloud(0) })),
  ).toMatchObject({ status: '2 songs found', action: null });
});
