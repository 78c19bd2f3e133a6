/*
 * Supplies what SeatSelectionScreen shows in place of the list while it loads, when it cannot be
 * loaded and when it is empty. The panels hold no state: they call back for a retry or a sign-out,
 * and processing disables their buttons while the screen is busy.
 */
import { Button, Skeleton } from '@/components/ui';
import { openSignedInWebPage } from '@/services/account/openSignedInWebPage';

interface PanelProps {
  processing: boolean;
  onSignOut(): void;
}

/**
 * The keys are the failing statuses of the seat list. SeatSelectionScreen passes its status on
 * once 'loading' and 'loaded' are ruled out, so a new failing status without an entry here does
 * not compile.
 */
const LOAD_ERRORS = {
  'no-team': {
    title: "We couldn't find your church's account. Try again, or sign out and sign in again.",
  },
  'signed-out': { title: "You're offline. Reconnect to choose a different computer." },
  unreachable: {
    title: 'Can’t reach your account right now',
    description: 'Check your internet connection and try again.',
  },
};

/**
 * The number of seats is not known yet, so three placeholders stand in for them. The status role
 * lets screen readers announce the wait.
 */
export function SeatLoadingRows() {
  return (
    <div role="status" aria-label="Loading your computers" className="flex flex-col gap-2">
      {[1, 2, 3].map((row) => (
        <Skeleton key={row} className="h-13" />
      ))}
      <p className="text-center text-caption text-tertiary">Loading your computers…</p>
    </div>
  );
}

/**
 * Offers a sign-out beside the retry for every reason, since trying again may not help an account
 * without a team.
 */
export function SeatLoadErrorPanel({
  reason,
  processing,
  onRetry,
  onSignOut,
}: PanelProps & { reason: keyof typeof LOAD_ERRORS; onRetry(): void }) {
  // The annotation makes description optional, because only 'unreachable' has one and it could not
  // be read from the union of entries otherwise. For 'signed-out' it is undefined, and the second
  // paragraph is left out.
  const { title, description }: { title: string; description?: string } = LOAD_ERRORS[reason];

  return (
    <div role="alert" className="flex flex-col gap-4">
      <div>
        <p className="text-small font-medium">{title}</p>
        {description && <p className="text-control text-secondary">{description}</p>}
      </div>
      <div className="flex gap-2">
        <Button size="sm" disabled={processing} onClick={onRetry}>
          Try again
        </Button>
        <Button size="sm" variant="secondary" disabled={processing} onClick={onSignOut}>
          Sign out
        </Button>
      </div>
    </div>
  );
}

/**
 * For a list that loaded well but has no seats. It therefore offers no retry, but a way to the web
 * dashboard, where a computer can be added.
 */
export function NoSeatsPanel({ processing, onSignOut }: PanelProps) {
  return (
    <div className="flex flex-col gap-4">
      <div>
        <p className="text-small font-medium">No computers set up yet</p>
        <p className="text-control text-secondary">
          This account doesn’t have a computer added yet. Add one from your account on the Orvane website,
          then come back here.
        </p>
      </div>
      <div className="flex gap-2">
        <Button size="sm" disabled={processing} onClick={() => void openSignedInWebPage('/dashboard')}>
          Manage account
        </Button>
        <Button size="sm" variant="secondary" disabled={processing} onClick={onSignOut}>
          Sign out
        </Button>
      </div>
    </div>
  );
}
