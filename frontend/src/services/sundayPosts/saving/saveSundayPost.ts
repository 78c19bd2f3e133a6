import type { SundayPostChange } from '@cloud/sundayPosts';
import { currentTeamId } from '@/stores/account/accountStore';
import { canPostOnItsOwn, useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { isStoryPost } from '@/utils/sundayPosts/records/postIds';
import { saveErrorOf } from '@/utils/sundayPosts/records/SundayPostSaveError';
import { SundayPostsApiError } from '@/utils/sundayPosts/records/SundayPostsApiError';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { missedPostTime } from '@/utils/sundayPosts/times/postingTimes';
import { type PostPicture, updateSundayPost, uploadSundayPostPicture } from '../api/postsApi';

/** What the save did about a time that had passed. */
export type TimeSet = 'now' | 'moved' | null;

const GOING_OUT: readonly SundayPost['status'][] = ['scheduled', 'publishing'];

/** Saves a change of a loaded post as it is. */
export function saveSundayPost(postId: string, change: SundayPostChange): Promise<SundayPost> {
  const { teamId, post } = loadedPost(postId);
  return saveFor(teamId, () => updateSundayPost(teamId, postId, { ...change, baseRev: post.rev }));
}

/** Saves a change. A post that is approved after its time goes out at once, or gets the next free time. */
export async function saveSundayPostTimed(
  postId: string,
  change: SundayPostChange,
  { baseRev }: { baseRev?: number } = {},
): Promise<{ saved: SundayPost; timeSet: TimeSet }> {
  const { teamId, post } = loadedPost(postId);
  const isApproval = change.status === 'scheduled' && !change.dueAt && !change.postNow;
  const time = isApproval ? approvalAnswerFor(post, Date.now()) : ({ answer: 'keep' } as const);

  const saved = await saveFor(teamId, () =>
    updateSundayPost(teamId, postId, {
      ...change,
      ...(time.answer === 'move' && { dueAt: time.dueAt }),
      ...(time.answer === 'now' && { postNow: true }),
      baseRev: baseRev ?? post.rev,
    }),
  );
  return { saved, timeSet: time.answer === 'keep' ? null : time.answer === 'now' ? 'now' : 'moved' };
}

/**
 * Stores a new picture of a loaded post. The picture of a post that has another revision than `baseRev` by now stays, and
 * the answer's revision is the one to base the next change on.
 */
export function saveSundayPostPicture(
  postId: string,
  picture: PostPicture,
  { baseRev }: { baseRev: number },
): Promise<SundayPost> {
  const { teamId } = loadedPost(postId);
  return saveFor(teamId, () => uploadSundayPostPicture(teamId, postId, picture, baseRev));
}

function loadedPost(postId: string): { teamId: string; post: SundayPost } {
  const teamId = currentTeamId();
  if (!teamId) throw new SundayPostsApiError({ status: 0, code: 'NOT_SIGNED_IN' });

  const post = useSundayPostsStore.getState().posts.find(({ id }) => id === postId);
  if (!post) throw new Error('That post is not loaded');
  return { teamId, post };
}

async function saveFor(teamId: string, save: () => Promise<SundayPost>): Promise<SundayPost> {
  try {
    const saved = await save();
    if (teamId === currentTeamId()) useSundayPostsStore.getState().upsertPost(saved);
    return saved;
  } catch (error) {
    throw error instanceof SundayPostsApiError ? saveErrorOf(error) : error;
  }
}

/** What becomes of the time of a post that is approved now. */
function approvalAnswerFor(post: SundayPost, nowMs: number): ReturnType<typeof missedPostTime> {
  const state = useSundayPostsStore.getState();
  const others = state.posts.filter(({ id, status }) => id !== post.id && status !== 'skipped');

  return missedPostTime({
    dueAt: post.dueAt,
    nowMs,
    canPostOnItsOwn: canPostOnItsOwn(state),
    sameKindGoingOutDueAts: others
      .filter((other) => GOING_OUT.includes(other.status) && isStoryPost(other) === isStoryPost(post))
      .map(({ dueAt }) => dueAt),
    otherDueAts: others.map(({ dueAt }) => dueAt),
    timeZone: state.settings?.timeZone ?? null,
    schedule: state.settings?.options.more.schedule ?? null,
  });
}
