import { useAccountStore } from '@/stores/account/accountStore';
import { notify } from '@/stores/notifications/notify';

const TELL_DELAY_MS = 400;

let tellTimer: ReturnType<typeof setTimeout> | undefined;

/** Applies a change at once. With a seat it goes there by itself; without one, it says where it stays. */
export function changeTransitions(apply: () => void): void {
  apply();

  clearTimeout(tellTimer);
  tellTimer = setTimeout(() => {
    if (!useAccountStore.getState().selectedSeat) notify.flash('Saved on this computer.');
  }, TELL_DELAY_MS);
}
