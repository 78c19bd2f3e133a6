import { isPresentingLive } from '../live/isPresentingLive';
import { getOpenService } from '../serviceRecord/serviceRecord';
import { isMakingPosts } from './making/makingHolds';

/** When the program may bring up its posts: no service is under way, nothing is shown, and no posts are being made. */
export function isCalmMoment(): boolean {
  return !getOpenService() && !isPresentingLive() && !isMakingPosts();
}
