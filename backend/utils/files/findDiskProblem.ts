import { randomBytes, randomUUID } from 'node:crypto';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { DiskProblem } from '@shared/bridge/app';
import { errorCode, errorMessage } from '@shared/utils/errorName';
import { removeQuietly } from './removeQuietly';

/** More than a save needs, and random, so that a disk that compresses must really find the room. */
const PROBE_BYTES = 1024 * 1024;

const PROBLEM_OF_CODE: Partial<Record<string, DiskProblem>> = {
  ENOSPC: 'full',
  EDQUOT: 'full',
  SQLITE_FULL: 'full',
  EROFS: 'read-only',
  EACCES: 'read-only',
  EPERM: 'read-only',
};

const PROBLEM_TEXTS: Record<DiskProblem, string> = {
  full: "This computer's disk is full. Free some space and try again.",
  'read-only': "Orvane isn't allowed to open this file or folder.",
};

const diskProblemOf = (error: unknown) => PROBLEM_OF_CODE[errorCode(error)];

export function isDiskFullCode(code: string): boolean {
  return PROBLEM_OF_CODE[code] === 'full';
}

/** An error as the operator may read it. The system's own text would name codes and internal paths. */
export function failureText(error: unknown): string {
  const problem = diskProblemOf(error);
  return problem ? PROBLEM_TEXTS[problem] : errorMessage(error);
}

/** Tries a write, because free space and permissions as reported tell only half the story. */
export async function findDiskProblem(folder: string): Promise<DiskProblem | null> {
  const path = join(folder, `write-check-${randomUUID()}.tmp`);

  try {
    await writeFile(path, randomBytes(PROBE_BYTES));
    return null;
  } catch (error) {
    return diskProblemOf(error) ?? null;
  } finally {
    await removeQuietly(path);
  }
}
