/*
 * Serves presets by id from memory, with an answer that depends on the age of the copy: a fresh
 * one is returned as it is, an older one is returned while a new fetch runs, and beyond that the
 * caller waits for the fetch. Built-in and pass-through ids skip all this and are read from the
 * preset store. The subscription at the end pushes store changes into the cache, so an edit
 * replaces the cached copy.
 */
import { isBuiltInPresetId } from '@shared/presets/builtIn/builtInIds';
import type { PresetDocument } from '@shared/presets/document';
import { MEDIA_PASSTHROUGH_PRESET_ID } from '@shared/timeline/slide';
import { LRUCache } from 'lru-cache';
import { fetchPreset } from './loadingActions';
import { changedPresetIds } from './presetState';
import { usePresetStore } from './presetStore';

const MAX_PRESETS = 50;
const FRESH_MS = 5 * 60_000;
/**
 * Counted on top of the fresh period, so a copy is served stale from 5 up to 15 minutes of age.
 */
const STALE_WHILE_REVALIDATE_MS = 10 * 60_000;
const FAILED_LOOKUP_TTL_MS = 30_000;

/** Presets for readers that want one at once and can live with a slightly old copy, such as thumbnails. */
export class UnifiedPresetCache {
  private readonly entries = new LRUCache<string, { preset: PresetDocument; storedAt: number }>({
    max: MAX_PRESETS,
  });
  /**
   * Also tells whether a running fetch still counts: once its promise is removed or replaced here,
   * its result is no longer stored.
   */
  private readonly pendingRequests = new Map<string, Promise<PresetDocument | null>>();
  private readonly failedAt = new Map<string, number>();

  /** Never rejects. */
  async get(id: string): Promise<PresetDocument | null> {
    if (id === MEDIA_PASSTHROUGH_PRESET_ID || isBuiltInPresetId(id))
      return usePresetStore.getState().getPreset(id);

    const entry = this.entries.get(id);
    const age = entry ? Date.now() - entry.storedAt : Number.POSITIVE_INFINITY;
    if (entry && age < FRESH_MS) return entry.preset;

    const fetching = this.fetch(id);
    // A copy 7 minutes old is returned at once and the fetch renews it for later readers; at 16
    // minutes the caller gets the fetch itself.
    return entry && age < FRESH_MS + STALE_WHILE_REVALIDATE_MS ? entry.preset : fetching;
  }

  invalidate(id: string): void {
    this.entries.delete(id);
    this.pendingRequests.delete(id);
  }

  clear(): void {
    this.entries.clear();
    this.pendingRequests.clear();
    this.failedAt.clear();
  }

  /** Takes a newer copy than the library may have yet: an edit is shown before it is saved. */
  put(id: string, preset: PresetDocument): void {
    this.pendingRequests.delete(id);
    this.entries.set(id, { preset, storedAt: Date.now() });
  }

  private fetch(id: string): Promise<PresetDocument | null> {
    if (Date.now() - (this.failedAt.get(id) ?? Number.NEGATIVE_INFINITY) < FAILED_LOOKUP_TTL_MS)
      return Promise.resolve(null);

    const pending = this.pendingRequests.get(id);
    if (pending) return pending;

    const request = fetchPreset(id).then((preset) => {
      // An edit or invalidation during the fetch has removed this promise from the map. Those who
      // wait still get the answer, but storing it would overwrite the newer copy.
      const wasSuperseded = this.pendingRequests.get(id) !== request;
      if (wasSuperseded) return preset;

      this.pendingRequests.delete(id);
      if (preset) this.put(id, preset);
      else this.failedAt.set(id, Date.now());
      return preset;
    });
    this.pendingRequests.set(id, request);
    return request;
  }
}

export const unifiedPresetCache = new UnifiedPresetCache();

usePresetStore.subscribe((state, previous) => {
  for (const id of changedPresetIds(state, previous)) {
    const preset = state.presetCache.get(id);
    if (preset) unifiedPresetCache.put(id, preset);
    else unifiedPresetCache.invalidate(id);
  }
});
