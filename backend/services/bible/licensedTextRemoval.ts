/*
 * Applies a removal policy to the timeline database and then to the slide library, and logs the
 * count of changes each one returns. Each store has its own guarded step, so a failure in the
 * first does not keep the second from being cleaned.
 */
import type { TimelineDatabase } from '@backend/db/timelineDb/TimelineDatabase';
import type { SlideLibrary } from '@backend/services/library/SlideLibrary';
import { createLogger } from '@backend/utils/logger';
import { coversNothing, type LicensedTextRemovalPolicy } from '@shared/bible/removalPolicy';
import { errorFields } from '@shared/utils/errorName';

const log = createLogger('LicensedTextRemoval');

/** Removes covered text from every file. What cannot be cleaned now is tried again at the next start. */
export function removeLicensedText(
  policy: LicensedTextRemovalPolicy,
  { timeline, slides }: { timeline: TimelineDatabase | null; slides: SlideLibrary | undefined },
): void {
  if (coversNothing(policy)) return;

  clean('timeline', () => {
    const changed = timeline?.removeLicensedText(policy) ?? 0;
    // Only after a real change; an error here is caught and logged like one from the removal
    // itself.
    if (changed > 0) timeline?.createCheckpoint();
    return changed;
  });
  clean('slides', () => slides?.removeLicensedText(policy) ?? 0);
}

function clean(store: string, remove: () => number): void {
  try {
    const changed = remove();
    if (changed > 0) log.info('Removed licensed Bible text', { store, changed });
  } catch (error) {
    log.error('Licensed Bible text could not be removed', { store, ...errorFields(error) });
  }
}
