import { stat } from 'node:fs/promises';
import { errorCode } from '@shared/utils/errorName';

/** Follows links, so a dangling one counts as absent. */
export function pathExists(path: string): Promise<boolean> {
  return stat(path).then(
    () => true,
    () => false,
  );
}

/** The failure says that nothing is there, as opposed to that it could not be looked at. */
export function isAbsenceError(error: unknown): boolean {
  return ['ENOENT', 'ENOTDIR'].includes(errorCode(error));
}
