/*
 * Gathers videos under a token and plays them in one go. A token is created first, videos are
 * registered under it, and using it removes it from the map, as does its expiry after five
 * seconds.
 */
import { createRendererLogger } from '@/utils/logger';
import { playVideo } from './mediaElements';

const TOKEN_LIFETIME_MS = 5000;

const logger = createRendererLogger('GestureTokens');
const videosByToken = new Map<string, Set<HTMLVideoElement>>();

function expireToken(tokenId: string): void {
  const waiting = videosByToken.get(tokenId)?.size;
  if (waiting) logger.warn(`Token ${tokenId} expired unused (had ${waiting} video(s))`);
  videosByToken.delete(tokenId);
}

/** Collects the videos that one action of the operator brings up, and starts them together. */
export const gestureTokens = {
  createToken(): string {
    const tokenId = `gesture-${Date.now()}-${Math.random()}`;
    videosByToken.set(tokenId, new Set());
    // The timer isn't cleared on use; it then finds no entry and passes without a warning.
    setTimeout(() => expireToken(tokenId), TOKEN_LIFETIME_MS);
    return tokenId;
  },

  registerVideo(tokenId: string, video: HTMLVideoElement): void {
    const videos = videosByToken.get(tokenId);
    // Being a set, it plays a video registered twice just once.
    if (videos) videos.add(video);
    else logger.warn(`Token ${tokenId} not found, cannot register video`);
  },

  /** Plays the token's videos, once. Never rejects. */
  async useToken(tokenId: string): Promise<void> {
    const videos = videosByToken.get(tokenId) ?? [];
    // Removed before the wait, so a second call meanwhile finds nothing to play.
    videosByToken.delete(tokenId);
    await Promise.all([...videos].map(playVideo));
  },
};
