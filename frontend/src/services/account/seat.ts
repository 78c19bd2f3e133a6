import type { TransitionChoice } from '@/stores/live/transitionsStore';

interface Seat {
  saveTransitions(choice: TransitionChoice): Promise<void>;
}

/** The seat whose settings this computer shares with others; none for a guest. */
export function selectedSeat(): Seat | null {
  return null;
}
