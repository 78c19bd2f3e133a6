import { hash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import { writeFiles } from '@backend/testing/writeFiles';
import { startTestCloud } from '@devcloud/testing/startTestCloud';
import { expect, it, onTestFinished, vi } from 'vitest';
import { DOWNLOAD_STAGING_DIRNAME, sweepStalePartFiles } from './downloadFolders';
import { DOWNLOAD_IDLE_TIMEOUT_MS, downloadMediaBlob } from './downloadMediaBlob';

const VIDEO = Buffer.alloc(3 * 1024 ** 2, 'Sunday');
const VIDEO_HASH = hash('sha256', VIDEO);

async function startStore() {
  const { cloud, line } = await startTestCloud();
  const { storage } = cloud.services;
  const library = tempFolder();
  storage.keep('video', [VIDEO]);

  return {
    cloud,
    line,
    storage,
    library,
    address: (key = 'video') => storage.sign(line.address, 'GET', key),
    download: (url: string, expectedSha256 = VIDEO_HASH, folder = 'item') =>
      downloadMediaBlob({
        url,
        expectedSha256,
        destPath: join(library, folder, 'original.mp4'),
        stagingDir: join(library, DOWNLOAD_STAGING_DIRNAME),
      }),
  };
}

it('puts a file in its place once all of it has arrived, also when it is asked for twice', async () => {
  const { address, download, library } = await startStore();

  const downloads = await Promise.all([download(address()), download(address())]);

  expect(downloads).toEqual(Array(2).fill({ ok: true, bytes: VIDEO.length }));
  expect(readFileSync(join(library, 'item/original.mp4')).equals(VIDEO)).toBe(true);
  expect(readdirSync(join(library, DOWNLOAD_STAGING_DIRNAME))).toEqual([]);
});

it('leaves nothing of a download that failed, and says why', async () => {
  const { address, download, library, line, storage } = await startStore();
  writeFiles(library, { 'a-file': '' });
  storage.addressLifeMs = -1;
  const expired = address();
  storage.addressLifeMs = 60_000;

  expect([
    await download(expired),
    await download(address('unknown')),
    await download(address(), hash('sha256', 'other bytes')),
    await download(address(), VIDEO_HASH, 'a-file'),
    await download(address().replace(line.address, 'https://localhost:1')),
  ]).toEqual([
    { ok: false, reason: 'http_error', status: 403 },
    { ok: false, reason: 'http_error', status: 404 },
    { ok: false, reason: 'hash_mismatch' },
    { ok: false, reason: 'write_failed', code: 'EEXIST' },
    { ok: false, reason: 'network' },
  ]);
  expect(readdirSync(library).sort()).toEqual([DOWNLOAD_STAGING_DIRNAME, 'a-file']);
  expect(readdirSync(join(library, DOWNLOAD_STAGING_DIRNAME))).toEqual([]);
});

it('gives up on a connection that falls silent', async () => {
  const { address, cloud, download } = await startStore();
  cloud.faults.add('GET /storage/{key+}', { instead: 'silence' });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());

  const answer = download(address());
  await vi.waitFor(() => expect(cloud.requests).toHaveLength(1));
  await vi.advanceTimersByTimeAsync(DOWNLOAD_IDLE_TIMEOUT_MS);

  expect(await answer).toEqual({ ok: false, reason: 'network' });
});

it('clears away what an earlier launch left unfinished, and nothing else', async () => {
  const library = tempFolder();
  writeFiles(library, {
    '.downloading/item.part': '',
    '.downloading/item/original.mp4': '',
    'item/original.mp4': '',
    'item/original.mov.part': '',
    '.store-packages/store-1/package.ovv': '',
    '.store-packages/other/package.ovv': '',
    '.recently-deleted/gone/x.part': '',
  });

  expect(await sweepStalePartFiles(library)).toBe(4);
  expect(
    readdirSync(library, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile()),
  ).toHaveLength(3);
  expect(await sweepStalePartFiles(join(library, 'missing'))).toBe(0);
});
