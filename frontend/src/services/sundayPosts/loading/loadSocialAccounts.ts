/*
 * Reads the current church's social accounts into the posts store, sorted, and answers whether
 * that worked. Calls for the same church at one moment get the same promise, kept in a module
 * variable, while a call for another church starts its own request.
 */
import type { SocialAccount } from '@cloud/sundayPosts';
import { currentTeamId } from '@/stores/account/accountStore';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { createRendererLogger } from '@/utils/logger';
import { listSocialAccounts } from '../api/postsApi';
import { apiErrorFields } from './loadSundayPosts';

const LOG_WINDOW_MS = 60_000;

const logger = createRendererLogger('SocialAccounts');

let loading: { teamId: string; done: Promise<boolean> } | null = null;

/** Facebook before Instagram, and then by name. */
const inOrder = (a: SocialAccount, b: SocialAccount) =>
  a.platform.localeCompare(b.platform) || a.name.localeCompare(b.name);

/** Reads where the church's posts go. False when that failed, which leaves what is known. */
export function loadSocialAccounts(): Promise<boolean> {
  const teamId = currentTeamId();
  if (!teamId) return Promise.resolve(false);

  // Whoever opens at the same moment shares one request.
  if (loading?.teamId !== teamId) {
    loading = { teamId, done: load(teamId) };
    // Cleared by the next timer and not by the answer, so a later call asks afresh even while this
    // request is still under way.
    window.setTimeout(() => {
      loading = null;
    });
  }
  return loading.done;
}

async function load(teamId: string): Promise<boolean> {
  try {
    const { accounts, removed } = await listSocialAccounts(teamId);
    // The answer belongs to the church that was asked for, so it is dropped when another is
    // current by now.
    if (teamId !== currentTeamId()) return false;
    const { setSocialAccounts, setSocialAccountsRemoved } = useSundayPostsStore.getState();
    setSocialAccounts(accounts.toSorted(inOrder));
    setSocialAccountsRemoved(removed);
    return true;
  } catch (error) {
    logger.throttle(
      'load-failed',
      LOG_WINDOW_MS,
      'warn',
      'Loading social accounts failed',
      apiErrorFields(error),
    );
    return false;
  }
}
