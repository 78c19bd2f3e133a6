/*
 * Lists the church's computers, marks the one held here and switches to another on a click. Its
 * props are what useSeatMenu returns, handed over by SeatSwitcher, so it keeps no state of its
 * own. The last entry leaves the app for the account page in the browser.
 */
import { ExternalLink, Monitor } from 'lucide-react';
import { Button, MenuHeader, MenuItem, Spinner } from '@/components/ui';
import type { useSeatMenu } from '@/hooks/account/useSeatMenu';
import { openSignedInWebPage } from '@/services/account/openSignedInWebPage';

/**
 * Derived from the hook, so a field added there reaches the menu without a second declaration. The
 * two omitted fields are used by SeatSwitcher itself.
 */
type SeatMenuProps = Omit<ReturnType<typeof useSeatMenu>, 'isOpen' | 'question'>;

/**
 * Being offline is checked first, so it wins over the sign-in state: offline and signed in still
 * gives the offline text. Only an online user is told to sign in again or that there are no
 * computers.
 */
function emptyMessage({ isOnline, isSignedIn }: SeatMenuProps): string {
  if (!isOnline) return "You're offline. Reconnect to choose a different computer.";
  return isSignedIn ? 'No computers to choose from.' : 'Sign in again to choose a different computer.';
}

export function SeatMenu(props: SeatMenuProps) {
  // switchingTo holds the id of the seat being switched to, or null. With seats a, b and c and
  // switchingTo at b, all three rows are disabled, which prevents a second switch, and only b
  // shows the spinner.
  const { seats, isLoading, heldSeatId, switchingTo, switchTo, setOpen } = props;

  return (
    <div className="flex flex-col p-1">
      <MenuHeader>Computers</MenuHeader>
      {isLoading && <Spinner size="sm" className="m-4" label="Loading your computers" />}
      {!isLoading && seats.length === 0 && (
        <p role="none" className="px-2 py-3 text-control text-secondary">
          {emptyMessage(props)}
        </p>
      )}

      {seats.map((seat) => {
        // Compared with the seat that is held, not the one being switched to, so the mark stays
        // put until the switch has changed heldSeatId.
        const isCurrent = seat.id === heldSeatId;
        return (
          <MenuItem
            key={seat.id}
            icon={Monitor}
            subtitle={seat.location}
            checked={isCurrent}
            disabled={switchingTo !== null}
            trailing={switchingTo === seat.id && <Spinner size="xs" label="Switching" />}
            className={isCurrent ? 'min-h-10 bg-accent-soft' : 'min-h-10'}
            onClick={() => void switchTo(seat)}
          >
            {seat.name}
          </MenuItem>
        );
      })}

      <Button
        fullWidth
        size="sm"
        variant="secondary"
        role="menuitem"
        rightIcon={ExternalLink}
        title="Opens your account page in your web browser"
        className="mt-1"
        onClick={() => {
          // The menu closes at once and does not wait for the page to open.
          setOpen(false);
          void openSignedInWebPage('/account');
        }}
      >
        Manage account
      </Button>
    </div>
  );
}
