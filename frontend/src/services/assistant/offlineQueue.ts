import { z } from 'zod';
import { createRendererLogger } from '@/utils/logger';

const MAX_AGE_MS = 24 * 60 * 60_000;

const logger = createRendererLogger('WrennaQueue');
const entriesSchema = z.array(z.object({ text: z.string(), timestamp: z.string() }));
type SavedMessage = z.output<typeof entriesSchema>[number];

const keyOf = (userId: string) => `wrenna-chat-queue-${userId}`;
const isFresh = ({ timestamp }: SavedMessage) => Date.parse(timestamp) > Date.now() - MAX_AGE_MS;

function read(userId: string): SavedMessage[] {
  try {
    return entriesSchema.parse(JSON.parse(localStorage.getItem(keyOf(userId)) ?? '[]'));
  } catch {
    logger.warn('failed to read offline queue');
    return [];
  }
}

function write(userId: string, entries: SavedMessage[]): boolean {
  try {
    if (entries.length > 0) localStorage.setItem(keyOf(userId), JSON.stringify(entries));
    else localStorage.removeItem(keyOf(userId));
    return true;
  } catch {
    logger.warn('failed to write offline queue');
    return false;
  }
}

/** Keeps a message for when there is a network again. Answers whether that worked. */
export function saveForLater(userId: string, text: string): boolean {
  return write(userId, [...read(userId), { text, timestamp: new Date().toISOString() }]);
}

/** Forgets the messages that are a day old, and answers what there was. */
export function dropStaleMessages(userId: string): { fresh: number; stale: number } {
  const all = read(userId);
  const fresh = all.filter(isFresh);
  if (fresh.length < all.length) write(userId, fresh);
  return { fresh: fresh.length, stale: all.length - fresh.length };
}

/** Takes the oldest message out. */
export function takeSavedMessage(userId: string): string | undefined {
  const [next, ...others] = read(userId).filter(isFresh);
  // One that cannot be taken out would be sent again and again.
  return next && write(userId, others) ? next.text : undefined;
}

export const clearOfflineQueue = (userId: string) => void write(userId, []);
