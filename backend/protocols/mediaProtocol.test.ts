import { symlinkSync, utimesSync } from 'node:fs';
import { basename, join, win32 } from 'node:path';
import { pathToFileURL } from 'node:url';
import { writeFiles } from '@backend/testing/writeFiles';
import { webResponseOf } from '@shell/common/webResponse';
import { describe, expect, it } from 'vitest';
import { tempFolder } from '../testing/tempFolder';
import { renameWithRetry } from '../utils/files/renameWithRetry';
import { createAppProtocolHandler } from './appProtocol';
import { createMediaProtocolHandler } from './mediaProtocol';
import { isWithinServeRoots } from './servableMediaPath';

/**
 * Its content in `setUp` is ten bytes in which each digit equals its offset, so an expected body
 * shows directly which range was sent.
 */
const VIDEO = 'media-library/a/original.m4v';
const DEV_SERVER = 'http://localhost:5173';

function setUp() {
  const home = tempFolder();
  const userData = join(home, 'data');
  writeFiles(home, { 'secret.txt': 'secret' });
  writeFiles(userData, {
    [VIDEO]: '0123456789',
    'library.db': 'secret',
    'presets/a.json': 'secret',
    'presets/thumbnails/a b.png': 'png',
  });
  // Both links sit inside a served folder but lead out of it: one to a file beside the data
  // folder, the other to a file within it that is not served.
  symlinkSync(join(home, 'secret.txt'), join(userData, 'media-library/a/out.jpg'));
  symlinkSync(join(userData, 'library.db'), join(userData, 'media-library/a/db.jpg'));

  const media = createMediaProtocolHandler(userData, DEV_SERVER);
  // The fake `fetch` answers with the address it was given, so a test can read from the body which
  // file the handler chose.
  const app = createAppProtocolHandler(userData, '/app/pages', { fetch: async (url) => new Response(url) });

  return {
    userData,
    media: async (path: string, headers = {}) =>
      webResponseOf(await media(new Request(`media://${path}`, { headers }))),
    app: async (path: string) => webResponseOf(await app(new Request(`app://${path}`))),
  };
}

// The query in the first row is dropped, since only host and path name the file. `%2F` survives
// URL parsing and turns into a slash only when decoded, so those rows reach the containment check.
// `media-library/` is refused because a root itself does not count as below it, and the malformed
// `%E0%A4%A` is refused because decoding throws a `URIError`.
it.each([
  ['presets/thumbnails/a%20b.png?v=3', 200],
  ['media-library/a/absent.jpg', 404],
  [`${VIDEO}/below`, 404],
  ['library.db', 403],
  ['presets/a.json', 403],
  ['media-library/', 403],
  ['media-library/a/..%2F..%2Flibrary.db', 403],
  ['media-library/a/..%5C..%5C..%5Csecret.txt', 403],
  ['media-library/a/out.jpg', 403],
  ['media-library/a/db.jpg', 403],
  ['media-library/%E0%A4%A', 403],
  ['/C:/Windows/win.ini', 403],
])('answers %s with %i on both schemes', async (path, status) => {
  const { media, app } = setUp();

  expect([(await media(path)).status, (await app(path)).status]).toEqual([status, status]);
});

it("serves the files of the program's pages, and none beside them", async () => {
  const { app } = setUp();

  expect(await (await app('program/assets/a%20b.woff2')).text()).toBe('file:///app/pages/assets/a%20b.woff2');
  expect((await app('program/..%2Fmain.js')).status).toBe(403);
});

it('serves the address that the bridge builds for the app scheme', async () => {
  const { app, userData } = setUp();

  expect(await (await app(`media/${VIDEO}`)).text()).toBe(pathToFileURL(join(userData, VIDEO)).href);
});

