/*
 * Loads the accounts into the shared store on mount and again whenever the window gets focus. The
 * hook itself keeps just the failure flag, so the list is read from the store.
 */
import { useCallback, useEffect, useState } from 'react';
import { loadSocialAccounts } from '@/services/sundayPosts/loading/loadSocialAccounts';
import { useAccountStore } from '@/stores/account/accountStore';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';

/** Where the church's posts go, read again whenever the operator comes back from the web site. */
export function useSocialAccounts({ enabled = true } = {}) {
  const accounts = useSundayPostsStore((state) => state.socialAccounts);
  const teamId = useAccountStore((state) => state.currentTeam?.id);
  const [hasFailed, setFailed] = useState(false);

  const refresh = useCallback(async () => {
    setFailed(!(await loadSocialAccounts()));
  }, []);

  useEffect(() => {
    if (!enabled) return;
    void refresh();
    window.addEventListener('focus', refresh);
    // teamId is not read in the effect; it is listed so that a change of church loads again.
    return () => window.removeEventListener('focus', refresh);
  }, [enabled, refresh, teamId]);

  return { accounts, hasFailed, refresh };
}
