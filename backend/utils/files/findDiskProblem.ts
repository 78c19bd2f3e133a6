import { randomBytes, randomUUID } from 'node:crypto';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { DiskProblem } from '@shared/bridge/app';
import { errorCode } from '@shared/utils/errorName';
import { removeQuietly } from './removeQuietly';

/** More than a save needs, and random, so that a disk that compresses must really find the room. */
const PROBE_BYTES = 1024 * 1024;

const PROBLEM_OF_CODE: Partial<Record<string, DiskProblem>> = {
  ENOSPC: 'full',
  EDQUOT: 'full',
  EROFS: 'read-only',
  EACCES: 'read-only',
  EPERM: 'read-only',
};

/** Tries a write, because free space and permissions as reported tell only half the story. */
export async function findDiskProblem(folder: string): Promise<DiskProblem | null> {
  const path = join(folder, `write-check-${randomUUID()}.tmp`);

  try {
    await writeFile(path, randomBytes(PROBE_BYTES));
    return null;
  } catch (error) {
    return PROBLEM_OF_CODE[errorCode(error)] ?? null;
  } finally {
    await removeQuietly(path);
  }
}
