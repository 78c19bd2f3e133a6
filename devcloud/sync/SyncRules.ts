import { createHash } from 'node:crypto';
import { CLOUD_LIBRARY_PAUSED_CODE, MEDIA_PART_SIZE_BYTES } from '@cloud/sync/limits';
import { Refusal } from '../frame/answers';

/** What support and the church's plan say, by church. */
export class SyncRules {
  /** Churches whose cloud library support has paused. */
  readonly paused = new Set<string>();
  /** Churches whose cloud storage has no room left. */
  readonly full = new Set<string>();
  /** How much room each church has for photos and videos. */
  mediaQuotaBytes = 100 * 1024 ** 3;
  /** How large the parts are in which a file goes up. */
  mediaPartBytes = MEDIA_PART_SIZE_BYTES;

  refuseWhilePaused(teamId: string): void {
    if (this.paused.has(teamId)) throw new Refusal(403, CLOUD_LIBRARY_PAUSED_CODE);
  }
}

export function isHashOf(contentHash: string, body: string): boolean {
  return createHash('sha256').update(body).digest('hex') === contentHash;
}
