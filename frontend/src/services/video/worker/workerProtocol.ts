import type { MediaRange } from '@shared/bridge/mediaNormalize';
import type { AdjustValues } from '@shared/media/adjust/adjustValues';
import type { NormalizeKind, OutputContainer } from '@shared/media/video/normalizeJob';
import type { EncoderChoice } from '../encoderSupport';

export interface NormalizeWorkerJob {
  kind: NormalizeKind;
  width: number;
  height: number;
  /** Null keeps the source's timing. */
  frameRate: number | null;
  bitrateBps: number;
  hardwareAcceleration: EncoderChoice['hardwareAcceleration'];
  /** VP9 and Opus in WebM, where the default is H.264 and AAC in MP4. */
  alpha: boolean;
  adjust?: AdjustValues;
}

export type NormalizeWorkerIn =
  | { type: 'start'; job: NormalizeWorkerJob }
  /** The chunk is stored, and the next may follow. */
  | { type: 'ack'; id: number }
  | { type: 'read-result'; id: number; range: MediaRange | null }
  | { type: 'pause' | 'resume' };

export type NormalizeWorkerOut =
  | { type: 'chunk'; id: number; bytes: Uint8Array<ArrayBuffer>; position: number }
  | { type: 'read'; id: number; start: number; end: number }
  | { type: 'progress'; fraction: number }
  | { type: 'done' }
  | { type: 'error'; reason: string };

export function containerOf({ alpha }: Pick<NormalizeWorkerJob, 'alpha'>): OutputContainer {
  return alpha ? 'webm' : 'mp4';
}
