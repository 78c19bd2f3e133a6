/*
 * Shapes the messages to and from the decode worker, where `id` pairs a reply with its request.
 */
import type { CanvasSize } from '@shared/presets/canvas';
import type { MediaFit } from '@shared/presets/node';

export interface DecodeRequest {
  id: number;
  picture: Blob;
  shown: CanvasSize;
  fit: MediaFit;
}

export type DecodeReply = { id: number } & ({ bitmap: ImageBitmap } | { error: string });
