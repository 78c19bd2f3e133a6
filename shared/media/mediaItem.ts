import type { MediaDisplaySettings } from './displaySettings';
import type { MediaOrigin, NormalizeState } from './manifest';

export type MediaType = 'photo' | 'video';

/** What an edited copy was made from. The slider values stay in its manifest. */
export interface DerivedMediaRef {
  mediaId: string;
  recipe: string;
  localOnly?: true;
}

/** One library item as the page sees it. Optional fields are left out, never null. */
export interface MediaItem extends MediaDisplaySettings {
  id: string;
  type: MediaType;
  name: string;
  ext: string;
  /** `media-library/<id>/original.<ext>` */
  relPath: string;
  /** Present only while a valid thumbnail exists. */
  thumbRelPath?: string;
  addedAt: number;
  /** The index still knows the item, but its master is gone. */
  broken?: true;
  origin?: Exclude<MediaOrigin, 'user'>;
  derivedFrom?: DerivedMediaRef;
  videoWidth?: number;
  videoHeight?: number;
  videoFps?: number;
  videoCodec?: string;
  /** Empty for a video without sound; absent until it has been measured. */
  audioCodec?: string;
  durationMs?: number;
  normalizeState?: NormalizeState;
  proxyRelPath?: string;
  alpha?: true;
}
