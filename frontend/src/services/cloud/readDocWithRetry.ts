/*
 * Reads one document through the shared database and repeats the read only for failures that
 * `isRetryableCloudError` accepts. Other failures reach the caller at once.
 */
import { sleep } from '@shared/utils/sleep';
import { createRendererLogger } from '@/utils/logger';
import type { CloudDocument } from './CloudDb';
import { getCloudDb } from './cloudClient';
import { isRetryableCloudError } from './cloudErrors';

const RETRY_WAITS_MS = [400, 1200];

const logger = createRendererLogger('AppStore');

/** Reads a document once from the service, with two more tries after a passing failure. */
export async function readDocWithRetry(path: string, label: string): Promise<CloudDocument> {
  for (let attempt = 0; ; attempt += 1) {
    try {
      const db = await getCloudDb();
      // The `await` matters: without it a rejection would bypass the `catch`.
      return await db.readDocument(path);
    } catch (error) {
      if (!isRetryableCloudError(error)) throw error;

      // Attempts 0 and 1 wait 400 and 1200 ms; attempt 2 finds no entry and gives up.
      const wait = RETRY_WAITS_MS[attempt];
      if (wait === undefined) {
        logger.warn('Firestore read failed after retries', { doc: label });
        throw error;
      }
      await sleep(wait);
    }
  }
}
