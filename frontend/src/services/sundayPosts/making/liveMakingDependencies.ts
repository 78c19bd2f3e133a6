/*
 * Connects the making of posts to the running app: the API calls, the stores, the writer, the
 * drawing and the clock. Most entries hand over an existing function as it is; the others adapt
 * arguments or results to what a run expects. The history of earlier pictures is put together here
 * from the list of posts.
 */
import { currentTeamId, useAccountStore } from '@/stores/account/accountStore';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { isStoryPost } from '@/utils/sundayPosts/records/postIds';
import {
  createSundayPost,
  getSundayPostsSettings,
  listSundayPosts,
  removeSundayPost,
  updateSundayPost,
  uploadSundayPostPicture,
} from '../api/postsApi';
import { ensurePostBackgrounds, listPostBackgrounds } from '../backgrounds/postBackgrounds';
import { currentChurchName } from '../churchName';
import { draftWeekPosts } from '../writing/draftWeekPosts';
import { weekDraftDeps } from '../writing/weekDraftDeps';
import { isWeekBegun, noteWeekBegun } from './begunWeeks';
import type { MakingDependencies, PastPicture } from './MakingDependencies';
import { renderPostPicture } from './renderPostPicture';

const HISTORY_WEEKS = 27;

const logger = createRendererLogger('SundayPostsMaking');

export const churchHasLogo = (): boolean => Boolean(useAccountStore.getState().currentTeam?.logo);

export function liveMakingDependencies(): MakingDependencies {
  // Read once, for the store's actions. Values that may change during a run are read inside their
  // functions instead, as computerServices does.
  const store = useSundayPostsStore.getState();

  return {
    teamId: currentTeamId,
    churchName: currentChurchName,
    churchHasLogo,
    now: Date.now,
    getSettings: getSundayPostsSettings,
    computerServices: () => useUnifiedStore.getState().settings.sundayPostsServiceTimes,
    isWeekBegun,
    noteWeekBegun,
    listServicePosts: async (teamId, serviceId) =>
      (await listSundayPosts(teamId, { serviceId, order: 'desc' })).posts,
    createPost: createSundayPost,
    // Sends the revision of the post it was given as the base of the change, so the caller has to
    // pass the post as last saved.
    updateAltText: (teamId, { id, rev }, altText) => updateSundayPost(teamId, id, { baseRev: rev, altText }),
    uploadPicture: uploadSundayPostPicture,
    removePost: removeSundayPost,
    upsertPost: store.upsertPost,
    dropPost: store.removePost,
    reportProgress: store.setMaking,
    renderPicture: renderPostPicture,
    listBackgrounds: listPostBackgrounds,
    listPastPictures,
    async draftWeek(input) {
      // Both start together, and the draft is handed on only when the backgrounds are done as
      // well, so the planning that follows does not get ahead of them.
      const [draft] = await Promise.all([draftWeekPosts(input, weekDraftDeps()), ensurePostBackgrounds()]);
      return draft;
    },
  };
}

async function listPastPictures(teamId: string): Promise<PastPicture[]> {
  // 27 weeks are 189 days, counted back from now and compared with the day a post is due.
  const dueFrom = new Date(Date.now() - HISTORY_WEEKS * 7 * 86_400_000).toISOString();
  const { posts, truncated } = await listSundayPosts(teamId, { dueFrom, order: 'desc' });
  // A list that was cut short is still used; the newest posts come first, so the oldest are the
  // ones left out.
  if (truncated) {
    logger.warn('Past pictures list was cut short', { posts: posts.length, weeks: HISTORY_WEEKS });
  }

  return posts.flatMap(({ id, serviceId, status, dueAt, design, type, pictureText }) => {
    const dueAtMs = Date.parse(dueAt);
    // Skipped posts do not count as history, and a date that cannot be parsed would upset the
    // sorting by dueAtMs.
    if (status === 'skipped' || Number.isNaN(dueAtMs)) return [];
    // Only a song whose design has titleBold passes its words on as a song line; for other posts
    // the field is left out altogether.
    const songLine = type === 'song' && design?.titleBold ? pictureText : undefined;
    const backgroundId = design?.backgroundId ?? null;
    return [
      { serviceId, isStory: isStoryPost({ id }), backgroundId, dueAtMs, ...(songLine && { songLine }) },
    ];
  });
}
