/*
 * Holds the page's copy of the slides and lets one be patched, while loading, notifying and taking
 * back failed writes are left to `LibraryCache`.
 */
import type { PlainTextSlideData } from '@shared/slides/deck';
import { LibraryCache } from './LibraryCache';

export const SLIDES_CHANGED_EVENT = 'slides-changed';

class SlideLibrary extends LibraryCache<PlainTextSlideData> {
  get(id: string): PlainTextSlideData | null {
    return this.items.get(id) ?? null;
  }

  /** Rejects on failure. A patch can change neither the id nor the creation time. */
  async update(id: string, patch: Partial<PlainTextSlideData>): Promise<void> {
    const stored = this.items.get(id);
    if (!stored) throw new Error(`Slide not found: ${id}`);

    const now = new Date().toISOString();
    // Merged by itself, because spreading the patch below would replace the whole metadata object
    // and lose the fields it doesn't name.
    const metadata = {
      ...stored.metadata,
      ...patch.metadata,
      createdAt: stored.metadata?.createdAt ?? now,
      updatedAt: now,
    };
    await this.store({ ...stored, ...patch, id, metadata });
  }
}

const api = window.slideLibraryAPI;

export const SlideLibraryClient = new SlideLibrary(
  'Slide',
  SLIDES_CHANGED_EVENT,
  api && {
    upsert: api.upsert,
    async readAll() {
      const reply = await api.getAll();
      // The cache knows a failed read only by a rejection.
      if (!reply.ok) throw new Error(reply.error);
      return reply.slides;
    },
  },
);
