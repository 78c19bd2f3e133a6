import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { errorCode } from '@shared/utils/errorName';
import { writeFileAtomic } from './files/writeFileAtomic';
import { createLogger } from './logger';

const log = createLogger('MigrationSentinel');

/**
 * Runs `work` at each launch until it has once answered true. The work must be safe to repeat: the
 * process may stop before the marker is written.
 */
export async function runMigrationOnce(
  userDataPath: string,
  name: string,
  work: () => Promise<boolean>,
): Promise<'skipped' | 'incomplete' | 'done'> {
  const marker = join(userDataPath, 'migrations', `${name}.done`);
  if (existsSync(marker)) return 'skipped';
  if (!(await work())) return 'incomplete';

  try {
    await writeFileAtomic(marker, new Date().toISOString());
  } catch (error) {
    log.warn('One-time work finished but its marker could not be written; it will run again', {
      name,
      code: errorCode(error),
    });
  }
  return 'done';
}
