/*
 * Runs package export and import against libraries in temporary folders, with each simulated
 * computer owning its own library and `MediaPackageService`. A typical test exports item `v` from
 * one computer, imports the file on another, then checks the reply, the index row and the files on
 * disk together. Hostile packages are built by hand, because the exporter refuses to write them.
 * The export tests cover which destinations are refused, what a failed export leaves behind, and
 * which file name is proposed.
 */
import { createHash } from 'node:crypto';
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import type { MediaItemManifest } from '@shared/media/manifest';
import { strToU8, type Zippable, zipSync } from 'fflate';
import { describe, expect, onTestFinished, test } from 'vitest';
import { readManifest } from '../item/mediaPackage';
import { indexedLibrary, MP4_BYTES, videoBlock, WEBM_BYTES } from '../testing/indexedItems';
import { safeExportBaseName } from './exportDestination';
import { importPackageFile } from './importPackageFile';
import { MediaPackageService } from './MediaPackageService';

const sha256 = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex');
/**
 * The id that an import gives to an item is the first 16 hex digits of its master's SHA-256, so
 * the tests can tell in advance which folder will appear.
 */
const ID = sha256(MP4_BYTES).slice(0, 16);

function computer() {
  const library = indexedLibrary();
  // Only the name of the staging folder itself is left out. The listing is recursive, so a file
  // forgotten inside `.package-import` would still show up and fail the test.
  const leftovers = () =>
    readdirSync(library.root, { recursive: true }).filter((name) => name !== '.package-import');

  return { library, leftovers, packages: new MediaPackageService(library, '1.0.0') };
}

async function computerWithVideo(fields: Partial<MediaItemManifest> = {}) {
  const sender = computer();
  await sender.library.addVideo('v', 'original.mp4', {
    name: 'Loop.mp4',
    video: videoBlock('done'),
    ...fields,
  });

  // The real bytes are written after `addVideo`, because an export measures and sniffs the files
  // on disk and does not rely on what the manifest says about them.
  writeFileSync(join(sender.library.root, 'v', 'original.mp4'), MP4_BYTES);
  writeFileSync(join(sender.library.root, 'v', 'thumb4.webp'), 'RIFF....WEBP'.padEnd(100));
  return sender;
}

async function exported(fields?: Partial<MediaItemManifest>): Promise<string> {
  // The capitals in the extension are deliberate: every test that goes through here also shows
  // that `.OVV` is accepted as a destination.
  const path = join(tempFolder(), 'Loop.OVV');

  await (await computerWithVideo(fields)).packages.export('v', path);
  return path;
}

/** A package made by another tool, which is sound until `changes` say otherwise. */
function handMade(changes: Zippable, master: Uint8Array = MP4_BYTES, ext = 'mp4'): Uint8Array {
  // The size and digest are computed from `master`, so a case that passes other bytes or another
  // `ext` still has consistent sums and gets as far as the content check.
  const part = { file: `original.${ext}`, bytes: master.length, sha256: sha256(master) };
  const manifest = {
    schemaVersion: 1,
    name: 'x',
    origin: 'store',
    parts: { master: part },
    video: videoBlock('done'),
  };

  const entries = {
    mimetype: strToU8('application/vnd.orvane.video'),
    'manifest.json': strToU8(JSON.stringify(manifest)),
    [`parts/${part.sha256}.${ext}`]: master,
  };
  // Level 0 stores the entries uncompressed, as the reader demands. `changes` is spread last, so
  // an entry under an existing name replaces the sound one and a new name is added beside it.
  return zipSync({ ...entries, ...changes }, { level: 0 });
}

test('a converted video finds its item again in the library that it came from', async () => {
  const { library, packages } = await computerWithVideo();
  const path = join(tempFolder(), 'Loop.ovv');
  await packages.export('v', path);
  // The item is called `v`, not by the hash of its bytes, so only the digest recorded in the index
  // can link the package to it.
  library.index?.setSha256('v', sha256(MP4_BYTES));

  expect(await packages.import(path)).toMatchObject({ status: 'duplicate', mediaId: 'v' });
});

