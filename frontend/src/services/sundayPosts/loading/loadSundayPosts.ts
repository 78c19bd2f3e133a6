import { currentTeamId } from '@/stores/account/accountStore';
import { newerPost, useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { createRendererLogger } from '@/utils/logger';
import { SundayPostsApiError } from '@/utils/sundayPosts/records/SundayPostsApiError';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { getSundayPostsSettings, listSundayPosts } from '../api/postsApi';

const DAY_MS = 86_400_000;
const POSTS_LOOK_BACK_DAYS = 14;
const HISTORY_DAYS = 189;
/** The older posts hardly change, so they are read again only after this long. */
const HISTORY_FRESH_MS = 600_000;

const NO_CHURCH_TEXT = 'Sign in with your church to see its posts.';
const LOAD_ERROR_TEXT = "Couldn't load your posts. Check your internet connection and try again.";

const logger = createRendererLogger('SundayPosts');

let refreshes = 0;
let settingsSaves = 0;

/** A refresh that is under way must not bring back the settings from before a save. */
export function noteSettingsSaved(): void {
  settingsSaves += 1;
}

/** Reads the church's settings and posts into the store. Only the newest call writes, and only for the church it asked for. */
export async function refreshSundayPosts(): Promise<void> {
  const store = useSundayPostsStore.getState();
  const teamId = currentTeamId();
  if (!teamId) return store.setLoadError(NO_CHURCH_TEXT);

  refreshes += 1;
  const [refresh, savesBefore] = [refreshes, settingsSaves];
  const isCurrent = () => refresh === refreshes && teamId === currentTeamId();
  store.setLoading(true);
  store.setLoadError(null);

  const now = Date.now();
  const lookBack = new Date(now - POSTS_LOOK_BACK_DAYS * DAY_MS).toISOString();
  const isHistoryDue = store.historyReadAt === null || now - store.historyReadAt >= HISTORY_FRESH_MS;

  try {
    const [settings, upcoming, history] = await Promise.all([
      getSundayPostsSettings(teamId),
      listSundayPosts(teamId, { dueFrom: lookBack, order: 'asc' }),
      isHistoryDue ? readHistory(teamId, now, lookBack) : null,
    ]);
    if (!isCurrent()) return;

    if (settingsSaves === savesBefore) store.setSettings(settings);
    if (isHistoryDue) store.setHistoryReadAt(history && now);

    // The store is emptied as soon as the church changes, so these are this church's.
    const held = useSundayPostsStore.getState().posts;
    const older = history ?? held.filter(({ dueAt }) => Date.parse(dueAt) < Date.parse(lookBack));
    store.setPosts(mergePosts(upcoming.posts, older, held));
  } catch (error) {
    if (!isCurrent()) return;
    logger.warn('Loading posts failed', apiErrorFields(error));
    store.setLoadError(LOAD_ERROR_TEXT);
  } finally {
    if (refresh === refreshes) store.setLoading(false);
  }
}

/** The half year before the look-back, page by page. Null when it cannot be read. */
async function readHistory(teamId: string, now: number, before: string): Promise<SundayPost[] | null> {
  const dueFrom = new Date(now - HISTORY_DAYS * DAY_MS).toISOString();
  const posts = new Map<string, SundayPost>();
  let dueBefore = before;
  try {
    for (;;) {
      const known = posts.size;
      const page = await listSundayPosts(teamId, { dueFrom, dueBefore, order: 'desc' });
      for (const post of page.posts) posts.set(post.id, post);

      const oldest = page.posts.at(-1);
      if (!page.truncated || !oldest || posts.size === known) return [...posts.values()];
      // The next page begins with the posts that are due at the same moment.
      dueBefore = new Date(Date.parse(oldest.dueAt) + 1).toISOString();
    }
  } catch (error) {
    logger.warn('Loading earlier posts failed', apiErrorFields(error));
    return null;
  }
}

/** A post that was changed here while the list was on its way stays as it is here. */
function mergePosts(
  upcoming: readonly SundayPost[],
  older: readonly SundayPost[],
  held: readonly SundayPost[],
): SundayPost[] {
  const upcomingIds = new Set(upcoming.map(({ id }) => id));
  const heldById = new Map(held.map((post) => [post.id, post]));

  return [...upcoming, ...older.filter(({ id }) => !upcomingIds.has(id))].map((post) => {
    const known = heldById.get(post.id);
    return known ? newerPost(known, post) : post;
  });
}

/** What a log line may say of a failed request. */
export function apiErrorFields(error: unknown): { status?: number; code?: string | null } {
  return error instanceof SundayPostsApiError ? { status: error.status, code: error.code } : {};
}
