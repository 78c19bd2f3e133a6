import { notifyError } from '@/stores/notifications/notify';
import { CONNECTION_HINT } from '@/utils/sundayPosts/wording/postLooks';
import { setSundayPostsPaused } from './savePostsSettings';

/** Holds everything back that would go out, or lets it go again. The operator is told when that fails. */
export async function holdPosts(isPaused: boolean): Promise<void> {
  try {
    await setSundayPostsPaused(isPaused);
  } catch {
    notifyError(`Couldn't ${isPaused ? 'pause' : 'resume'} posts`, CONNECTION_HINT);
  }
}
