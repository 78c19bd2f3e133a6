import { createHash } from 'node:crypto';
import { type FileHandle, mkdir, open } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { fetchFromNetwork } from '@backend/services/cloud/apiClient';
import { removeQuietly } from '@backend/utils/files/removeQuietly';
import { renameWithRetry } from '@backend/utils/files/renameWithRetry';
import { errorCode } from '@shared/utils/errorName';
import { createKeyedQueue } from '@shared/utils/keyedQueue';
import { withTimeout } from '@shared/utils/withTimeout';
import { withSyncActivity } from '../../status/syncActivity';

export const DOWNLOAD_IDLE_TIMEOUT_MS = 60_000;

interface MediaDownload {
  /** Carries its own permission, so it is never logged. */
  url: string;
  expectedSha256: string;
  destPath: string;
  /** On the same volume as `destPath`. */
  stagingDir: string;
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

/** Two downloads to one place would write into the same file. */
const inTurn = createKeyedQueue();

/**
 * Brings a file to `destPath`, which it takes only when every byte has arrived and the digest is the expected one. A
 * failure leaves nothing behind. Throws only when there can be no staging folder.
 */
export async function downloadMediaBlob(download: MediaDownload): Promise<MediaDownloadResult> {
  const { destPath, stagingDir, expectedSha256 } = download;
  await mkdir(stagingDir, { recursive: true });
  const partPath = join(stagingDir, `${basename(dirname(destPath))}.part`);

  return inTurn(partPath, () =>
    withSyncActivity(async () => {
      try {
        const { bytes, sha256 } = await receive(download.url, partPath);
        if (sha256 !== expectedSha256) throw new FailedDownload({ reason: 'hash_mismatch' });

        await onDisk(mkdir(dirname(destPath), { recursive: true }));
        await onDisk(renameWithRetry(partPath, destPath));
        return { ok: true, bytes };
      } catch (error) {
        await removeQuietly(partPath);
        if (error instanceof FailedDownload) return { ok: false, ...error.failure };
        throw error;
      }
    }),
  );
}

async function receive(url: string, partPath: string): Promise<{ bytes: number; sha256: string }> {
  const control = new AbortController();
  const file = await onDisk(open(partPath, 'w'));

  try {
    const response = await overNetwork(fetchFromNetwork(url, { signal: control.signal }));
    if (!response.ok) throw new FailedDownload({ reason: 'http_error', status: response.status });

    const received = await writeBody(response, file);
    // Renamed before it is on the disk, a file may hold only zeros after a power cut.
    await onDisk(file.sync());
    return received;
  } finally {
    control.abort();
    await file.close();
  }
}

async function writeBody({ body }: Response, file: FileHandle): Promise<{ bytes: number; sha256: string }> {
  const hash = createHash('sha256');
  const reader = body?.getReader();
  let bytes = 0;

  while (reader) {
    const { done, value } = await overNetwork(reader.read());
    if (done) break;

    hash.update(value);
    bytes += value.length;
    await onDisk(file.appendFile(value));
  }
  return { bytes, sha256: hash.digest('hex') };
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
