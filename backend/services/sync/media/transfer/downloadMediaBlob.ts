import { createHash, type Hash } from 'node:crypto';
import { type FileHandle, mkdir, open, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { fetchFromNetwork } from '@backend/services/cloud/apiClient';
import { beginHashWithFile } from '@backend/services/media/item/hashFileSha256';
import { isDiskFullCode } from '@backend/utils/files/findDiskProblem';
import { removeQuietly } from '@backend/utils/files/removeQuietly';
import { renameWithRetry } from '@backend/utils/files/renameWithRetry';
import { errorCode } from '@shared/utils/errorName';
import { createKeyedQueue } from '@shared/utils/keyedQueue';
import { withTimeout } from '@shared/utils/withTimeout';
import { withSyncActivity } from '../../status/syncActivity';
import { partPathOf } from './downloadFolders';

export const DOWNLOAD_IDLE_TIMEOUT_MS = 60_000;

const PARTIAL_CONTENT = 206;
const RANGE_NOT_SATISFIABLE = 416;

interface MediaDownload {
  /** Carries its own permission, so it is never logged. */
  url: string;
  expectedSha256: string;
  destPath: string;
  /** On the same volume as `destPath`. */
  stagingDir: string;
  /** Ends the transfer, which then counts as a failure of the network. */
  signal?: AbortSignal;
}

type DownloadFailure =
  /** No answer, a connection that broke, or one that fell silent. */
  | { reason: 'network' }
  | { reason: 'http_error'; status: number }
  /** `code` is the system's, such as ENOSPC for a full disk. */
  | { reason: 'write_failed'; code: string }
  | { reason: 'hash_mismatch' };

export type MediaDownloadResult = { ok: true; bytes: number } | ({ ok: false } & DownloadFailure);

class FailedDownload extends Error {
  constructor(readonly failure: DownloadFailure) {
    super(failure.reason);
  }
}

/** The beginning of a file, as far as it has arrived. */
interface Part {
  bytes: number;
  hash: Hash;
}

/** Two downloads of the same bytes would write into the same file. */
const inTurn = createKeyedQueue();

/**
 * Brings a file to `destPath`, which it takes only when every byte has arrived and the digest is the expected one. What a
 * broken transfer has brought stays in the staging folder, and the next one asks only for the rest. Throws only when there
 * can be no staging folder.
 */
export async function downloadMediaBlob(download: MediaDownload): Promise<MediaDownloadResult> {
  const { destPath, stagingDir, expectedSha256 } = download;
  await mkdir(stagingDir, { recursive: true });
  const partPath = partPathOf(stagingDir, expectedSha256);

  return inTurn(partPath, () =>
    withSyncActivity(async () => {
      try {
        const bytes = await receiveWhole(download, partPath);
        await onDisk(mkdir(dirname(destPath), { recursive: true }));
        await onDisk(renameWithRetry(partPath, destPath));
        return { ok: true, bytes };
      } catch (error) {
        if (!(error instanceof FailedDownload)) throw error;
        const { failure } = error;
        if (isOfNoUse(failure)) await removeQuietly(partPath);
        return { ok: false, ...failure };
      }
    }),
  );
}

/** Wrong bytes, or those that have taken a disk's last room. */
function isOfNoUse(failure: DownloadFailure): boolean {
  return (
    failure.reason === 'hash_mismatch' || (failure.reason === 'write_failed' && isDiskFullCode(failure.code))
  );
}

async function receiveWhole(download: MediaDownload, partPath: string): Promise<number> {
  const kept = await readPart(partPath);
  const { bytes, hash } = await receive(download, partPath, kept);
  if (hash.digest('hex') === download.expectedSha256) return bytes;

  // What an earlier transfer has left may be at fault, as after a power cut.
  if (!kept) throw new FailedDownload({ reason: 'hash_mismatch' });
  await removeQuietly(partPath);
  return receiveWhole(download, partPath);
}

async function readPart(path: string): Promise<Part | null> {
  const bytes = await stat(path).then(
    ({ size }) => size,
    () => 0,
  );
  return bytes > 0 ? { bytes, hash: await onDisk(beginHashWithFile(path)) } : null;
}

/** Asks for what is missing. */
async function receive({ url, signal }: MediaDownload, partPath: string, kept: Part | null): Promise<Part> {
  const control = new AbortController();
  const signals = signal ? [control.signal, signal] : [control.signal];

  try {
    const response = await overNetwork(
      fetchFromNetwork(url, {
        headers: kept ? { Range: `bytes=${kept.bytes}-` } : {},
        signal: AbortSignal.any(signals),
      }),
    );
    if (kept && response.status === RANGE_NOT_SATISFIABLE) return kept;
    if (!response.ok) throw new FailedDownload({ reason: 'http_error', status: response.status });

    const goesOn = kept && response.status === PARTIAL_CONTENT;
    const part = goesOn ? kept : { bytes: 0, hash: createHash('sha256') };
    await using file = await onDisk(open(partPath, goesOn ? 'a' : 'w'));
    await writeBody(response, file, part);
    // Renamed before it is on the disk, a file may hold only zeros after a power cut.
    await onDisk(file.sync());
    return part;
  } finally {
    control.abort();
  }
}

async function writeBody({ body }: Response, file: FileHandle, part: Part): Promise<void> {
  const reader = body?.getReader();

  while (reader) {
    const { done, value } = await overNetwork(reader.read());
    if (done) return;

    part.hash.update(value);
    part.bytes += value.length;
    await onDisk(file.appendFile(value));
  }
}

function overNetwork<Value>(step: Promise<Value>): Promise<Value> {
  return withTimeout(step, DOWNLOAD_IDLE_TIMEOUT_MS).catch(() => {
    throw new FailedDownload({ reason: 'network' });
  });
}

function onDisk<Value>(step: Promise<Value>): Promise<Value> {
  return step.catch((error: unknown) => {
    throw new FailedDownload({ reason: 'write_failed', code: errorCode(error) });
  });
}
