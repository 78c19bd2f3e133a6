import { useLayoutEffect, useState } from 'react';
import { useBrowserSignInSession } from '@/services/account/signIn/browserSignInSession';
import { deferWhileOnScreens, openUnasked } from '@/services/live/deferWhileLive';
import { type AccountLayer, selectAccountLayer, useAccountStore } from '@/stores/account/accountStore';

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

    const show = () => setShown({ layer, workspaceKey });
    if (shown.layer !== 'workspace') return show();

    // Whoever signs in or out here waits for the answer. The cloud asks out of the blue.
    const { hasSignedOut } = useAccountStore.getState();
    const isAsked = hasSignedOut || useBrowserSignInSession.getState().phase !== 'idle';
    return isAsked ? deferWhileOnScreens(show) : openUnasked(show);
  }, [layer, workspaceKey, shown]);

  return shown;
}
