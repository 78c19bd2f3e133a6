/*
 * Reads a package in stages, each of which relies on the one before: list the entries, read the
 * manifest, pair its parts with entries, sniff the first bytes of every part, and only then copy.
 * The entry map made by the listing is handed down the chain, so later stages deal only with
 * names, sizes and storage methods that have already passed. All stages share one open archive,
 * which `readPackage` opens and closes. Failures leave as `PackageFileError` or as errors from the
 * disk.
 */
import { createHash } from 'node:crypto';
import type { Writable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import { crc32 } from 'node:zlib';
import { extOf, PHOTO_EXTENSIONS, VIDEO_EXTENSIONS } from '@shared/media/extensions';
import { isMediaItemManifest, type ManifestPartKind, type MediaItemManifest } from '@shared/media/manifest';
import { isWebpBytes, SNIFF_BYTES, sniffMediaKind } from '@shared/media/mediaByteSniff';
import { errorCode } from '@shared/utils/errorName';
import { parseJsonRecord } from '@shared/utils/parseJsonRecord';
import type { Entry, ZipFile } from 'yauzl';
import {
  MANIFEST_ENTRY,
  MAX_PART_BYTES,
  MIMETYPE_ENTRY,
  PackageFileError,
  packageKindOf,
  partEntryName,
  partsOf,
  throwAsPackageIoError,
} from './packageFormat';

/**
 * A part is named by its lowercase SHA-256 and a short extension, which leaves no room for
 * subfolders, `..` or capitals.
 */
const PART_ENTRY = /^parts\/[0-9a-f]{64}\.[a-z0-9]{2,5}$/;
/**
 * The mimetype, the manifest and at most three parts: master, `proxy720` and poster.
 */
const MAX_ENTRIES = 5;
const MAX_TEXT_BYTES = 64 * 1024;
const STORED = 0;

type Entries = ReadonlyMap<string, Entry>;
type OpenPartSink = (kind: ManifestPartKind, ext: string) => Writable;

/** Nothing may be compressed, so a package never unpacks to more than it weighs. */
async function listEntries(zip: ZipFile): Promise<Entries> {
  // Checked before the loop, so an archive that announces a huge directory is refused without
  // walking through it.
  if (zip.entryCount > MAX_ENTRIES) throw new PackageFileError('bad-entry', 'too many entries');

  const entries = new Map<string, Entry>();

  for await (const entry of zip.eachEntry()) {
    const { fileName, compressionMethod, uncompressedSize } = entry;
    const isText = fileName === MIMETYPE_ENTRY || fileName === MANIFEST_ENTRY;

    // A repeated name is refused too. The map would otherwise keep the last of two entries, while
    // another reader might use the first.
    if (!(isText || PART_ENTRY.test(fileName)) || entries.has(fileName))
      throw new PackageFileError('bad-entry', 'unexpected name');
    if (compressionMethod !== STORED || entry.isEncrypted())
      throw new PackageFileError('bad-entry', 'not stored as it is');
    if (uncompressedSize > (isText ? MAX_TEXT_BYTES : MAX_PART_BYTES))
      throw new PackageFileError('part-too-large');

    entries.set(fileName, entry);
  }

  return entries;
}

/** Empty for an entry that is absent or damaged. */
async function readText(zip: ZipFile, entry: Entry | undefined): Promise<string> {
  if (!entry) return '';

  const bytes = await buffer(await zip.openReadStreamPromise(entry));
  // yauzl does not compare checksums, so it is done here. The whole entry is in memory at this
  // point, which is harmless only because `listEntries` has capped text entries at 64 KiB.
  return crc32(bytes) === entry.crc32 ? bytes.toString('utf8') : '';
}

async function readPackageManifest(zip: ZipFile, entries: Entries): Promise<MediaItemManifest> {
  const manifest = parseJsonRecord(await readText(zip, entries.get(MANIFEST_ENTRY)));
  if (!isMediaItemManifest(manifest)) throw new PackageFileError('bad-manifest');

  // The manifest has to come first, because it decides which mimetype is the right one.
  const mimetype = await readText(zip, entries.get(MIMETYPE_ENTRY));
  if (mimetype !== packageKindOf(manifest).mimetype) throw new PackageFileError('bad-mimetype');

  return manifest;
}

function pairPartsWithEntries(manifest: MediaItemManifest, entries: Entries) {
  const parts = partsOf(manifest).map((part) => {
    const entry = entries.get(partEntryName(part));
    // An absent entry gives `undefined`, which equals no size, so one comparison covers both a
    // missing part and a wrong length.
    if (entry?.uncompressedSize !== part.bytes)
      throw new PackageFileError('part-mismatch', `no entry for ${part.kind}`);

    return { ...part, ext: extOf(part.file), entry };
  });

  // A set, because two parts with the same bytes and extension share one entry and must count
  // once. With a master alone the set holds three names; a fourth entry in the archive is then one
  // that the manifest does not mention.
  const expected = new Set([MIMETYPE_ENTRY, MANIFEST_ENTRY, ...parts.map(partEntryName)]);
  if (entries.size !== expected.size)
    throw new PackageFileError('part-mismatch', 'an entry is not in the manifest');

  return parts;
}

/**
 * The extension and the first bytes must both fit the part's role. A `proxy720` makes sense only
 * beside a video, and the presence of `video` decides whether the master is judged as a photo or
 * as a video.
 */
function isWhatItClaims(
  head: Uint8Array,
  kind: ManifestPartKind,
  ext: string,
  { video }: MediaItemManifest,
): boolean {
  if (kind === 'poster') return isWebpBytes(head);
  if (kind === 'proxy720') return video !== undefined && sniffMediaKind(head) === 'video';
  if (!video) return PHOTO_EXTENSIONS.includes(ext) && sniffMediaKind(head) === 'photo';

  // A Matroska file begins as a WebM does, and may hold a video that needed no conversion.
  const allowWebm = video.alpha === true || ext === 'mkv';
  return VIDEO_EXTENSIONS.includes(ext) && sniffMediaKind(head, { allowWebm }) === 'video';
}

/**
 * Hashes the same chunks that go to the sink, so one pass is enough for any size. `pipeline` waits
 * until the sink has finished and destroys it if reading fails, so a digest is returned only for a
 * complete copy.
 */
async function copyAndDigest(zip: ZipFile, entry: Entry, sink: Writable): Promise<string> {
  const hash = createHash('sha256');

  await pipeline(async function* () {
    for await (const chunk of await zip.openReadStreamPromise(entry)) {
      hash.update(chunk);
      yield chunk;
    }
  }, sink);

  return hash.digest('hex');
}

async function readArchive(zip: ZipFile, openPartSink: OpenPartSink): Promise<MediaItemManifest> {
  const entries = await listEntries(zip);
  const manifest = await readPackageManifest(zip, entries);
  const parts = pairPartsWithEntries(manifest, entries);

  for (const { kind, ext, entry, bytes } of parts) {
    // `end` is exclusive and yauzl refuses one beyond the entry, so a part shorter than
    // `SNIFF_BYTES` is read just to its own length.
    const head = await buffer(await zip.openReadStreamPromise(entry, { end: Math.min(SNIFF_BYTES, bytes) }));
    if (!isWhatItClaims(head, kind, ext, manifest)) throw new PackageFileError('sniff-mismatch', kind);
  }

  // A separate loop, so that no sink is opened until every part has passed the sniff. The digest
  // is known only after the bytes have been delivered, hence the failure that can still come here.
  for (const { kind, ext, entry, sha256 } of parts) {
    const digest = await copyAndDigest(zip, entry, openPartSink(kind, ext));
    if (digest !== sha256) throw new PackageFileError('part-mismatch', `${kind} is damaged`);
  }

  return manifest;
}

/**
 * Checks an untrusted package, and only then streams each part into the sink that the caller opens for it.
 * A part can still prove damaged on the way, so after a failure the sinks hold nothing of worth.
 */
export async function readPackage(path: string, openPartSink: OpenPartSink): Promise<MediaItemManifest> {
  const { openPromise } = await import('yauzl');
  let zip: ZipFile | undefined;

  try {
    // With `autoClose` the file would be closed once the listing ends, before the parts are read.
    // Strict names refuse a backslash instead of turning it into a slash.
    zip = await openPromise(path, { autoClose: false, strictFileNames: true });
    // The `await` matters: without it the `finally` block would close the archive while it is
    // still being read, and the `catch` would see no failure.
    return await readArchive(zip, openPartSink);
  } catch (error) {
    // The archive library's refusals have no code, and their messages quote the file.
    const isFromDisk = /^E[A-Z]+$/.test(errorCode(error));
    // Codes such as `ENOENT` or `ENOSPC` are plain capitals after the E and count as disk errors,
    // whether the archive or a sink raised them. A code with underscores, such as
    // `ERR_STREAM_PREMATURE_CLOSE`, does not match and ends as `bad-archive`.
    if (error instanceof PackageFileError || isFromDisk) throwAsPackageIoError(error);

    throw new PackageFileError('bad-archive');
  } finally {
    zip?.close();
  }
}
