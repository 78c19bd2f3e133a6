/*
 * Asks whether this computer's content should be joined with that of the church in churchToJoin.
 * Both buttons go through answer, which runs either signOutCleanly or joinChurch. The screen does
 * not close itself: SignInLayer shows it for as long as the account step is 'church'.
 */
import { useState } from 'react';
import { Button, Heading, useLastDefined } from '@/components/ui';
import { joinChurch } from '@/services/account/joinChurch';
import { signOutCleanly } from '@/services/account/signOut';
import { useAccountStore } from '@/stores/account/accountStore';

/** Asks before what this computer holds of one church goes to another. */
export function JoinChurchScreen() {
  // The screen is still seen while the next one takes its place.
  const church = useLastDefined(useAccountStore((state) => state.churchToJoin ?? undefined));
  const [isBusy, setBusy] = useState(false);
  // With || an empty name falls through as well as a missing one, so the organization's name is
  // tried next and the question always has something to call the church.
  const name = church?.name || church?.organizationName || 'your church';

  // One flag serves both answers, so while either is running both buttons are disabled and the
  // other cannot be started beside it.
  async function answer(act: () => Promise<void>): Promise<void> {
    setBusy(true);
    await act();
    setBusy(false);
  }

  return (
    <div className="flex flex-col gap-5">
      <div>
        <Heading level={2}>Does this computer now belong to {name}?</Heading>
        <p className="mt-2 text-small text-secondary">
          It holds the songs, slides, designs and service of another church. If you say yes, {name} gets them,
          and this computer gets what {name} has.
        </p>
      </div>
      <div className="flex flex-col gap-2">
        <Button fullWidth disabled={isBusy} onClick={() => answer(signOutCleanly)}>
          No, sign out
        </Button>
        <Button fullWidth variant="secondary" disabled={isBusy} onClick={() => answer(joinChurch)}>
          Yes, bring them together
        </Button>
      </div>
    </div>
  );
}
