import { isShowUnderWay } from '../live/show';
import { getOpenService } from '../serviceRecord/serviceRecord';
import { isMakingPosts } from './making/makingHolds';

/** When the program may bring up its posts: no service is recorded, no show is under way, and no posts are being made. */
export function isCalmMoment(): boolean {
  return !getOpenService() && !isShowUnderWay() && !isMakingPosts();
}