describe('importing', () => {
  test('makes an ordinary item that is measured again, and knows it the second time', async () => {
    const video = videoBlock('done');
    video.normalize.fpsChoice = 'keep60';
    // The sender's state is set up to tell apart what travels from what does not: the rotation and
    // the `keep60` choice must arrive, while `derivedFrom` and the finished conversion state must
    // not.
    const path = await exported({
      video,
      derivedFrom: { mediaId: 'a', recipe: 'b', adjust: {} },
      display: { rotation: 90 },
    });
    const { library, packages, leftovers } = computer();

    const reply = await packages.import(path);
    expect(reply).toMatchObject({
      status: 'imported',
      item: { id: ID, name: 'Loop.mp4', rotation: 90, normalizeState: 'pending' },
    });
    expect(library.index.get(ID)).toMatchObject({
      derivedFrom: null,
      thumbRelPath: `media-library/${ID}/thumb4.webp`,
    });
    expect((await readManifest(join(library.root, ID))).video?.normalize.fpsChoice).toBe('keep60');
    expect(library.read(ID, 'original.mp4')).toEqual(MP4_BYTES);

    // The second import of the same file must answer with the existing id and write nothing.
    expect(await packages.import(path)).toEqual({ status: 'duplicate', mediaId: ID });
    // The four names are the item folder and, inside it, the master, the manifest and the
    // thumbnail. A fifth would mean that one of the two imports left something behind.
    expect(leftovers()).toHaveLength(4);
  });

  test('brings back an item that lost its master, as the operator had it', async () => {
    const { library, packages } = computer();
    const { addedAt } = await library.addVideo(ID, 'original.mp4', {
      name: 'Ours.mp4',
      display: { rotation: 180 },
    });
    // Only the master goes. The folder and its manifest stay, so the import has to fill a gap in a
    // known item; the package calls it `Loop.mp4`, but the local name, rotation and `addedAt` win.
    rmSync(join(library.root, ID, 'original.mp4'));

    expect(await packages.import(await exported())).toMatchObject({
      status: 'imported',
      item: { id: ID, name: 'Ours.mp4', rotation: 180, addedAt },
    });
    expect(library.read(ID, 'original.mp4')).toEqual(MP4_BYTES);
  });

  test("believes a package's origin and state only from the store", async () => {
    const [operator, store] = [computer().library, computer().library];
    const path = operator.sourceFile('x.ovv', handMade({}));

    // Two imports of one file run at the same time, and the single row expected below shows that
    // they end as one item. The package claims origin `store` and a finished conversion, and
    // neither claim may survive here.
    await Promise.all([importPackageFile(operator, path), importPackageFile(operator, path)]);
    await importPackageFile(store, path, { origin: 'store', trustNormalizeState: true });

    expect(operator.index.getAll()).toMatchObject([{ origin: 'user', normalizeState: 'pending' }]);
    expect(store.index.getAll()).toMatchObject([{ origin: 'store', normalizeState: 'done' }]);
  });

  // Each case breaks one rule and names the code of the check that must catch it. The order of
  // checks matters: the bomb is 20,000,000 bytes, far above the limit for text, yet it answers
  // `bad-entry` because compression is refused before size is looked at. The `../x` name is turned
  // down by the archive library itself, hence `bad-archive`. The unlisted part has a well-formed
  // name and only fails when the entries are counted against the manifest.
  test.each<[string, string, Uint8Array]>([
    ['no archive', 'bad-archive', MP4_BYTES],
    ['half an archive', 'bad-archive', handMade({}).subarray(0, 300)],
    ['a way out of the folder', 'bad-archive', handMade({ '../x': MP4_BYTES })],
    ['a stray file', 'bad-entry', handMade({ 'run.sh': MP4_BYTES })],
    ['a bomb', 'bad-entry', handMade({ 'manifest.json': [new Uint8Array(20_000_000), { level: 1 }] })],
    ['no manifest', 'bad-manifest', handMade({ 'manifest.json': strToU8('{}') })],
    ['another kind', 'bad-mimetype', handMade({ mimetype: strToU8('application/epub+zip') })],
    ['an unlisted part', 'part-mismatch', handMade({ [`parts/${sha256(WEBM_BYTES)}.mp4`]: WEBM_BYTES })],
    ['an opaque WebM', 'sniff-mismatch', handMade({}, WEBM_BYTES, 'webm')],
    ['a program', 'sniff-mismatch', handMade({}, MP4_BYTES, 'exe')],
  ])('rejects %s and leaves nothing', async (_what, code, bytes) => {
    const { library, packages, leftovers } = computer();

    expect(await packages.import(library.sourceFile('x.ovv', bytes))).toEqual({ status: 'rejected', code });
    // Both halves are needed: no file may stay in the library folder, and no row in the index.
    expect([leftovers(), library.index.getAll()]).toEqual([[], []]);
  });

  // The three texts lie in different places, so different checks have to notice: the name is in
  // the manifest, which a CRC guards, and `WEBP` is in the thumbnail's signature. Only the status
  // is compared, since the codes differ.
  test.each(['Loop.mp4', 'the frames', 'WEBP'])(
    'rejects a package with one flipped byte in "%s"',
    async (text) => {
      const { library, packages, leftovers } = computer();
      const bytes = readFileSync(await exported());
      const position = bytes.indexOf(text);
      // XOR with 1 changes the lowest bit of one byte, so the length and all offsets in the
      // archive stay right and only a check of the content can tell.
      bytes.writeUInt8(bytes.readUInt8(position) ^ 1, position);

      expect(await packages.import(library.sourceFile('x.ovv', bytes))).toMatchObject({ status: 'rejected' });
      expect(leftovers()).toEqual([]);
    },
  );
});

