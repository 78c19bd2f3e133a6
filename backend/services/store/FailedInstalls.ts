import { readJsonFileSync } from '@backend/utils/files/readJsonFile';
import { writeFileAtomic } from '@backend/utils/files/writeFileAtomic';
import type { StoreInstallFailure, StoreInstallResult } from '@shared/store/installResult';
import { DAY_MS } from '@shared/utils/durations';
import { errorFields } from '@shared/utils/errorName';
import { z } from 'zod';
import { log } from './storeLog';

/** The fault of the line, the store or the sign-in, and not of the design. */
const PASSING: ReadonlySet<string> = new Set<StoreInstallFailure>([
  'network',
  'server',
  'download',
  'signed_out',
  'called_off',
]);

const failuresSchema = z.record(
  z.string(),
  z.object({
    version: z.string(),
    failedAt: z.number(),
    failure: z.enum(['forbidden', 'not_found', 'integrity', 'uncovered_media', 'import', 'write']),
  }),
);

/** Remembers the versions of designs that could not be installed, which would otherwise be fetched with every pass. */
export class FailedInstalls {
  constructor(private readonly path: string) {}

  /** Why this version is left alone for now. */
  recentFailure(storeId: string, version: string): StoreInstallFailure | undefined {
    const known = this.#read()[storeId];
    const isRecent = known?.version === version && Math.abs(Date.now() - known.failedAt) < DAY_MS;
    return isRecent ? known.failure : undefined;
  }

  async note(storeId: string, version: string, result: StoreInstallResult): Promise<void> {
    const { [storeId]: known, ...others } = this.#read();
    if (result.ok ? !known : PASSING.has(result.failure)) return;

    const failed = result.ok ? {} : { [storeId]: { version, failedAt: Date.now(), failure: result.failure } };
    await writeFileAtomic(this.path, JSON.stringify({ ...others, ...failed })).catch((error: unknown) =>
      log.warn('A failed store install could not be noted', errorFields(error)),
    );
  }

  #read() {
    return readJsonFileSync(this.path, failuresSchema) ?? {};
  }
}
