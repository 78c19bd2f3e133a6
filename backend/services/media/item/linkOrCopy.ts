import { link } from 'node:fs/promises';
import { copyFileFlushed } from '@backend/utils/files/copyFileFlushed';
import { removeWithRetry } from '@backend/utils/files/renameWithRetry';
import { createLogger } from '@backend/utils/logger';
import { errorCode } from '@shared/utils/errorName';

const log = createLogger('MediaLibrary');

/** A second name for a file. The two may share their bytes, so either is only ever replaced by a rename. */
export async function linkOrCopy(existingPath: string, newPath: string): Promise<void> {
  await removeWithRetry(newPath);

  try {
    await link(existingPath, newPath);
  } catch (error) {
    // exFAT drives and some network shares have no hard links.
    log.once('derived-video-link-fallback', 'debug', 'Hard link refused; copying the placeholder', {
      code: errorCode(error),
    });
    await copyFileFlushed(existingPath, newPath);
  }
}
