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

let burst: { before: TransitionChoice; timer: ReturnType<typeof setTimeout> } | null = null;

/** Applies a change at once, and saves it when the operator has stopped changing things. */
export function changeTransitions(apply: () => void): void {
  const before = burst?.before ?? transitionChoiceOf(useTransitionsStore.getState());
  apply();

  clearTimeout(burst?.timer);
  burst = { before, timer: setTimeout(() => save(before), SAVE_DELAY_MS) };
}

/** Takes over what the seat has, unless the operator is just choosing something else for it. */
export function takeSeatTransitions(choice: TransitionChoice): void {
  if (!burst) useTransitionsStore.getState().applyFromCloud(choice);
}

async function save(before: TransitionChoice): Promise<void> {
  burst = null;

  const { selectedSeat } = useAccountStore.getState();
  if (!selectedSeat) {
    notify.flash('Saved on this computer.');
    return;
  }

  try {
    await setSeatTransitions(selectedSeat.id, transitionChoiceOf(useTransitionsStore.getState()));
  } catch (error) {
    reportLabelledError('TransitionPickerMenu.setSeatTransitions', error);
    useTransitionsStore.getState().applyFromCloud(before);
    notifyError('Couldn’t save your choice. Check your internet connection and try again.');
  }
}
