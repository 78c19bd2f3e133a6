import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { readJsonFileSync } from '@backend/utils/files/readJsonFile';
import { removeWithRetrySync } from '@backend/utils/files/renameWithRetry';
import { createLogger } from '@backend/utils/logger';
import { errorFields } from '@shared/utils/errorName';
import { z } from 'zod';

const markerSchema = z.object({ version: z.string(), attemptedAt: z.number() });

/** The operator still waits for the new version, and is told that this is the old one. */
const JUST_NOW_MS = 10 * 60_000;

const log = createLogger('AutoUpdate');

/** Remembers which version was to be installed, so that an install that fails is told, and not tried by itself for ever. */
export class InstallAttempt {
  private readonly path: string;
  private readonly failed: z.infer<typeof markerSchema> | null;

  constructor(userData: string, runningVersion: string) {
    this.path = join(userData, '.update-install-attempt');
    const marker = readJsonFileSync(this.path, markerSchema);

    this.failed = marker && marker.version !== runningVersion ? marker : null;
    if (this.failed) log.info('An earlier run could not install this version', this.failed.version);
    else this.clear();
  }

  /** Whether an earlier run tried this version, after which the program is still the old one. */
  hasFailed(version: string): boolean {
    return this.failed?.version === version;
  }

  hasJustFailed(version: string): boolean {
    return this.hasFailed(version) && Date.now() - (this.failed?.attemptedAt ?? 0) < JUST_NOW_MS;
  }

  /** Answers false where it cannot be remembered; then it must not be tried unasked. */
  note(version: string): boolean {
    try {
      writeFileSync(this.path, JSON.stringify({ version, attemptedAt: Date.now() }));
      return true;
    } catch (error) {
      log.error('The install attempt cannot be noted', errorFields(error));
      return false;
    }
  }

  private clear(): void {
    try {
      removeWithRetrySync(this.path);
    } catch (error) {
      log.error('The note of an install attempt cannot be removed', errorFields(error));
    }
  }
}
