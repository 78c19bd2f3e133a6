import type { PlainTextSlideData } from '@shared/slides/deck';
import { withoutNulls } from '@shared/utils/withoutNulls';
import { LibraryCache } from './LibraryCache';

const SLIDES_CHANGED_EVENT = 'slides-changed';

interface EditOptions {
  /** The service has the edit already. */
  isFromService?: boolean;
}

/** Every write rejects on failure. */
class SlideLibrary extends LibraryCache<PlainTextSlideData> {
  get(id: string): PlainTextSlideData | null {
    return this.find(id);
  }

  /** Stores a new or changed deck. A deck without an id is given one, in place. */
  async save(deck: PlainTextSlideData, { isFromService = false }: EditOptions = {}): Promise<void> {
    const now = new Date().toISOString();
    deck.id ||= this.generateId();

    const metadata = { ...deck.metadata, createdAt: deck.metadata?.createdAt ?? now, updatedAt: now };
    const stored = this.items.get(deck.id);
    const edited = { ...deck, metadata };
    await this.write(deck.id, edited);
    if (!isFromService) this.announceEdit(stored, edited);
  }

  /** A patch can change neither the id nor the creation time. */
  async update(id: string, patch: Partial<PlainTextSlideData>, options?: EditOptions): Promise<void> {
    const stored = this.items.get(id);
    if (!stored) throw new Error(`Slide not found: ${id}`);

    const metadata = { ...stored.metadata, ...patch.metadata, createdAt: stored.metadata?.createdAt };
    await this.save({ ...stored, ...patch, id, metadata }, options);
  }

  /** For good, not through Recently Deleted. */
  async delete(id: string): Promise<void> {
    if (this.items.has(id)) await this.write(id, undefined);
  }
}

const api = window.slideLibraryAPI;

export const SlideLibraryClient = new SlideLibrary(
  'Slide',
  SLIDES_CHANGED_EVENT,
  api && {
    ...api,
    async readAll() {
      const reply = await api.getAll();
      if (!reply.ok) throw new Error(reply.error);
      return reply.slides.map(withoutNulls);
    },
  },
);
