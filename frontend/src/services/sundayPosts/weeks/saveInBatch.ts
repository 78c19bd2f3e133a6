import type { SundayPostChange } from '@cloud/sundayPosts';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { createRendererLogger } from '@/utils/logger';
import { SundayPostSaveError } from '@/utils/sundayPosts/records/SundayPostSaveError';
import { isPostGone } from '@/utils/sundayPosts/records/SundayPostsApiError';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { isOpenPost } from '@/utils/sundayPosts/weeks/weekApproval';
import { apiErrorFields, refreshSundayPosts } from '../loading/loadSundayPosts';
import { saveSundayPostTimed, type TimeSet } from '../saving/saveSundayPost';

type Step =
  | { outcome: 'saved'; saved: SundayPost; timeSet: TimeSet }
  /** Somebody else has seen to it, or must first. */
  | { outcome: 'left'; needsLook: boolean }
  | { outcome: 'stopped'; reason: 'changed-elsewhere' | 'failed' };

interface Batch {
  /** Names it in the log. */
  action: string;
  /** Whether a post can still be changed like this. */
  isOpen?(post: SundayPost): boolean;
}

const logger = createRendererLogger('SundayPostsWeek');

const heldPost = (id: string) => useSundayPostsStore.getState().posts.find((post) => post.id === id);

/** Changes one post of several, provided that it is still as the operator saw it. */
export async function saveInBatch(
  post: SundayPost,
  change: SundayPostChange,
  { action, isOpen = isOpenPost }: Batch,
): Promise<Step> {
  const current = heldPost(post.id);
  if (!current || !isOpen(current)) return { outcome: 'left', needsLook: false };
  if (current.rev !== post.rev) return { outcome: 'left', needsLook: current.status !== change.status };

  try {
    return { outcome: 'saved', ...(await saveSundayPostTimed(post.id, change, { baseRev: post.rev })) };
  } catch (error) {
    const code = error instanceof SundayPostSaveError ? error.code : null;
    logger.warn('A post of a week was not changed', { action, code, ...apiErrorFields(error) });
    if (code === null && !isPostGone(error)) return { outcome: 'stopped', reason: 'failed' };

    await refreshSundayPosts();
    const newest = heldPost(post.id);
    // Two people may approve the same week at once.
    const isDone = !newest || !isOpen(newest) || newest.status === change.status;
    return { outcome: 'left', needsLook: !isDone };
  }
}
