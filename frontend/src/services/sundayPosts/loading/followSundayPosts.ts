/*
 * Compares each account change with the church and sign-in state seen before. Another church
 * empties the posts store and closes the posts modal, and a refresh follows only once there is
 * both a church and a signed-in user. A return of the connection refreshes too, but only while no
 * settings are held.
 */
import { useAccountStore } from '@/stores/account/accountStore';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { refreshSundayPosts } from './loadSundayPosts';

/** Keeps the posts of the signed-in church at hand, and lets go of them with the church. Answers its clean-up. */
export function followSundayPosts(): () => void {
  if (!window.appAPI.cloudSettings?.webApiUrl) return () => {};

  let teamId: string | null = null;
  let isSignedIn = false;

  function follow(): void {
    const { currentTeam, firebaseUser } = useAccountStore.getState();
    const before = { teamId, isSignedIn };
    teamId = currentTeam?.id ?? null;
    isSignedIn = teamId !== null && firebaseUser !== null;

    const isOtherChurch = teamId !== before.teamId;
    if (isOtherChurch) {
      useSundayPostsStore.getState().reset();
      useUnifiedStore.getState().modals.setSundayPostsOpen(false);
    }
    // A church can be known before its user is signed in. The reset then comes first, and the
    // refresh with the later change.
    if (isSignedIn && (isOtherChurch || !before.isSignedIn)) void refreshSundayPosts();
  }

  const subscriptions = [
    useAccountStore.subscribe(follow),
    useOnlineStatusStore.subscribe((now, before) => {
      const isBack = now.isOnline && !before.isOnline;
      if (isBack && isSignedIn && !useSundayPostsStore.getState().settings) void refreshSundayPosts();
    }),
  ];
  follow();
  return () => {
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}
