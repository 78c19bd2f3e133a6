/*
 * Runs re-encoded video through VideoNormalizeService against a library folder and its index,
 * checking that files, manifest, index row and emitted events agree after each commit, refusal or
 * abort. Most cases go through `setUp`, whose `encode` helper takes one job from begin through two
 * chunks to commit. Two further tests cover neighbours of that path: the ordering of the work
 * list, and byte-range reads of library files. The spied manifest module lets a case fail one
 * write in the middle of a commit.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { MediaItemManifest } from '@shared/media/manifest';
import { videoInfo } from '@shared/media/testing/videoInfo';
import type { NormalizeKind, NormalizeResult } from '@shared/media/video/normalizeJob';
import { describe, expect, test, vi } from 'vitest';
import { readMediaItemInfo } from '../item/mediaItemInfo';
import { patchManifest, readManifest } from '../item/mediaPackage';
import { indexedLibrary, MP4_BYTES, videoBlock, WEBM_BYTES } from '../testing/indexedItems';
import { listNormalizeWork } from './normalizeWorkList';
import { readMediaRange } from './readMediaRange';
import { VideoNormalizeService } from './VideoNormalizeService';

// With `spy: true` the module keeps its real behaviour, so manifests still reach the disk, while a
// single call can be overridden to fail.
vi.mock('../item/mediaPackage', { spy: true });

/**
 * No item called 'source' is added to a library here; the work list test overrides `mediaId` with
 * ids that do matter.
 */
const EDIT = { mediaId: 'source', recipe: 'copy', adjust: { tint: 5 } };
const PROXY_PATH = 'media-library/v/proxy720.mp4';
/**
 * A result that passes the commit checks, so a case needs to change only the field it is about.
 * Its 300 frames over 10,000 ms agree with the 30 fps expected in the index afterwards.
 */
const RESULT: NormalizeResult = {
  info: videoInfo(),
  container: 'mp4',
  encoder: 'software',
  expectedFrames: 300,
  outputFrames: 300,
  sourceDurationMs: 10_000,
  fpsChanged: false,
};

/**
 * The item starts as a pending 60 fps video, so a later `videoFps` of 30 can only come from the
 * new master. `fields` is spread last: a `video` given there replaces the whole block rather than
 * merging into it.
 */
async function setUp(masterFile = 'original.mp4', fields: Partial<MediaItemManifest> = {}) {
  const library = indexedLibrary();
  const emit = { normalized: vi.fn(), proxyReady: vi.fn() };
  const videos = new VideoNormalizeService(library, emit);
  await library.addVideo('v', masterFile, {
    name: masterFile,
    video: videoBlock('pending', { fps: 60 }),
    ...fields,
  });

  // The container given to `begin` comes from the merged result, so overriding it changes the job
  // and the result together; `bytes` is separate, which lets a case send content that contradicts
  // the container.
  async function encode(kind: NormalizeKind, changes: Partial<NormalizeResult> = {}, bytes = MP4_BYTES) {
    const result = { ...RESULT, ...changes };
    const { handle } = await videos.begin({ mediaId: 'v', kind, container: result.container });

    // The tail goes first and the opening 8 bytes second, so the file is right only if each chunk
    // is written at its position instead of being appended.
    await videos.chunk(handle, bytes.subarray(8), 8);
    await videos.chunk(handle, bytes.subarray(0, 8), 0);
    return videos.commitNormalize(handle, result);
  }

  // Reads the manifest from disk at each call, so it shows what was persisted and not what the
  // service holds in memory.
  const manifest = () => readManifest(join(library.root, 'v'));
  return { library, emit, videos, encode, manifest };
}

