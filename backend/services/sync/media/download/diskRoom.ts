import { statfsSync } from 'node:fs';
import { createLogger } from '@backend/utils/logger';
import { errorFields } from '@shared/utils/errorName';

const logger = createLogger('MediaSyncDownload');

const MIB = 1024 ** 2;

/** What stays free for all else that this computer does. Sunday's service may use most of it. */
const KEPT_FREE_BYTES = { urgent: 256 * MIB, other: 5 * 1024 * MIB };
/** Of a small disk, no more than this is kept free. */
const LARGEST_SHARE = 0.25;

export interface DiskRoom {
  freeBytes: number;
  totalBytes: number;
}

/** Null when the disk does not tell. Then only a failed write shows that it is full. */
export function readDiskRoom(folder: string): DiskRoom | null {
  try {
    const { bavail, blocks, bsize } = statfsSync(folder);
    return blocks > 0 ? { freeBytes: bavail * bsize, totalBytes: blocks * bsize } : null;
  } catch (error) {
    logger.warn('Free space could not be read', errorFields(error));
    return null;
  }
}

export function keptFreeBytesOf({ totalBytes }: DiskRoom, { isUrgent }: { isUrgent: boolean }): number {
  return Math.min(KEPT_FREE_BYTES[isUrgent ? 'urgent' : 'other'], LARGEST_SHARE * totalBytes);
}

export function hasRoomFor(
  { bytes, isUrgent }: { bytes: number; isUrgent: boolean },
  room: DiskRoom | null,
): boolean {
  if (!room || bytes === 0) return true;
  return bytes <= room.freeBytes - keptFreeBytesOf(room, { isUrgent });
}
