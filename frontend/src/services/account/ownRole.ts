/*
 * Listens to one user document at a time and copies its role, normalized, into the account store's
 * current user.
 */
import { followDocument } from '@/services/cloud/followDocument';
import { useAccountStore } from '@/stores/account/accountStore';
import { normalizeRole } from '@/stores/account/teamDocuments';

let following: { uid: string; stop(): void } | null = null;

function applyRole(uid: string, stored: unknown): void {
  const role = normalizeRole(stored);
  const { currentUser } = useAccountStore.getState();
  // A late report for a user who is no longer current is dropped, and an unchanged role causes no
  // store update.
  if (currentUser?.uid === uid && currentUser.role !== role)
    useAccountStore.setState({ currentUser: { ...currentUser, role } });
}

/** Keeps the signed-in user's role as the church has it now. */
export function followOwnRole(uid: string): void {
  if (following?.uid === uid) return;
  stopFollowingOwnRole();

  const { stop } = followDocument({
    name: 'profileRole',
    path: `users/${uid}`,
    errorLabel: 'AppStore.profileRoleSnapshot',
    // A missing document leaves the role as it was.
    onDocument: ({ data }) => data && applyRole(uid, data.role),
  });
  following = { uid, stop };
}

export function stopFollowingOwnRole(): void {
  following?.stop();
  following = null;
}