describe('a commit', () => {
  // Starting from a .mov gives the new master a different file name, so the path, extension and
  // old file all have to change.
  test('replaces the master everywhere, and the old proxy is owed again', async () => {
    const { library, emit, encode, manifest } = await setUp('original.mov');

    await encode('proxy720');
    expect(emit.proxyReady).toHaveBeenCalledWith({ mediaId: 'v', proxyRelPath: PROXY_PATH });
    // A finished proxy leaves the item pending, because the master still has to be made.
    expect(library.index.get('v')).toMatchObject({ proxyRelPath: PROXY_PATH, normalizeState: 'pending' });

    await encode('master');
    const change = { relPath: 'media-library/v/original.mp4', ext: 'mp4', proxyRelPath: null };

    // Exactly once also proves that the earlier proxy commit did not announce a normalized master.
    expect(emit.normalized).toHaveBeenCalledExactlyOnceWith({
      ...change,
      mediaId: 'v',
      state: 'done',
      masterReplaced: true,
    });
    expect(library.index.get('v')).toMatchObject({ ...change, normalizeState: 'done', videoFps: 30 });
    // `toEqual` on the whole `parts` object shows that the proxy720 entry has gone from the
    // manifest too, not just from the index.
    expect((await manifest()).parts).toEqual({
      master: { file: 'original.mp4', bytes: MP4_BYTES.length, sha256: null },
    });
    expect(library.read('v', 'original.mp4')).toEqual(MP4_BYTES);
    // The pattern picks names that begin with "original" or a dot, so both a surviving
    // original.mov and a hidden leftover would fail the check.
    expect(library.filesOf('v').filter((name) => /^original|^\./.test(name))).toEqual(['original.mp4']);
  });

  test('keeps the old master until the index names the new one', async () => {
    const { library, encode } = await setUp('original.mov');
    let filesThen: string[] = [];
    vi.spyOn(library.index, 'replaceMaster').mockImplementation(() => {
      filesThen = library.filesOf('v');
    });

    await encode('master');
    expect(filesThen).toContain('original.mov');
  });

  test('wins over an old master that could not be deleted', async () => {
    const { library, encode } = await setUp('original.mov');
    await encode('master');
    // Recreating the old file after the commit imitates a failed deletion: two originals now lie
    // side by side, and the reader has to choose the committed one.
    writeFileSync(join(library.root, 'v', 'original.mov'), 'held by a player');

    expect((await readMediaItemInfo(join(library.root, 'v'), 'v'))?.originalFile).toBe('original.mp4');
  });

  // Each row breaks one condition: 298 frames where 300 were expected, WebM bytes in an mp4 job,
  // MP4 bytes in a webm job, a lost audio track, and an item that can be transparent. In the last
  // row the result is unchanged; only the item's own flag causes the refusal.
  test.each<[string, Partial<NormalizeResult>, Buffer<ArrayBuffer>, boolean]>([
    ['frame-count', { outputFrames: 298 }, MP4_BYTES, false],
    ['commit-refused', {}, WEBM_BYTES, false],
    ['commit-refused', { container: 'webm' }, MP4_BYTES, false],
    ['audio-lost', { info: videoInfo({ audioCodec: null }) }, MP4_BYTES, false],
    ['alpha-lost', {}, MP4_BYTES, true],
  ])(
    'refused for %s leaves the original and counts the attempt',
    async (failReason, changes, bytes, canBeTransparent) => {
      const { library, encode, manifest } = await setUp('original.mp4', {
        video: videoBlock('pending', { canBeTransparent }),
      });

      await expect(encode('master', changes, bytes)).rejects.toThrow(failReason);

      expect(library.filesOf('v')).toEqual(['item.json', 'original.mp4', 'thumb4.webp']);
      // The refused output would have been named original.mp4 as well, so the file list alone
      // cannot tell old from new; the content can.
      expect(String(library.read('v', 'original.mp4'))).toBe('master');
      expect((await manifest()).video?.normalize).toMatchObject({
        state: 'pending',
        attempts: 1,
        failReason,
      });
    },
  );

  // With original.mp4 the new master takes the old one's name, so the old content has to be
  // restored; with original.mov the new file has to disappear beside it.
  test.each(['original.mp4', 'original.mov'])(
    'puts %s back when the manifest cannot be written',
    async (masterFile) => {
      const { library, encode } = await setUp(masterFile);
      // Set after `setUp`, so the single failure falls on the next manifest patch, during
      // `encode`, and later calls behave normally again.
      vi.mocked(patchManifest).mockRejectedValueOnce(new Error('disk full'));

      await expect(encode('master')).rejects.toThrow('disk full');

      expect(library.filesOf('v')).toEqual(['item.json', masterFile, 'thumb4.webp']);
      expect(String(library.read('v', masterFile))).toBe('master');
      expect(library.index.get('v')?.normalizeState).toBe('pending');
    },
  );
});

test('an edited copy keeps its proxy, whether its master is made or is parked at the second failure', async () => {
  const { emit, encode } = await setUp('original.mp4', { derivedFrom: EDIT });
  await encode('proxy720');

  // One output frame against 300 expected is refused, and the empty catch lets the loop go on to
  // the second failure.
  for (const _ of ['first', 'second']) await encode('master', { outputFrames: 1 }).catch(() => {});
  await encode('master');

  // The array must match in length, so the first failure emitted nothing: the second gives
  // 'failed' and the later success gives 'done'. Both keep the proxy path, unlike an ordinary
  // item, whose new master sets it to null.
  expect(emit.normalized.mock.calls).toMatchObject([
    [{ state: 'failed', proxyRelPath: PROXY_PATH }],
    [{ state: 'done', proxyRelPath: PROXY_PATH }],
  ]);
});

