import type { UpdateStatus } from '@shared/types/updateStatus';

/** How the last check that the operator asked for went, where the status does not tell. */
export type CheckOutcome = 'nothing-newer' | 'failed' | null;

const UPDATE_ERROR = "Orvane couldn't look for updates. Check your internet connection and try again.";

/** One sentence on how the program's update stands. */
export function describeUpdate(
  { state, version, progress = 0 }: UpdateStatus,
  outcome: CheckOutcome = null,
): string {
  switch (state) {
    case 'checking':
      return 'Looking for updates…';
    case 'available':
      return `Version ${version} is available.`;
    case 'downloading':
      return `Downloading an update… ${progress}%`;
    case 'downloaded':
      return `Version ${version} is ready. It installs when you restart Orvane.`;
    case 'error':
      return UPDATE_ERROR;
    case 'idle':
      if (outcome === 'failed') return UPDATE_ERROR;
      return outcome === 'nothing-newer' ? 'You have the latest version.' : 'Orvane keeps itself up to date.';
  }
}

export function describeTimeLeft(seconds: number | null): string {
  if (seconds === null) return 'Calculating…';
  return seconds < 60 ? 'Less than a minute left' : `About ${Math.round(seconds / 60)} min left`;
}
