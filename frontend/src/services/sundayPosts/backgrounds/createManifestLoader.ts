/*
 * Decides when the backgrounds manifest is fetched again, and keeps simultaneous callers to one
 * read. The returned function shares its state through the closure: the read in progress and the
 * times of the last success and the last failure. A failed or malformed read is logged and leaves
 * what was applied earlier in place.
 */
import { errorFields } from '@shared/utils/errorName';
import { createRendererLogger } from '@/utils/logger';
import {
  type BackgroundsManifest,
  parseBackgroundsManifest,
} from '@/utils/sundayPosts/picture/backgroundsManifest';

const FRESH_MS = 6 * 3_600_000;
const RETRY_AFTER_MS = 60_000;

interface ManifestSource {
  now(): number;
  isOnline(): Promise<boolean>;
  fetchManifest(): Promise<unknown>;
  apply(manifest: BackgroundsManifest): void;
}

const logger = createRendererLogger('PostBackgrounds');

/** Reads the manifest when it is called for and due. Those who call meanwhile wait for the same read. */
export function createManifestLoader({
  now,
  isOnline,
  fetchManifest,
  apply,
}: ManifestSource): () => Promise<void> {
  let loading: Promise<void> | null = null;
  // Minus infinity makes the elapsed time infinite, so the first call is due without a special
  // case.
  let loadedAt = Number.NEGATIVE_INFINITY;
  let failedAt = Number.NEGATIVE_INFINITY;

  async function load(): Promise<void> {
    // Being offline is not recorded as a failure, so the next call may try again without waiting a
    // minute.
    if (!(await isOnline())) return;

    let document: unknown;
    try {
      document = await fetchManifest();
    } catch (error) {
      failedAt = now();
      return logger.warn('Post backgrounds manifest could not be fetched', errorFields(error));
    }

    const read = parseBackgroundsManifest(document);
    if (!read) {
      failedAt = now();
      return logger.warn('Post backgrounds manifest was rejected as malformed');
    }
    if (read.rejected.length > 0) {
      const message = 'Post backgrounds manifest entries were left out as malformed';
      logger.warn(message, { count: read.rejected.length, ids: read.rejected });
    }
    loadedAt = now();
    apply(read.manifest);
  }

  return async () => {
    // Both waits must be over. If a manifest loaded at 0:00 and a read failed at 6:00, the next is
    // due at 6:01.
    const isDue = now() - loadedAt >= FRESH_MS && now() - failedAt >= RETRY_AFTER_MS;
    if (!loading && !isDue) return;

    // Nothing is awaited between the check and this assignment, so two callers cannot both start a
    // read. `finally` clears it after a failure too, or later calls would be handed the finished
    // promise.
    loading ??= load().finally(() => {
      loading = null;
    });
    return loading;
  };
}
