import type { ImportedSong } from '@shared/import/importedSong';
import { expect, it } from 'vitest';
import { nothingFoundText } from './importNoticeText';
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

it('says that a folder of plain texts holds no songs, but not where something better explains it', () => {
  const texts = { kind: 'non-songselect-files', app: 'songselect', count: 2 } as const;
  const locked = { kind: 'library-locked', app: 'openlp' } as const;

  expect(nothingFoundText([texts])).toMatch(
    /^No songs found in that folder\..* 2 other text files skipped\.$/,
  );
  expect(nothingFoundText([locked])).toBe('OpenLP is open. Close OpenLP and try again.');
});
