/*
 * Gives a guest a button that opens the sign-in panel, and anyone else a button that opens the
 * menu of computers. SeatChip chooses between the two by authStatus, so a guest who signs in gets
 * the other chip as soon as the store changes. The switcher takes its state from useSeatMenu and
 * shares it between the button, the menu and the dialog that asks about a seat in use.
 */
import { useRef, useState } from 'react';
import { SignInPanel } from '@/components/account/signIn/SignInPanel';
import { Button, cn, DropdownChevron, Popover, Spinner } from '@/components/ui';
import { useSeatMenu } from '@/hooks/account/useSeatMenu';
import { areAccountsOn, useAccountStore } from '@/stores/account/accountStore';
import { SeatConflictDialog } from './SeatConflictDialog';
import { SeatMenu } from './SeatMenu';

/**
 * Shared by both chips, so that the bar keeps its height when one replaces the other.
 */
const CHIP = 'h-8.5 rounded-md';

/**
 * Keeps its open state to itself. SignInPanel closes the popover through onSignedIn, while the
 * button toggles it.
 */
function SignInChip() {
  const triggerRef = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = useState(false);

  return (
    <>
      <Button
        ref={triggerRef}
        size="sm"
        variant="secondary"
        title="Sign in to your church account"
        data-tour="topbar.sign-in"
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        className={CHIP}
        onClick={() => setOpen(!isOpen)}
      >
        Sign in
      </Button>
      <Popover
        isOpen={isOpen}
        onClose={() => setOpen(false)}
        triggerRef={triggerRef}
        ariaLabel="Sign in"
        align="end"
        minWidth={400}
        maxHeight={560}
      >
        <div className="p-5">
          <SignInPanel onSignedIn={() => setOpen(false)} />
        </div>
      </Popover>
    </>
  );
}

function SeatSwitcher() {
  const triggerRef = useRef<HTMLButtonElement>(null);
  const isCheckingAuth = useAccountStore((state) => state.isCheckingAuth);
  // The hook's result is split by user: isOpen goes to the button and the popover, question to the
  // conflict dialog, and the rest to SeatMenu, whose props type leaves out exactly those two.
  const { isOpen, question, ...menu } = useSeatMenu();
  // Read from menu and not picked out in the line above, because there they would drop out of the
  // rest, and SeatMenu needs setOpen.
  const { selectedSeat, setOpen } = menu;

  // The dialog is a sibling of the popover, not its child, so the question does not depend on the
  // menu staying open. While the sign-in is being checked, a spinner stands in for the seat's
  // name.
  return (
    <>
      <Button
        ref={triggerRef}
        size="sm"
        variant="ghost"
        title={selectedSeat ? `This computer: ${selectedSeat.name}` : 'Choose a computer'}
        data-tour="topbar.seat"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        rightIcon={<DropdownChevron isOpen={isOpen} />}
        className={cn(CHIP, 'max-w-45 min-w-16')}
        onClick={() => setOpen(!isOpen)}
      >
        {isCheckingAuth ? (
          <Spinner size="xs" label="Signing in" />
        ) : (
          (selectedSeat?.name ?? 'Choose a computer')
        )}
      </Button>
      <Popover
        isOpen={isOpen}
        onClose={() => setOpen(false)}
        triggerRef={triggerRef}
        role="menu"
        ariaLabel="Switch computer"
        align="end"
        minWidth={240}
      >
        <SeatMenu {...menu} />
      </Popover>
      <SeatConflictDialog
        prompt={question.prompt}
        busy={question.isTakingOver}
        onConfirm={question.confirmTakeover}
        onDismiss={question.dismissPrompt}
      />
    </>
  );
}

/** Names the seat that this computer has, and moves it to another. A guest can sign in here. */
export function SeatChip() {
  // The store hook has to come before the early return below, since React needs the same hooks in
  // the same order on every render.
  const isGuest = useAccountStore((state) => state.authStatus === 'guest');
  if (!areAccountsOn()) return null;
  return isGuest ? <SignInChip /> : <SeatSwitcher />;
}
