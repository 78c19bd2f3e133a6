/*
 * Shows which account and church are signed in, with a way out for someone who finds the wrong
 * one. The details come from the account store, the sign-out from the caller.
 */
import { Avatar, Button } from '@/components/ui';
import { useAccountStore } from '@/stores/account/accountStore';

export function SignedInAs({ processing, onSignOut }: { processing: boolean; onSignOut(): void }) {
  const { currentUser, currentTeam, firebaseUser } = useAccountStore();
  // The profile's email comes first, then that of the Firebase user. Without either there is
  // nothing to identify the account by, and nothing is drawn.
  const email = currentUser?.email || firebaseUser?.email;
  if (!email) return null;

  // Trimmed before the last fallback, so a display name of nothing but spaces becomes empty and
  // the part of the email before the @ is shown instead.
  const name = (currentUser?.displayName || firebaseUser?.displayName || '').trim() || email.split('@')[0];
  const church = currentTeam?.name || currentTeam?.organizationName;

  return (
    <div className="flex items-center gap-3 rounded-md bg-surface-2 p-3">
      <Avatar size={44} avatar={currentUser?.avatar} />
      <div className="min-w-0 flex-1">
        <p className="truncate text-caption text-secondary">
          {church ? `Signed in to ${church}` : 'Signed in'}
        </p>
        <p className="truncate text-small font-medium">{name}</p>
        <p className="truncate text-caption text-secondary">{email}</p>
        <Button
          size="sm"
          variant="text"
          className="-ml-2.5 h-6 text-caption"
          disabled={processing}
          onClick={onSignOut}
        >
          Not your church? Sign out
        </Button>
      </div>
    </div>
  );
}
