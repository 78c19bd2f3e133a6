/*
 * Lets the user pick a seat from the team's list and claims it. useTeamSeats delivers the list
 * with a status that selects the loading rows, the error panel, the empty panel or the list
 * itself. useSeatClaim makes the claim and supplies the prompt for the conflict dialog when the
 * seat is in use. A local processing state blocks the buttons during a claim or a sign-out. When a
 * claim succeeds the screen does nothing more and waits to be taken away.
 */
import { useEffect, useState } from 'react';
import { Button, Heading } from '@/components/ui';
import { useSeatClaim } from '@/hooks/account/useSeatClaim';
import { useTeamSeats } from '@/hooks/account/useTeamSeats';
import { putOffSeat } from '@/services/account/putOffSeat';
import { TAKEN_OVER_NOTICE_ID } from '@/services/account/seat/seatSession';
import { signOutCleanly } from '@/services/account/signOut';
import { isRefusal } from '@/services/account/webApi';
import { useAccountStore } from '@/stores/account/accountStore';
import type { Seat } from '@/stores/account/teamDocuments';
import { notify } from '@/stores/notifications/notify';
import { reportLabelledError } from '@/utils/errorReporting';
import { SeatConflictDialog } from './SeatConflictDialog';
import { SeatRow } from './SeatRow';
import { NoSeatsPanel, SeatLoadErrorPanel, SeatLoadingRows } from './SeatStates';
import { SignedInAs } from './SignedInAs';

const CLAIM_FAILED = "We couldn't set up that computer. Try again.";

/**
 * The label also explains why the button is disabled: without a choice it says what is still
 * needed.
 */
function continueLabel(isProcessing: boolean, hasChoice: boolean): string {
  if (isProcessing) return 'Setting up...';
  return hasChoice ? 'Continue' : 'Choose a computer to continue';
}

/** Asks which of the church's computers this one is. The claim of that seat opens the workspace. */
export function SeatSelectionScreen() {
  const { reload, ...list } = useTeamSeats();
  const { claimSeat, prompt, isTakingOver, confirmTakeover, dismissPrompt } = useSeatClaim();
  // Starts with the seat used last, read once, so later changes in the store do not move the
  // user's choice.
  const [chosenId, setChosenId] = useState(() => useAccountStore.getState().lastSeatId);
  // Says which action is running, not just that one is: during 'sign-out' the main button is
  // disabled but still reads 'Continue', and only 'claim' turns it into 'Setting up...'.
  const [processing, setProcessing] = useState<'none' | 'claim' | 'sign-out'>('none');
  const [hasClaimFailed, setClaimFailed] = useState(false);
  const isProcessing = processing !== 'none';
  const isAsked = useAccountStore(({ authStatus }) => authStatus === 'selecting_seat');

  // The seat can be lost again before this screen has gone.
  useEffect(() => {
    // A successful claim leaves processing at 'claim', so that the buttons stay blocked while the
    // screen fades out. If authStatus returns to 'selecting_seat' before the screen is gone, this
    // frees them again. On the first run it changes nothing.
    if (isAsked) setProcessing('none');
  }, [isAsked]);
  // The effect has only a cleanup: the notice with this id stays up while the user chooses, and
  // goes when the screen unmounts.
  useEffect(() => () => notify.dismiss(TAKEN_OVER_NOTICE_ID), []);

  const seats = list.status === 'loaded' ? list.seats : [];
  // Looked up anew in the current list on each render. If the remembered seat is missing, or
  // vanishes after a reload, chosen is undefined and Continue is disabled. As it is an element of
  // that same array, the rows can be compared with it by identity.
  const chosen = seats.find(({ id }) => id === chosenId);

  // Clears the message of an earlier failed attempt before starting, so that it does not stand
  // beside the new one.
  async function claim(seat: Seat): Promise<void> {
    setProcessing('claim');
    setClaimFailed(false);
    const result = await claimSeat(seat);
    // A claimed seat opens the workspace, and this screen goes.
    if (result.status === 'connected') return;

    // Every result but 'connected' gives the buttons back.
    setProcessing('none');
    // Results that are neither connected nor an error need no message here, as questions about the
    // seat reach the user through prompt and the dialog.
    if (result.status !== 'error') return;
    reportLabelledError('SeatSelectionScreen.handleContinue', result.error);
    // Only a refusal keeps the user here with a message to try again. With any other error, the
    // chosen seat is passed to putOffSeat and no message is shown on this screen.
    if (isRefusal(result.error)) setClaimFailed(true);
    else await putOffSeat(seat);
  }

  // A failed sign-out is reported and swallowed, so the line after it still runs and the buttons
  // work again.
  async function signOut(): Promise<void> {
    setProcessing('sign-out');
    await signOutCleanly().catch((error) => reportLabelledError('SeatSelectionScreen.logout', error));
    setProcessing('none');
  }

  // Shared by the account header and the panels for a failed or empty list, so each of them can
  // offer a sign-out even when there is no seat to pick.
  const panelProps = { processing: isProcessing, onSignOut: signOut };
  return (
    <div className="flex flex-col gap-5">
      <SignedInAs {...panelProps} />
      <div>
        <Heading level={2}>Which computer is this?</Heading>
        <p className="mt-1 text-small text-secondary">Pick the one you’re using today.</p>
      </div>

      {list.status === 'loading' && <SeatLoadingRows />}
      {list.status !== 'loading' && list.status !== 'loaded' && (
        <SeatLoadErrorPanel {...panelProps} reason={list.status} onRetry={reload} />
      )}
      {list.status === 'loaded' && seats.length === 0 && <NoSeatsPanel {...panelProps} />}

      {seats.length > 0 && (
        <>
          <div className="-mx-1 flex max-h-[min(320px,38vh)] flex-col gap-2 overflow-y-auto p-1">
            {seats.map((seat, index) => (
              <SeatRow
                key={seat.id}
                seat={seat}
                index={index}
                highlighted={seat === chosen}
                onSelect={() => setChosenId(seat.id)}
              />
            ))}
          </div>
          {hasClaimFailed && (
            <p role="alert" className="text-control text-error">
              {CLAIM_FAILED}
            </p>
          )}
          <div className="flex flex-col gap-2">
            <Button
              fullWidth
              variant={chosen ? 'primary' : 'secondary'}
              disabled={!chosen || isProcessing}
              onClick={() => chosen && void claim(chosen)}
            >
              {continueLabel(processing === 'claim', chosen !== undefined)}
            </Button>
            <Button fullWidth variant="ghost" size="sm" disabled={isProcessing} onClick={signOut}>
              Sign out
            </Button>
          </div>
        </>
      )}
      <SeatConflictDialog
        prompt={prompt}
        busy={isTakingOver}
        onConfirm={confirmTakeover}
        onDismiss={dismissPrompt}
      />
    </div>
  );
}