describe('exporting', () => {
  test('refuses the data folder however it is reached, and whatever is no place for a package', async () => {
    const { library, packages } = await computerWithVideo();
    const elsewhere = tempFolder();
    symlinkSync(library.userData, join(elsewhere, 'shortcut'), 'junction');
    mkdirSync(join(elsewhere, 'folder.ovv'));

    // A link that leads into the data folder, a directory with a fitting name, and a wrong
    // extension. The loop adds a relative path and a path directly inside the library.
    const inElsewhere = ['shortcut/x.ovv', 'folder.ovv', 'x.ovi'].map((name) => join(elsewhere, name));
    for (const path of [...inElsewhere, 'x.ovv', join(library.root, 'x.ovv')]) {
      await expect(packages.export('v', path), path).rejects.toThrow('Invalid destination path');
    }
  });

  test('refuses the data folder in other letter case, which on most disks is the same folder', async () => {
    const { library, packages } = await computerWithVideo();
    const shouted = join(dirname(library.userData), basename(library.userData).toUpperCase());
    // Where letter case counts, the folder does not exist yet and is made for the test. Where it
    // does not, this is the data folder itself, so the cleanup is registered only for a folder
    // that the test created.
    if (!existsSync(shouted)) {
      mkdirSync(shouted);
      onTestFinished(() => rmSync(shouted, { recursive: true }));
    }

    await expect(packages.export('v', join(shouted, 'x.ovv'))).rejects.toThrow('Invalid destination path');
  });

  // The cases fail at different depths. The last one gets furthest: `thumb4.webp` exists, so it is
  // measured and written as the master, and only the read-back notices that it is no video.
  test.each<[string, Partial<MediaItemManifest>]>([
    ['not-settled', { video: videoBlock('pending') }],
    ['This media cannot be exported', { origin: 'store' }],
    ['missing-part', { parts: { master: { file: 'original.mov', bytes: 1, sha256: null } } }],
    ['sniff-mismatch', { parts: { master: { file: 'thumb4.webp', bytes: 1, sha256: null } } }],
  ])('that fails with "%s" leaves the old file as it was', async (message, fields) => {
    const { packages } = await computerWithVideo(fields);
    const folder = tempFolder();
    writeFileSync(join(folder, 'x.ovv'), 'last week');

    await expect(packages.export('v', join(folder, 'x.ovv'))).rejects.toThrow(message);
    // The listing proves that no temporary file stays beside the destination, and the text proves
    // that the earlier package was not touched.
    expect([readdirSync(folder), readFileSync(join(folder, 'x.ovv'), 'utf8')]).toEqual([
      ['x.ovv'],
      'last week',
    ]);
  });

  // The dot in `9.30 service` must not be taken for the start of an extension. 79 letters and a
  // space make 80 characters, and the result must not end in that space. `Con` is a reserved
  // device name on Windows even with an extension, so the fallback `id` is used, as it is when
  // nothing usable remains.
  test.each([
    ['Sunday 9.30 service', 'Sunday 9.30 service'],
    ['../A/B: why?.mp4', 'A B why'],
    [`${'a'.repeat(79)} and more`, 'a'.repeat(79)],
    ['Con.backup', 'id'],
    ['...\n', 'id'],
  ])('proposes for %j the name %j', (name, expected) => {
    expect(safeExportBaseName(name, 'id')).toBe(expected);
  });
});