it('compares roots without case only where the file system does', () => {
  const isServed = (target: string, caseInsensitive: boolean) =>
    isWithinServeRoots(target, 'C:\\data', win32, caseInsensitive);

  // The relative path is `presets\Thumbnails\a.png`; lowering its case makes it match the
  // `presets/thumbnails` root.
  expect(isServed('C:\\data\\presets\\Thumbnails\\a.png', true)).toBe(true);
  expect(isServed('C:\\data\\presets\\Thumbnails\\a.png', false)).toBe(false);
  // Between two drives `win32.relative` returns the whole target, so the first segment is `d:` and
  // no root matches.
  expect(isServed('D:\\media-library\\a\\original.png', true)).toBe(false);
});

describe('ranges', () => {
  // A range that cannot be met yields the whole file with 200. `bytes=-5` has no start, which
  // parses to NaN, and `bytes=10-` starts past the last offset, 9. In `bytes=0-2,5-6` the end
  // parses from `2,5` as 2, so only the first range is sent.
  it.each([
    ['bytes=0-', 206, '0123456789', 'bytes 0-9/10'],
    ['bytes=0-2,5-6', 206, '012', 'bytes 0-2/10'],
    ['bytes=7-8', 206, '78', 'bytes 7-8/10'],
    ['bytes=-5', 200, '0123456789', null],
    ['bytes=8-99', 206, '89', 'bytes 8-9/10'],
    ['bytes=10-', 200, '0123456789', null],
    ['items=0-1', 200, '0123456789', null],
  ])('%s', async (Range, status, body, contentRange) => {
    const response = await setUp().media(VIDEO, { Range });
    const headers = ['Content-Type', 'Content-Length', 'Content-Range'].map((name) =>
      response.headers.get(name),
    );

    expect([response.status, await response.text(), ...headers]).toEqual([
      status,
      body,
      'video/mp4',
      String(body.length),
      contentRange,
    ]);
  });

  it('are remembered until the file is rewritten in place', async () => {
    const { media, userData } = setUp();

    const rewriteAndRead = async (content: string, time: number) => {
      writeFiles(userData, { [VIDEO]: content });
      utimesSync(join(userData, VIDEO), time, time);
      return (await media(VIDEO, { Range: 'bytes=0-' })).text();
    };

    // The second read still gives `one`: path, size, time and range end are unchanged, so the
    // cache key is the same. Only the new time in the third makes it miss.
    expect([
      await rewriteAndRead('one', 1),
      await rewriteAndRead('two', 1),
      await rewriteAndRead('new', 2),
    ]).toEqual(['one', 'one', 'new']);
  });
});

it('lets go of a video between two pieces, so that it can be moved while it plays, and mixes no two videos', async () => {
  const { media, userData } = setUp();
  const [item, moved] = [join(userData, 'media-library/a'), join(userData, 'media-library/b')];
  const play = async () => {
    writeFiles(userData, { [VIDEO]: Buffer.alloc(8 * 1024 ** 2) });
    // A start other than 0 bypasses the cache, so this body is read from disk as the player asks
    // for it.
    const player = (await media(VIDEO, { Range: 'bytes=1-' })).body?.getReader();
    await player?.read();
    return player;
  };
  const drain = async (player: Awaited<ReturnType<typeof play>>) => {
    while (!(await player?.read())?.done);
  };

  const beforeMove = await play();
  await renameWithRetry(item, moved);
  // The next piece looks for the file under its old path, which is gone.
  await expect(drain(beforeMove)).rejects.toThrow('ENOENT');

  const beforeReplacement = await play();
  // Puts the first video over the one now playing, so the path exists again but holds another
  // file.
  await renameWithRetry(join(moved, basename(VIDEO)), join(userData, VIDEO));
  await expect(drain(beforeReplacement)).rejects.toThrow('replaced');
});

// `null` is no parsable address and so counts as one of the program's own pages. The foreign
// origin gets no permission header at all.
it.each([
  ['null', '*', null],
  [DEV_SERVER, DEV_SERVER, 'Origin'],
  ['https://elsewhere.test', null, null],
])('lets the origin %s read as %s', async (Origin, allowed, vary) => {
  const { headers } = await setUp().media(VIDEO, { Origin });

  expect([headers.get('Access-Control-Allow-Origin'), headers.get('Vary')]).toEqual([allowed, vary]);
});
