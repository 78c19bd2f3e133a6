/*
 * Writes a service as its body text, then hashes and measures exactly that text, so that neither
 * value can drift from it.
 */
import { type TimelineBody, writeTimelineBody } from '@shared/sync/timeline/canonicalTimeline';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { sha256Hex } from '../sha256Hex';

export interface CanonicalTimeline extends TimelineBody {
  /** Two services are the same exactly when these are. */
  contentHash: string;
  /**
   * Counted in UTF-8, where Ä takes two.
   */
  byteSize: number;
}

export function canonicalizeTimeline(timeline: TimelineV3): CanonicalTimeline {
  const written = writeTimelineBody(timeline);
  return { ...written, contentHash: sha256Hex(written.body), byteSize: Buffer.byteLength(written.body) };
}
