/*
 * Tries downloadMediaBlob against a test cloud and real files in a temporary folder, and
 * sweepStalePartFiles on files laid out by hand. The store keeps one video and signs addresses for
 * it, and each download goes into a folder of the library by way of a common staging folder.
 * Failures are brought about from outside: by an address that has run out, a fault put into the
 * cloud, or a part file that the test writes itself.
 */
import { hash } from 'node:crypto';
import { readdirSync, readFileSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import { writeFiles } from '@backend/testing/writeFiles';
import { startTestCloud } from '@devcloud/testing/startTestCloud';
import { expect, it, onTestFinished, vi } from 'vitest';
import { DOWNLOAD_STAGING_DIRNAME, sweepStalePartFiles } from './downloadFolders';
import { DOWNLOAD_IDLE_TIMEOUT_MS, downloadMediaBlob } from './downloadMediaBlob';

/**
 * 3,145,728 bytes, which can be halved evenly for the transfer that breaks off.
 */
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
    // Signed at the moment of the call, with the life that storage.addressLifeMs has just then.
    address: (key = 'video') => storage.sign(line.address, 'GET', key),
    // The part file is named after the expected digest and not the folder, so a download into
    // another folder goes on with what an earlier one has left.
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

  // Both want the same part file and so run in turn. The first has renamed it away by the time the
  // second looks, which therefore fetches everything again and replaces the finished file.
  const downloads = await Promise.all([download(address()), download(address())]);

  expect(downloads).toEqual(Array(2).fill({ ok: true, bytes: VIDEO.length }));
  expect(readFileSync(join(library, 'item/original.mp4')).equals(VIDEO)).toBe(true);
  expect(readdirSync(join(library, DOWNLOAD_STAGING_DIRNAME))).toEqual([]);
});

it('leaves nothing in the place of a file that did not arrive, and says why', async () => {
  const { address, download, library, line, storage } = await startStore();
  // A file where the download needs a folder: mkdir then fails with EEXIST, after all bytes have
  // arrived.
  writeFiles(library, { 'a-file': '' });
  storage.addressLifeMs = -1;
  const expired = address();
  storage.addressLifeMs = 60_000;

  // One after the other, since each await ends before the next begins. The wrong digest has a part
  // file of its own and, with nothing kept from before, fails without a second try.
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
  // There is no "item" folder, as it is made only once a file is whole. The staging folder is not
  // empty: the download into "a-file" left its complete part there, for EEXIST does not make the
  // bytes useless.
  expect(readdirSync(library).sort()).toEqual([DOWNLOAD_STAGING_DIRNAME, 'a-file']);
});

it('goes on where a transfer broke off, and begins anew when those bytes prove wrong', async () => {
  const { address, cloud, download, library } = await startStore();
  const half = VIDEO.length / 2;
  const breakOff = () =>
    cloud.faults.add('GET /storage/{key+}', {
      instead: {
        headers: { 'Content-Length': String(VIDEO.length) },
        // The connection is cut only when the first half has been handed on, so that some of it
        // can arrive under a header that promises the whole.
        write: (response) => response.write(VIDEO.subarray(0, half), () => response.destroy()),
      },
      times: 1,
    });
  // Empties the record as it reads, so each call shows only the requests since the last one.
  const ranges = () => cloud.requests.splice(0).map(({ headers }) => headers.range);

  breakOff();
  expect(await download(address())).toEqual({ ok: false, reason: 'network' });
  expect(await download(address(), VIDEO_HASH, 'first')).toEqual({ ok: true, bytes: VIDEO.length });
  // The first request had nothing to go on from. How much of the half got through is not certain,
  // so any start above zero will do.
  expect(ranges()).toEqual([undefined, expect.stringMatching(/^bytes=[1-9]\d*-$/)]);

  // Whole, but it could not take its place.
  const part = join(library, DOWNLOAD_STAGING_DIRNAME, `${VIDEO_HASH}.part`);
  // The next request asks from byte 3,145,728 on, just behind the last one. An answer of 416 makes
  // receive hand back the kept part, which then only has to be renamed.
  writeFileSync(part, VIDEO);
  expect(await download(address(), VIDEO_HASH, 'second')).toEqual({ ok: true, bytes: VIDEO.length });

  // Zeros in place of the first half: the rest is added from byte 1,572,864 on, the digest does
  // not match, and the part is thrown away and fetched once more from the start.
  writeFileSync(part, Buffer.alloc(half));
  expect(await download(address(), VIDEO_HASH, 'third')).toEqual({ ok: true, bytes: VIDEO.length });
  for (const folder of ['first', 'second', 'third'])
    expect(readFileSync(join(library, folder, 'original.mp4')).equals(VIDEO)).toBe(true);
  expect(readdirSync(join(library, DOWNLOAD_STAGING_DIRNAME))).toEqual([]);
});

it('gives up on a connection that falls silent', async () => {
  const { address, cloud, download } = await startStore();
  cloud.faults.add('GET /storage/{key+}', { instead: 'silence' });
  // Only these two are replaced, so that the sockets and files the download needs go on in real
  // time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());

  const answer = download(address());
  // The time limit begins with the request. Were the clock moved on before, the minute would be
  // over before anything waited for it.
  await vi.waitFor(() => expect(cloud.requests).toHaveLength(1));
  await vi.advanceTimersByTimeAsync(DOWNLOAD_IDLE_TIMEOUT_MS);

  expect(await answer).toEqual({ ok: false, reason: 'network' });
});

it('clears away what earlier launches left unfinished, but for downloads that can go on', async () => {
  const library = tempFolder();
  writeFiles(library, {
    '.downloading/recent.part': '',
    '.downloading/old.part': '',
    '.downloading/old/original.mp4': '',
    'item/original.mp4': '',
    'item/original.mov.part': '',
    '.store-packages/store-1/package.ovv': '',
    '.store-packages/other/package.ovv': '',
    '.recently-deleted/gone/x.part': '',
  });
  // The sweep looks at the age of what lies directly in the staging folder, so the folder "old"
  // needs the old date itself. It is set last, as writing into a folder renews its date.
  for (const name of ['old.part', 'old'])
    utimesSync(join(library, '.downloading', name), new Date(0), new Date(0));

  // old.part, the folder "old", original.mov.part and store-1; a folder counts once, whatever it
  // holds. Left are recent.part, original.mp4, the package in "other" and x.part among the
  // recently deleted.
  expect(await sweepStalePartFiles(library)).toBe(4);
  expect(
    readdirSync(library, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile()),
  ).toHaveLength(4);
  // A library that does not exist counts as empty and does not make the start fail.
  expect(await sweepStalePartFiles(join(library, 'missing'))).toBe(0);
});
