import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { readJsonFileSync } from '@backend/utils/files/readJsonFile';
import { createLogger } from '@backend/utils/logger';
import { errorFields } from '@shared/utils/errorName';
import { z } from 'zod';

const markerSchema = z.object({ version: z.string(), attemptedAt: z.number() });

const log = createLogger('AutoUpdate');

/** Remembers which version a launch tried to install by itself, so that an install that fails is not tried for ever. */
export class InstallAttempt {
  private readonly path: string;
  /** Of an earlier launch, after which the program is still the old one. */
  readonly failedVersion: string | null;

  constructor(userData: string, runningVersion: string) {
    this.path = join(userData, '.update-install-attempt');
    const version = readJsonFileSync(this.path, markerSchema)?.version ?? null;

    this.failedVersion = version === runningVersion ? null : version;
    if (this.failedVersion === null) this.clear();
    else log.info('An earlier launch could not install this version', version);
  }

  /** Answers false where it cannot be remembered; then it must not be tried. */
  note(version: string): boolean {
    try {
      writeFileSync(this.path, JSON.stringify({ version, attemptedAt: Date.now() }));
      return true;
    } catch (error) {
      log.error('The install attempt cannot be noted, so there is none', errorFields(error));
      return false;
    }
  }

  private clear(): void {
    try {
      rmSync(this.path, { force: true });
    } catch (error) {
      log.error('The note of an install attempt cannot be removed', errorFields(error));
    }
  }
}
