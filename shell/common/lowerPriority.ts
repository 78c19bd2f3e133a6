import { constants, setPriority } from 'node:os';

/** Not the lowest: the work must still get done on a machine that is kept busy. */
export const LOW_PRIORITY = constants.priority.PRIORITY_BELOW_NORMAL;

/** Lets everything else have the processor first. A refusal only costs that advantage. */
export function lowerPriority(pid: number): void {
  // To the system, zero means this very process.
  if (pid === 0) return;

  try {
    setPriority(pid, LOW_PRIORITY);
  } catch {
    // The process has ended, or the system does not allow it.
  }
}
