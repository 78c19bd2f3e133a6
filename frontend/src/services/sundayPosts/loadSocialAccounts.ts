/*
 * Fetches the social accounts of the current church into the posts store and answers whether they
 * were written.
 */
import { currentTeamId } from '@/stores/account/accountStore';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { createRendererLogger } from '@/utils/logger';
import { apiErrorFields } from './loadSundayPosts';
import { listSocialAccounts } from './postsApi';

const logger = createRendererLogger('SocialAccounts');

/** Reads where the church's posts go. False when that failed, which leaves what is known. */
export async function loadSocialAccounts(): Promise<boolean> {
  const teamId = currentTeamId();
  if (!teamId) return false;

  try {
    const { accounts, removed } = await listSocialAccounts(teamId);
    // The church can change while the request is under way, and its accounts must not land in the
    // store of the next one.
    if (teamId !== currentTeamId()) return false;
    const { setSocialAccounts, setSocialAccountsRemoved } = useSundayPostsStore.getState();
    setSocialAccounts(accounts);
    setSocialAccountsRemoved(removed);
    return true;
  } catch (error) {
    logger.warn('Loading the social accounts failed', apiErrorFields(error));
    return false;
  }
}
