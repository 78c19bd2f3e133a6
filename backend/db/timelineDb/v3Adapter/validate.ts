/*
 * Checks a timeline and returns its errors with a verdict, which is valid only when the list is
 * empty. It reports to the caller and the log and does not throw on a bad timeline itself.
 */
import { createLogger } from '@backend/utils/logger';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { timelineErrors } from '@shared/timeline/timelineErrors';
import { warnAboutRow } from './warnAboutRow';

const logger = createLogger('V3Adapter');

export function validateV3BeforeSave(timeline: TimelineV3): { valid: boolean; errors: string[] } {
  for (const { id, totalSlides, childIds } of timeline.groups.values()) {
    if (totalSlides === childIds.length) continue;
    // This loop only warns and adds nothing to the errors. All groups share one throttle key.
    warnAboutRow('totalSlides-mismatch', 'Group totalSlides mismatch', {
      groupId: id,
      cached: totalSlides,
      actual: childIds.length,
    });
  }

  const errors = timelineErrors(timeline);
  if (errors.length > 0) logger.error('[VALIDATION] Timeline validation failed:', errors);
  return { valid: errors.length === 0, errors };
}
