import type { UpdateStatus } from '@shared/types/updateStatus';

/** How long the system may take over a release that is downloaded. One that it never takes says nothing. */
export const TAKEOVER_WATCHDOG_MS = 90_000;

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
