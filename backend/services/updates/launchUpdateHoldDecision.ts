import type { UpdateStatus } from '@shared/types/updateStatus';

/** How long an install may take to end this process. One that fails says nothing. */
export const INSTALL_WATCHDOG_MS = 90_000;

interface LaunchFacts {
  state: UpdateStatus['state'];
  alreadyRevealed: boolean;
  skippedAtLaunch: boolean;
  installingAtLaunch: boolean;
}

/** A launch without an update is never delayed, and a hold is never answered for an install that is not coming. */
export function decideLaunchUpdateHold(facts: LaunchFacts): 'ignore' | 'release' | 'hold' {
  if (facts.alreadyRevealed) return 'ignore';
  if (facts.skippedAtLaunch) return 'release';

  switch (facts.state) {
    case 'available':
    case 'downloading':
      return 'hold';
    case 'downloaded':
      return facts.installingAtLaunch ? 'hold' : 'release';
    case 'checking':
      return 'ignore';
    case 'idle':
    case 'error':
      return 'release';
  }
}