test('a job holds its slot until it is aborted or its page is gone, and only an abort of a master counts', async () => {
  const { library, videos, manifest } = await setUp();
  const begin = (kind: NormalizeKind) => videos.begin({ mediaId: 'v', kind, container: 'mp4' });

  const master = await begin('master');
  await expect(begin('master')).rejects.toThrow('normalize job already in flight');
  // A position below zero and one at 4 GiB are both refused, each with its own message.
  await expect(videos.chunk(master.handle, MP4_BYTES, -1)).rejects.toThrow('bad position');
  await expect(videos.chunk(master.handle, MP4_BYTES, 4 * 1024 ** 3)).rejects.toThrow('output too large');
  // A proxy job can begin while the master's slot is taken, so slots are held per kind. This abort
  // must leave the attempt count alone.
  await videos.abortNormalize((await begin('proxy720')).handle, 'encode-failed');

  await videos.discardRunningJobs();
  await expect(videos.chunk(master.handle, MP4_BYTES, 0)).rejects.toThrow('unknown handle');
  // `begin` succeeds again because discarding freed the slot. The free-text reason holds a file
  // path, and the manifest is expected to record 'unknown' in its place.
  await videos.abortNormalize((await begin('master')).handle, 'Decoder choked on /home/anna/clip.mov');

  expect((await manifest()).video?.normalize).toMatchObject({ attempts: 1, failReason: 'unknown' });
  expect(library.filesOf('v')).toEqual(['item.json', 'original.mp4', 'thumb4.webp']);
  // As a folder name, '..' would point at the library's parent, so the id is refused before a job
  // exists.
  await expect(videos.begin({ mediaId: '..', kind: 'master', container: 'mp4' })).rejects.toThrow(
    'Invalid media id',
  );
});

test('the work list puts edits first, then the service, and lets an edit wait for its original', async () => {
  const library = indexedLibrary();
  const part = { file: 'original.mp4', bytes: 6, sha256: null };
  const withProxy = { parts: { master: part, proxy720: { ...part, file: 'proxy720.mp4' } } };
  const editOf = (mediaId: string) => ({ video: videoBlock('pending'), derivedFrom: { ...EDIT, mediaId } });

  // Five of these owe nothing now: `finished` has its proxy, `parked` has failed, `clear` is done
  // with alpha, `waits` depends on the still pending `new`, and the original of `orphan` does not
  // exist.
  const items = {
    new: { video: videoBlock('pending') },
    settled: { video: videoBlock('compliant') },
    finished: { video: videoBlock('done'), ...withProxy },
    parked: { video: videoBlock('failed') },
    clear: { video: videoBlock('done', { alpha: true }) },
    waits: editOf('new'),
    orphan: editOf('deleted'),
    fresh: editOf('settled'),
    halfway: { ...editOf('parked'), ...withProxy },
    overlay: editOf('clear'),
  };
  for (const [id, fields] of Object.entries(items)) await library.addVideo(id, 'original.mp4', fields);

  const work = await listNormalizeWork(library, () => ['settled']);

  // The order differs from that of insertion: `new` was added first and comes last. `halfway`
  // already has a proxy and `overlay` comes from an original with alpha, so both go straight to
  // the master.
  expect(work.map(({ mediaId, needs }) => `${mediaId} ${needs}`)).toEqual([
    'fresh proxy720',
    'halfway master',
    'overlay master',
    'settled proxy720',
    'new master',
  ]);
  // An edit is encoded from its original's file with its own adjustments, so the path names
  // `settled` although the work belongs to `fresh`.
  expect(work[0]).toMatchObject({
    relPath: 'media-library/settled/original.mp4',
    derived: { adjust: EDIT.adjust },
  });
});

test('a range is cut at the end of the file, and only library files are read', async () => {
  const { library } = await setUp();
  const read = (start: number, end: number, relPath = 'media-library/v/original.mp4') =>
    readMediaRange(library.root, relPath, start, end);

  // The stored file is the six bytes "master": 3 to 99 is cut to 3 to 6, which gives "ter".
  expect(await read(3, 99)).toEqual({ bytes: new TextEncoder().encode('ter'), totalSize: 6 });
  // A start past the end gives min(12, 6) - 9 = -3, raised to 0, so the answer is empty and not an
  // error.
  expect(await read(9, 12)).toEqual({ bytes: new Uint8Array(), totalSize: 6 });
  await expect(read(2, 1)).rejects.toThrow('Invalid range');
  await expect(read(0, 16 * 1024 ** 2 + 1)).rejects.toThrow('Requested range too large');
  // This path stays inside the library's parent folder, so only the narrower check against the
  // library itself can refuse it.
  await expect(read(0, 1, 'media-library/../library.db')).rejects.toThrow('Path escapes the media library');
});
