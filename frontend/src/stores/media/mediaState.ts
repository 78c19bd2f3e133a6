import type { MediaMetaChange } from '@shared/bridge/media';
import type { AspectBehavior, MediaDisplaySettings } from '@shared/media/displaySettings';
import type { NormalizeState } from '@shared/media/manifest';
import type { MediaItem, MediaType } from '@shared/media/mediaItem';

/** A library item with what the page keeps about it in memory only. */
export interface PageMediaItem extends MediaItem {
  loopVideo?: boolean;
  objectPosition?: string;
}

export type MediaSortKey = 'date' | 'name' | 'type';

export interface MediaListView {
  searchQuery: string;
  filterType: 'all' | MediaType;
  sortBy: MediaSortKey;
}

interface NormalizedMedia {
  mediaId: string;
  relPath?: string;
  ext?: string;
  state: NormalizeState;
  proxyRelPath?: string | null;
}

/** Each change shows at once, and is taken back if it cannot be saved. */
export interface MediaDisplayActions {
  rotateMedia(id: string, direction: 'cw' | 'ccw'): Promise<void>;
  setMediaRotation(id: string, degrees: number): Promise<void>;
  setMediaAspectBehavior(id: string, fit: AspectBehavior): Promise<void>;
  /** Moves settings that an older version kept on a slide onto the item. */
  promoteMediaDisplay(id: string, settings: MediaDisplaySettings): Promise<boolean>;
}

export interface MediaSlice extends MediaListView, MediaDisplayActions {
  items: PageMediaItem[];
  itemsLoaded: boolean;
  /** Items whose file the page has found missing. Listings are not checked against the disk, so this outlasts them. */
  brokenIds: ReadonlySet<string>;
  setBroken(id: string, isBroken: boolean): void;
  loadFromDisk(): Promise<void>;
  addMedia(item: PageMediaItem): void;
  removeMedia(id: string): void;
  removeMultipleMedia(ids: readonly string[]): void;
  updateMedia(id: string, patch: Partial<PageMediaItem>): void;
  clearAllMedia(): void;
  setSearchQuery(searchQuery: string): void;
  setFilterType(filterType: MediaListView['filterType']): void;
  setSortBy(sortBy: MediaSortKey): void;
  setVideoLoopBehavior(id: string, loopVideo: boolean): void;
  setObjectPosition(id: string, objectPosition: string): void;
  getFilteredMedia(): readonly PageMediaItem[];
  getMediaById(id: string): PageMediaItem | undefined;
  getMediaByType(type: MediaType): PageMediaItem[];
  applyThumbnailReady(mediaId: string, thumbRelPath: string): void;
  applyNormalized(change: NormalizedMedia): void;
  applyProxyReady(mediaId: string, proxyRelPath: string): void;
  applyMetaChanged(change: MediaMetaChange): void;
}
