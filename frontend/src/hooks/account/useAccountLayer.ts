import { useLayoutEffect, useState } from 'react';
import { isPresentingLive } from '@/services/live/isPresentingLive';
import { type AccountLayer, selectAccountLayer, useAccountStore } from '@/stores/account/accountStore';
import { isModalDialogOpen } from '@/utils/keyboard';

const BUSY_CHECK_MS = 500;

/** Taking the workspace away now would take the show's controls, or a half-finished dialog, out of the operator's hands. */
const isOperatorBusy = () => isPresentingLive() || isModalDialogOpen();

interface ShownAccount {
  layer: AccountLayer;
  /** Another one means another workspace, built anew. */
  workspaceKey: number;
}

/**
 * What fills the window, as the account has it. An open workspace is only covered, or built anew for another account,
 * once its operator can spare it.
 */
export function useAccountLayer(): ShownAccount {
  const layer = useAccountStore(selectAccountLayer);
  const workspaceKey = useAccountStore((state) => state.workspaceKey);
  const [shown, setShown] = useState<ShownAccount>({ layer, workspaceKey });

  useLayoutEffect(() => {
    if (layer === shown.layer && workspaceKey === shown.workspaceKey) return;
    if (shown.layer !== 'workspace' || !isOperatorBusy()) {
      setShown({ layer, workspaceKey });
      return;
    }

    const timer = setInterval(() => {
      if (!isOperatorBusy()) setShown({ layer, workspaceKey });
    }, BUSY_CHECK_MS);
    return () => clearInterval(timer);
  }, [layer, workspaceKey, shown]);

  return shown;
}
