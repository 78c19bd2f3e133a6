import { setSeatTransitions } from '@/services/account/seat/seatApi';
import { useAccountStore } from '@/stores/account/accountStore';
import {
  type TransitionChoice,
  transitionChoiceOf,
  useTransitionsStore,
} from '@/stores/live/transitionsStore';
import { notify, notifyError } from '@/stores/notifications/notify';
import { reportLabelledError } from '@/utils/errorReporting';

const SAVE_DELAY_MS = 400;

interface UnsavedChoice {
  /** What the seat has. */
  before: TransitionChoice;
  isOnItsWay: boolean;
  timer: ReturnType<typeof setTimeout>;
}

let unsaved: UnsavedChoice | null = null;

/** Applies a change at once, and saves it when the operator has stopped changing things. */
export function changeTransitions(apply: () => void): void {
  const before = unsaved?.before ?? transitionChoiceOf(useTransitionsStore.getState());
  apply();

  clearTimeout(unsaved?.timer);
  const change: UnsavedChoice = {
    before,
    isOnItsWay: false,
    timer: setTimeout(() => save(change), SAVE_DELAY_MS),
  };
  unsaved = change;
}

/** Takes over what the seat has, unless the operator is just choosing something else for it. */
export function takeSeatTransitions(choice: TransitionChoice): void {
  if (unsaved) unsaved.before = choice;
  if (!unsaved || unsaved.isOnItsWay) useTransitionsStore.getState().applyFromCloud(choice);
}

async function save(change: UnsavedChoice): Promise<void> {
  const { selectedSeat } = useAccountStore.getState();
  if (!selectedSeat) {
    unsaved = null;
    notify.flash('Saved on this computer.');
    return;
  }

  change.isOnItsWay = true;
  const choice = transitionChoiceOf(useTransitionsStore.getState());
  try {
    await setSeatTransitions(selectedSeat.id, choice);
    if (unsaved) unsaved.before = choice;
  } catch (error) {
    reportLabelledError('TransitionPickerMenu.setSeatTransitions', error);
    // A later choice stays, and tells by itself when it cannot be saved either.
    if (unsaved !== change) return;

    useTransitionsStore.getState().applyFromCloud(change.before);
    notifyError('Couldn’t save your choice. Check your internet connection and try again.');
  }
  if (unsaved === change) unsaved = null;
}
