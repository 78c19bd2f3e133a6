import { z } from 'zod';
import { showSchema } from '../live/show';
import { invoke, push, send } from './contract';

export type PublishResult =
  { ok: true; frameId: string; totalWindows: number; duration: number } | { ok: false; error: string };

export const presentChannels = {
  /** One engine frame for each push. The listener checks it. */
  onFrameBatch: push<unknown>('engine.output_frame_batch'),
  /** The page sees who shows what, and tells of each change. */
  reportShow: send('presentation:show', showSchema.nullable()),
};

export const projectorChannels = {
  /** Does nothing: output windows share the page's stores, presets included. */
  broadcastPresets: invoke('PROJECTOR:BROADCAST_PRESETS', z.unknown()).returns<{ success: true }>(),
};

/** Served by the main process, and published in none of the page's namespaces. */
export const engineChannels = {
  publishFrame: invoke('engine.publishFrame', z.unknown()).returns<PublishResult>(),
  getCurrentFrame: invoke('engine.getCurrentFrame', z.string().default('MAIN')).returns<null>(),
};
