import { type FileHandle, open } from 'node:fs/promises';
import type { SyncError } from '../../transport/syncError';
import type { MediaContext } from '../engine/MediaContext';
import type { UploadSession } from './UploadSessions';

interface OpenUpload {
  partSizeBytes: number;
  parts: readonly { partNumber: number; url: string }[];
}

interface OwedPart {
  partNumber: number;
  url: string;
  start: number;
  length: number;
}

/** `held`: a show has begun, the network has gone, or the service needs another file. */
export type PartsOutcome = 'sent' | 'held' | SyncError;

/** The parts that the cloud does not have yet, with their places in the file. */
export function planParts(
  { partSizeBytes, parts }: OpenUpload,
  fileSize: number,
  etags: UploadSession['etags'],
): OwedPart[] {
  return parts
    .filter(({ partNumber }) => !etags[partNumber])
    .sort((a, b) => a.partNumber - b.partNumber)
    .map(({ partNumber, url }) => {
      const start = (partNumber - 1) * partSizeBytes;
      return { partNumber, url, start, length: Math.min(partSizeBytes, fileSize - start) };
    })
    .filter(({ length }) => length > 0);
}

/** Sends what is owed, and notes each part at once: after a crash only the rest has to go up. */
export async function sendParts(
  ctx: Pick<MediaContext, 'transport' | 'sessions'>,
  file: { localId: string; path: string; contentType: string; mayGoOn(): boolean },
  session: UploadSession,
  owed: readonly OwedPart[],
): Promise<PartsOutcome> {
  await using handle = await open(file.path);
  // One buffer for all parts: garbage of this size would stall the main process.
  const buffer = Buffer.allocUnsafe(Math.max(0, ...owed.map(({ length }) => length)));

  for (const { partNumber, url, start, length } of owed) {
    if (!file.mayGoOn()) return 'held';

    const body = buffer.subarray(0, length);
    await readFully(handle, body, start);
    const sent = await ctx.transport.putMediaPart({ url, body, contentType: file.contentType });
    if (!sent.ok) return sent.error;

    session.etags[partNumber] = sent.data;
    await ctx.sessions.write(file.localId, session);
  }
  return 'sent';
}

async function readFully(file: FileHandle, target: Buffer, start: number): Promise<void> {
  let filled = 0;
  while (filled < target.length) {
    const { bytesRead } = await file.read(target, filled, target.length - filled, start + filled);
    if (bytesRead === 0) throw new Error('The file is shorter than it was');
    filled += bytesRead;
  }
}
