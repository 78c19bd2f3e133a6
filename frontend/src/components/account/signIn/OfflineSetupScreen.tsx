/*
 * Tells the operator that setup needs a network and lets them check again by hand. The state here
 * covers only that check. Leaving the screen is up to LoginScreen, which swaps it out when the
 * shared store turns online.
 */
import { WifiOff } from 'lucide-react';
import { useState } from 'react';
import { Button, Heading, Icon } from '@/components/ui';
import { checkConnectivity } from '@/stores/workspace/onlineStatusStore';

/** For a new computer without a network. It goes away by itself once there is one. */
export function OfflineSetupScreen() {
  // 'none' stands both for no check yet and for one that succeeded.
  const [check, setCheck] = useState<'none' | 'running' | 'failed'>('none');

  async function tryAgain(): Promise<void> {
    // Moving to 'running' also takes down the message of a failed check, so a second failure shows
    // up as new.
    setCheck('running');
    setCheck((await checkConnectivity()) ? 'none' : 'failed');
  }

  return (
    <div role="status" className="flex flex-col items-center gap-4 text-center">
      <span className="grid size-12 place-items-center rounded-full bg-surface-3 text-secondary">
        <Icon icon={WifiOff} />
      </span>
      <div className="flex flex-col gap-1">
        <Heading level={3} as="h2" align="center">
          Connect to the internet to set up Orvane.
        </Heading>
        <p className="text-small text-secondary">You only need to do this once.</p>
      </div>
      <Button fullWidth loading={check === 'running'} data-tour="signin.setup-try-again" onClick={tryAgain}>
        Try again
      </Button>
      {check === 'failed' && (
        <p className="text-control text-error">Still no connection. Check your Wi-Fi, then try again.</p>
      )}
      <p className="text-caption text-tertiary">This screen moves on by itself when you're connected.</p>
    </div>
  );
}
