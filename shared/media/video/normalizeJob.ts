import type { AdjustValues } from '../adjust/adjustValues';
import type { FpsChoice, VideoInfo } from '../manifest';
import type { OutputExpectation } from './normalizeVerification';

export const NORMALIZE_KINDS = ['master', 'proxy720'] as const;

export type NormalizeKind = (typeof NORMALIZE_KINDS)[number];
export type OutputContainer = 'mp4' | 'webm';

/** One job that the library still owes. */
export interface NormalizeWorkItem {
  mediaId: string;
  /** The file whose frames are read: for an unfinished edited copy, the master of its original. */
  relPath: string;
  needs: NormalizeKind;
  fpsChoice: FpsChoice | null;
  derived?: { sourceMediaId: string; adjust: AdjustValues };
}

export interface NormalizeTarget {
  mediaId: string;
  kind: NormalizeKind;
  container: OutputContainer;
}

/** What the page measured of a finished encode. */
export interface NormalizeResult extends OutputExpectation {
  info: VideoInfo;
  container: OutputContainer;
  encoder: 'hardware' | 'software';
  outputFrames: number;
}

export function isOutputContainerFor(kind: NormalizeKind, container: unknown): container is OutputContainer {
  return container === 'mp4' || (container === 'webm' && kind === 'master');
}

/** Where a job's output grows, in the item's folder. No reader takes this name for a master or a proxy. */
export function normalizeTempFileName({ kind, container }: Omit<NormalizeTarget, 'mediaId'>): string {
  return `.normalize-${kind}.${container}`;
}
