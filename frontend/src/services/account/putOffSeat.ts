import { enterGuestMode, useAccountStore } from '@/stores/account/accountStore';
import type { Seat } from '@/stores/account/teamDocuments';
import { notifyInfo } from '@/stores/notifications/notify';
import { readDeviceId } from './seatClaim';

/** The workspace has opened for a guest, since the cloud cannot be reached. The sign-in goes on by itself. */
export function tellSignInPutOff(): void {
  notifyInfo("You're signed in, but your church can't be reached yet", {
    id: 'sign-in-put-off',
    description: 'Orvane keeps trying, and connects this computer by itself.',
  });
}

/** Opens the workspace without the seat that the operator has chosen. It is claimed once the cloud can be reached. */
export async function putOffSeat({ id }: Seat): Promise<void> {
  const lastSeatDeviceId = await readDeviceId();
  // The account may have been left while the claim was on its way.
  if (useAccountStore.getState().authStatus !== 'selecting_seat') return;

  useAccountStore.setState({ lastSeatId: id, lastSeatDeviceId });
  enterGuestMode();
  tellSignInPutOff();
}
