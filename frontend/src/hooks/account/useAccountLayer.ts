import { useLayoutEffect, useState } from 'react';
import { isPresentingLive } from '@/services/live/isPresentingLive';
import { type AccountLayer, selectAccountLayer, useAccountStore } from '@/stores/account/accountStore';
import { isModalDialogOpen } from '@/utils/keyboard';

const BUSY_CHECK_MS = 500;

/** Covering the workspace now would take the show's controls, or a half-finished dialog, out of the operator's hands. */
const isOperatorBusy = () => isPresentingLive() || isModalDialogOpen();

/** What fills the window, as the account has it. An open workspace is only covered once its operator can spare it. */
export function useAccountLayer(): AccountLayer {
  const due = useAccountStore(selectAccountLayer);
  const [shown, setShown] = useState(due);

  useLayoutEffect(() => {
    if (due === shown) return;
    if (shown !== 'workspace' || !isOperatorBusy()) {
      setShown(due);
      return;
    }

    const timer = setInterval(() => {
      if (!isOperatorBusy()) setShown(due);
    }, BUSY_CHECK_MS);
    return () => clearInterval(timer);
  }, [due, shown]);

  return shown;
}
